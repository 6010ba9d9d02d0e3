/** A push as `pushes_due` in SQL gives it out. */
export interface Push {
  /** The entry of the inbox. */
  readonly notification: string;
  readonly token: string;
  readonly title: string;
  readonly body: string;
  readonly data: Readonly<Record<string, unknown>>;
  /** 2: a cry for help; 1: somebody waits; 0: news. */
  readonly urgency: number;
  readonly expires_at: string;
}

export type Outcome =
  /** The ticket, when there is one, later tells whether the push arrived. */
  | { readonly outcome: 'sent'; readonly ticket?: string }
  /** The phone no longer has the app. */
  | { readonly outcome: 'gone' }
  /** This push will never get through; the phone stays. */
  | { readonly outcome: 'refused' }
  | { readonly outcome: 'later' };

/** Brings pushes to phones. */
export interface PushService {
  /** One outcome for each push, in their order. Fails when nothing can be sent now. */
  send(pushes: readonly Push[]): Promise<readonly Outcome[]>;
  /** The tickets among these whose phones no longer have the app. */
  findGone(tickets: readonly string[]): Promise<readonly string[]>;
}

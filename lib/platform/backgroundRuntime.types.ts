/** Both sides get copies. */
export type RuntimeMessage = Readonly<Record<string, string | number | null>>;

/**
 * A second JavaScript runtime on a thread of its own, for work that would hold up the interface. It
 * has the language and timers, nothing else. Its code comes as text, since no bundle reaches it, and
 * defines a global function `receiveMessage(message, answer)`.
 */
export interface BackgroundRuntime {
  send(message: RuntimeMessage): void;
}

export interface RuntimeOptions {
  name: string;
  code: string;
  onMessage: (message: RuntimeMessage) => void;
  /** The runtime can't work, and answers to nothing any more. */
  onFailure: () => void;
}

export type StartBackgroundRuntime = (options: RuntimeOptions) => BackgroundRuntime;

export type ReceiveMessage = (
  message: RuntimeMessage,
  answer: (message: RuntimeMessage) => void,
) => void;

interface Subscription {
  remove(): void;
}

/** The phone's end of the link to a watch app. */
export interface WatchNative {
  /** Ends when the link is ready. */
  activate(): Promise<void>;
  publish(status: object): Promise<void>;
  addListener(event: 'command', listener: (command: unknown) => void): Subscription;
  /** Heart rates have come. */
  addListener(event: 'inbox', listener: () => void): Subscription;
  /** What came before anybody listened, in order. */
  pendingCommands(): Promise<unknown[]>;
  /** True when the command may run now. */
  claim(commandId: string): Promise<unknown>;
  reply(commandId: string, reply: object): Promise<void>;
  /** Heart rates of the account, in order, until they are acknowledged by their id. */
  inbox(accountId: string): Promise<unknown[]>;
  acknowledge(batchId: string): Promise<void>;
  purgeOwner(accountId: string): Promise<void>;
}

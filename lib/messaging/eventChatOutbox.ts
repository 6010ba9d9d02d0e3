/** Points the unsent event messages at the account. Event chats can't be written in yet. */
export function setSocialChatAccount(_accountId: string | null): void {}

/** Deletes the account's unsent event messages from this device. */
export function purgeSocialChatAccount(_accountId: string): void {
  // Nothing is stored as long as event chats can't be written in.
}

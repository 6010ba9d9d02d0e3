/** Points the messenger's outbox at the account. Messages can't be sent yet. */
export function setMessengerAccount(_accountId: string | null): void {}

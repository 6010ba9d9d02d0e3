/** Keeps the account's notification preferences fresh. They have no screen yet. */
export function startNotificationPreferences(_accountId: string): () => void {
  return () => {};
}

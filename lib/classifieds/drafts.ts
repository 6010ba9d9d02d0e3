const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** Deletes the account's unfinished listings and their photos from this device. */
export async function purgeClassifiedsDrafts(accountId: string): Promise<void> {
  if (!UUID.test(accountId)) throw new Error('Неверный идентификатор владельца');
  // Nothing is stored as long as listings can't be written.
}

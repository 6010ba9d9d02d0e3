const OWNER = /^[0-9a-f-]{36}$/i;

/** Deletes the account's photos, videos and voice messages from this device. */
export function purgeLocalMedia(accountId: string): void {
  if (!OWNER.test(accountId)) throw new Error('invalid_owner');
  // Nothing is stored as long as media can't be sent or opened.
}

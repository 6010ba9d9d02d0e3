import { secureStore } from '@/lib/platform/secureStore';

/*
 * The mark that an account's deletion was requested on this device. It stays for good: a later
 * session of the account is refused, and what is left of its data is purged again.
 */

const markerKey = (accountId: string) => `account_deletion_${accountId}`;

/** Accounts that were found without a mark since the app started. */
const unmarked = new Set<string>();

/** `reference` is the backend's name for the request. */
export async function markAccountDeletion(accountId: string, reference: string): Promise<void> {
  unmarked.delete(accountId);
  await secureStore.setItem(markerKey(accountId), reference);
}

export async function hasAccountDeletion(accountId: string): Promise<boolean> {
  const marked = Boolean(await secureStore.getItem(markerKey(accountId)));
  if (marked) unmarked.delete(accountId);
  else unmarked.add(accountId);
  return marked;
}

/** For code that can't wait: true only when the account was already looked up. */
export function isKnownUndeleted(accountId: string): boolean {
  return unmarked.has(accountId);
}

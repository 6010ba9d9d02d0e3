import { supabase } from '@/lib/backend/client';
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

/** The account whose deletion was asked for last, until nothing of it is left on this device. */
const REQUEST_KEY = 'account_deletion_request';

/** Before the request is sent, since its answer can get lost. */
export function noteDeletionRequest(accountId: string): Promise<void> {
  return secureStore.setItem(REQUEST_KEY, accountId);
}

export async function forgetDeletionRequest(accountId: string): Promise<void> {
  if ((await secureStore.getItem(REQUEST_KEY)) === accountId) {
    await secureStore.removeItem(REQUEST_KEY);
  }
}

/** Marks and answers the account that the server has deleted while its data is still here. */
export async function findUnfinishedDeletion(): Promise<string | null> {
  const accountId = await secureStore.getItem(REQUEST_KEY).catch(() => null);
  if (!accountId) return null;
  const { data } = await supabase.rpc('account_is_gone', { p_account: accountId });
  if (data !== true) return null;
  await markAccountDeletion(accountId, 'unanswered');
  return accountId;
}

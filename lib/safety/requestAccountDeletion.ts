import { markAccountDeletion, noteDeletionRequest } from '@/lib/account/accountDeletion';
import { purgeAccountDevice } from '@/lib/signIn/accountPurge';
import { clearProfileCache } from '@/lib/signIn/authCache';
import { useAuthStore } from '@/lib/signIn/authStore';

import { callSafety, captureAccountOrRefuse, parseReference } from './chatSafety';

/**
 * Has the backend delete the account, deletes its data on this device and signs out. The mark is
 * written first, so that a purge which fails half-way is repeated with the account's next session.
 */
export async function requestAccountDeletion(): Promise<string> {
  const { accountId } = captureAccountOrRefuse();
  await noteDeletionRequest(accountId);
  const reference = await callSafety('chat_request_account_deletion', {}, parseReference);
  await markAccountDeletion(accountId, reference);
  await purgeAccountDevice(accountId);
  await clearProfileCache();
  const { userId, signOut } = useAuthStore.getState();
  // The purge has emptied the store; the backend session is still on the device.
  if (userId === null) await signOut();
  return reference;
}

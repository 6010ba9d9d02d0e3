import { purgeClassifiedsDrafts } from '@/lib/classifieds/drafts';
import { purgeAccountRows } from '@/lib/db/purge';
import { getDB } from '@/lib/db/rideDatabase';
import { purgeDiagnosticFiles } from '@/lib/diagnostics/export';
import { purgeDiagnosticOwner } from '@/lib/diagnostics/journal';
import { purgeDiagnosticUpload } from '@/lib/diagnostics/upload';
import { purgeEventDrafts } from '@/lib/events/draftStore';
import { purgeExplorationOwner } from '@/lib/exploration/exploration';
import { purgeHealthImportOwner } from '@/lib/health/workoutDatabase';
import { purgeSocialChatAccount } from '@/lib/messaging/eventChatOutbox';
import { purgeLocalMedia } from '@/lib/messaging/localMedia';
import { purgeMessagingAccount } from '@/lib/messaging/messagesDatabase';
import { purgePushRegistration } from '@/lib/notifications/pushRegistration';
import { keyValue } from '@/lib/platform/keyValue';
import { deletePickedFiles } from '@/lib/platform/pickedFiles';
import { secureStore } from '@/lib/platform/secureStore';
import { watchNative } from '@/lib/platform/watch';
import { stopBroadcasting } from '@/lib/recording/geoBroadcast';
import { phoneConfirmationKey } from '@/lib/safety/phoneConfirmation';
import { deleteSharedPictures } from '@/lib/share/shareImage';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { forgetDeletionRequest } from '@/lib/account/accountDeletion';
import { getSocialAuthIdentity, setSocialAuthIdentity } from '@/lib/account/identity';

import { closeDeletedAccount } from './closeAccount';

/**
 * Deletes every trace of an account from this device; other accounts keep theirs. A step that
 * fails ends the purge. It can be repeated, and the mark of the deletion sees to that.
 */
export async function purgeAccountDevice(accountId: string): Promise<void> {
  // Running work of the account has to notice that it is over before its data goes.
  const wasCurrent = getSocialAuthIdentity() === accountId;
  closeDeletedAccount(accountId);
  if (getSocialAuthIdentity() === accountId) setSocialAuthIdentity(null);

  await purgeClassifiedsDrafts(accountId);
  await purgeEventDrafts(accountId);
  await purgeHealthImportOwner(accountId);
  await purgeExplorationOwner(accountId);

  const recording = useSessionStore.getState();
  if (recording.ownerId === accountId) {
    await recording.reconcileAccount(getSocialAuthIdentity() ?? null);
  }
  if (wasCurrent && getSocialAuthIdentity() === null) await stopBroadcasting();

  await purgeMessagingAccount(accountId);
  purgeSocialChatAccount(accountId);
  await purgeLocalMedia(accountId);
  await deleteSharedPictures();
  await deletePickedFiles(0);

  await purgeAccountRows(await getDB(), accountId);

  await purgeDiagnosticOwner(accountId);
  await purgeDiagnosticUpload(accountId);
  await purgeDiagnosticFiles(accountId);

  await watchNative?.purgeOwner(accountId);

  await purgePushRegistration(accountId);
  await secureStore.removeItem(phoneConfirmationKey(accountId));
  for (const key of await keyValue.getAllKeys()) {
    if (key.includes(accountId)) await keyValue.removeItem(key);
  }
  await forgetDeletionRequest(accountId);
}

import { captureAccount, UNAUTHORIZED } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { cacheDirectory, deletePath, downloadFile, fileSize } from '@/lib/platform/files';

import { isUUID } from './messagePayload';
import { messagingPurgeGeneration } from './messagesDatabase';
import { mediaURL } from './messengerApi';
import type { MessageAttachment } from './messengerMessage';

/*
 * Voice messages and videos are downloaded whole before they play, once for each account.
 * `purgeLocalMedia` deletes them together with the account's own files.
 */

const downloads = new Map<string, Promise<string>>();

/** A file of this device with all of the attachment. Who asks at the same time shares the download. */
export async function playbackFile(attachment: MessageAttachment): Promise<string> {
  const owner = getSocialAuthIdentity();
  if (!isUUID(owner) || !isUUID(attachment.id)) throw new Error(UNAUTHORIZED);
  const key = `${owner}:${attachment.id}`;
  const running = downloads.get(key) ?? download(owner, attachment);
  downloads.set(key, running);
  try {
    return await running;
  } finally {
    downloads.delete(key);
  }
}

async function download(
  owner: string,
  { id, kind, object_key, bytes }: MessageAttachment,
): Promise<string> {
  const account = captureAccount(owner);
  const generation = messagingPurgeGeneration(owner);
  const assertCurrent = () => {
    account.assertCurrent();
    if (messagingPurgeGeneration(owner) !== generation) throw account.refused();
  };
  const file = `${cacheDirectory}messenger/${owner}/${id}/playback.${kind === 'audio' ? 'm4a' : 'mp4'}`;
  if ((await fileSize(file)) === bytes) return file;
  const url = await mediaURL(object_key);
  assertCurrent();
  await deletePath(file);
  try {
    await downloadFile(url, file);
    assertCurrent();
    if ((await fileSize(file)) !== bytes) throw new Error('media_size_mismatch');
    return file;
  } catch (error) {
    await deletePath(file);
    throw error;
  }
}

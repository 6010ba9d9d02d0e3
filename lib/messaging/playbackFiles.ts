import { UNAUTHORIZED } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { deletePath, downloadFile, fileSize } from '@/lib/platform/files';

import { playbackPath } from './localMedia';
import { isUUID } from './messagePayload';
import { captureMessaging } from './messagingGuard';
import { mediaURL } from './messengerApi';
import type { MessageAttachment } from './messengerMessage';

/* Voice messages and videos are downloaded whole before they play, once for each account. */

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
  const { assertCurrent } = captureMessaging(owner);
  const file = playbackPath(owner, id, kind);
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

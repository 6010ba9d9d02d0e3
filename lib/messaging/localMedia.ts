import { captureAccount } from '@/lib/account/accountGuard';
import { randomUuid } from '@/lib/platform/crypto';
import {
  cacheDirectory,
  copyFile,
  deletePath,
  documentDirectory,
  fileSize,
} from '@/lib/platform/files';

import { isUUID, MEDIA_LIMITS } from './messagePayload';
import type { MediaFile } from './outbox';

/*
 * Copies of what riders attach, which stay until the message has arrived or is given up, and of what
 * they have played.
 */

const OWNER = /^[0-9a-f-]{36}$/i;

const folderOf = (directory: string, owner: string) => `${directory}messenger/${owner}`;

/** Takes a copy of a picked or recorded file, since the original may go at any time. */
export async function persistMedia(
  owner: string,
  uri: string,
  kind: MediaFile['kind'],
  mime: string,
): Promise<MediaFile> {
  const account = captureAccount(owner);
  const size = await fileSize(uri);
  if (size === 0) throw new Error('local_media_missing');
  if (size > MEDIA_LIMITS[kind]) throw new Error('media_too_large');
  account.assertCurrent();
  const id = randomUuid();
  const copy = `${folderOf(documentDirectory, owner)}/${id}/source`;
  await copyFile(uri, copy);
  return { id, uri: copy, kind, mime, bytes: await fileSize(copy), state: 'local' };
}

/** Files elsewhere than in the account's own folder are left alone. */
export async function removeLocalMedia(
  owner: string,
  files: readonly Pick<MediaFile, 'uri'>[],
): Promise<void> {
  const folder = `${folderOf(documentDirectory, owner)}/`;
  for (const { uri } of files) {
    if (uri.startsWith(folder) && !uri.includes('/../')) await deletePath(uri);
  }
}

/** Where a voice message or video of the account is kept to be played. */
export function playbackPath(accountId: string, id: string, kind: MediaFile['kind']): string {
  return `${folderOf(cacheDirectory, accountId)}/${id}/playback.${kind === 'audio' ? 'm4a' : 'mp4'}`;
}

/** Deletes what the account has downloaded to play. */
export async function purgePlayback(accountId: string): Promise<void> {
  if (isUUID(accountId)) await deletePath(folderOf(cacheDirectory, accountId));
}

/** Deletes the account's photos, videos and voice messages from this device. */
export async function purgeLocalMedia(accountId: string): Promise<void> {
  if (!OWNER.test(accountId)) throw new Error('invalid_owner');
  await deletePath(folderOf(documentDirectory, accountId));
  await purgePlayback(accountId);
}

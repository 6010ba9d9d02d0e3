import { whileAccount } from '@/lib/account/accountGuard';
import { randomUuid } from '@/lib/platform/crypto';
import { copyFile, deletePath, documentDirectory, fileSize } from '@/lib/platform/files';

/* Copies of the photos that riders attach for support: the picker's own file may go at any time. */

const TYPES = ['image/jpeg', 'image/png', 'image/webp'] as const;
const MAX_BYTES = 5 * 1024 * 1024;
const FOLDER = `${documentDirectory}support`;

export interface SupportPhoto {
  uri: string;
  mime: (typeof TYPES)[number];
  /** Sent along, so that a repeated upload brings nothing new. */
  uploadId: string;
  /** Known once it has been uploaded. */
  attachmentId?: string;
}

/** Fails with a text for the rider. */
export async function keepSupportPhoto(
  owner: string,
  uri: string,
  mime: string,
): Promise<SupportPhoto> {
  const isCurrent = whileAccount(owner);
  const assertCurrent = () => {
    if (!isCurrent()) throw new Error('Аккаунт изменился');
  };
  assertCurrent();
  const type = TYPES.find((known) => known === mime);
  if (!type) throw new Error('Выберите JPEG, PNG или WebP');
  const size = await fileSize(uri);
  if (size === 0 || size > MAX_BYTES) throw new Error('Выберите фото до 5 МБ');
  assertCurrent();
  const uploadId = randomUuid();
  const copy = `${FOLDER}/${owner}/${uploadId}`;
  await copyFile(uri, copy);
  return { uri: copy, mime: type, uploadId };
}

/** Files elsewhere are left alone. Never fails: the purge of the account finds what stays. */
export async function releaseSupportPhoto(uri: string | undefined): Promise<void> {
  if (!uri?.startsWith(`${FOLDER}/`) || uri.includes('/../')) return;
  await deletePath(uri).catch(() => {});
}

/** Deletes the photos that the account attached to messages to support. */
export function purgeSupportPhotos(owner: string): Promise<void> {
  return deletePath(`${FOLDER}/${owner}`);
}

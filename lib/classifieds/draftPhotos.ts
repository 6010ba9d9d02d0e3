import { decodeJpeg, encodeBase64, scaledTo, withSize } from '@/lib/photos/photoEncoding';
import { sanitizeJpeg } from '@/lib/photos/sanitizeJpeg';
import { randomUuid } from '@/lib/platform/crypto';
import { deletePath, writeBase64 } from '@/lib/platform/files';
import { encodeJpeg, pickImages, type PickedImage } from '@/lib/platform/images';

import { draftPhotoDirectory } from './drafts';

const LONGEST_SIDE = 1600;

/** The photo as the server takes it: small enough, and without where and when it was taken. */
async function prepare(picked: PickedImage): Promise<string> {
  const image = await withSize(picked);
  const encoded = await encodeJpeg(image.uri, scaledTo(LONGEST_SIDE, image), 0.8);
  try {
    if (!encoded.base64) throw new Error('Не удалось обработать фото');
    return encodeBase64(sanitizeJpeg(decodeJpeg(encoded.base64)));
  } finally {
    // In the browser both have addresses of its own, which go with the page.
    if (encoded.uri !== picked.uri && encoded.uri.startsWith('file:')) {
      await deletePath(encoded.uri).catch(() => {});
    }
  }
}

async function store(folder: string, photo: string): Promise<string> {
  const file = `${folder}${randomUuid()}.jpg`;
  try {
    await writeBase64(file, photo);
  } catch (error) {
    await deletePath(file).catch(() => {});
    throw error;
  }
  return file;
}

/**
 * Lets the rider add photos to a draft and answers their files in the order chosen. All of them are
 * kept, or none: when one can't be used, and when nobody waits for them any more.
 */
export async function pickDraftPhotos(
  owner: string,
  id: string,
  limit: number,
  isCurrent: () => boolean,
): Promise<string[]> {
  if (limit < 1 || !isCurrent()) return [];
  const folder = draftPhotoDirectory(owner, id);
  const picked = await pickImages(limit);
  const saved: string[] = [];
  let isKept = false;
  try {
    for (const image of picked) {
      if (!isCurrent()) return [];
      const photo = await prepare(image);
      if (!isCurrent()) return [];
      saved.push(await store(folder, photo));
    }
    isKept = isCurrent();
    return isKept ? saved : [];
  } finally {
    if (!isKept) await Promise.allSettled(saved.map(deletePath));
  }
}

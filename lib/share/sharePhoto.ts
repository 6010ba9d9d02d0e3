import { decodeJpeg, encodeBase64, scaledTo, withSize } from '@/lib/photos/photoEncoding';
import { sanitizeJpeg } from '@/lib/photos/sanitizeJpeg';
import { deletePath } from '@/lib/platform/files';
import { encodeJpeg, pickImage, type PickedImage } from '@/lib/platform/images';

import { shareFailure, shareTimeout } from './shareFailure';

const LONGEST_SIDE = 1600;

async function prepare(picked: PickedImage): Promise<string> {
  const image = await withSize(picked);
  const encoded = await encodeJpeg(image.uri, scaledTo(LONGEST_SIDE, image), 0.8);
  try {
    if (!encoded.base64) throw shareFailure('Не удалось обработать фото. Выберите другое.');
    const photo = sanitizeJpeg(decodeJpeg(encoded.base64));
    return `data:image/jpeg;base64,${encodeBase64(photo)}`;
  } finally {
    if (encoded.uri !== picked.uri) await deletePath(encoded.uri).catch(() => {});
  }
}

/**
 * The photo behind a ride's share card, as a data address without metadata. Null when the rider
 * picks none, or when nobody waits for it any more. Fails with a message for the rider.
 */
export async function pickSharePhoto(isCurrent: () => boolean): Promise<string | null> {
  if (!isCurrent()) return null;
  const picked = await pickImage('library', { crop: false });
  if (!picked || !isCurrent()) return null;
  const photo = await shareTimeout(
    prepare(picked),
    'Обработка фото заняла слишком много времени. Попробуйте другое.',
  );
  return isCurrent() ? photo : null;
}

import { deletePath } from '@/lib/platform/files';
import { encodeJpeg, pickImage, type PickedImage } from '@/lib/platform/images';
import { withinTime } from '@/lib/platform/timeLimit';

import { decodeBase64, encodeBase64, scaledTo, withSize } from './photoEncoding';
import { sanitizeJpeg } from './sanitizeJpeg';

const LONGEST_SIDE = 1600;
const TIME_LIMIT_MS = 20_000;

async function prepare(picked: PickedImage): Promise<string> {
  const image = await withSize(picked);
  const encoded = await encodeJpeg(image.uri, scaledTo(LONGEST_SIDE, image), 0.8);
  try {
    if (!encoded.base64) throw new Error('Не удалось обработать фото. Выберите другое.');
    const photo = sanitizeJpeg(decodeBase64(encoded.base64));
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
  const photo = await withinTime(TIME_LIMIT_MS, prepare(picked), () => {
    throw new Error('Обработка фото заняла слишком много времени. Попробуйте другое.');
  });
  return isCurrent() ? photo : null;
}

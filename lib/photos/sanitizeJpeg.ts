import { RiderError } from '@/lib/backend/failureText';

/** A JPEG without metadata, at most 5 MiB. Only `sanitizeJpeg` makes one. */
export type SanitizedJpeg = Uint8Array<ArrayBuffer> & { readonly sanitized: unique symbol };

const MAX_BYTES = 5_242_880;

const START_OF_SCAN = 0xda;
/** Application data but for JFIF's own header, and comments: places, times, devices, authors. */
const isMetadata = (code: number) => (code >= 0xe1 && code <= 0xef) || code === 0xfe;

/** The code of every refusal; its text is for the rider. */
export const PHOTO_REFUSED = 'photo_refused';

function refuse(text: string): never {
  throw new RiderError(PHOTO_REFUSED, text);
}

function endsWithImage(bytes: Uint8Array): boolean {
  return bytes.at(-2) === 0xff && bytes.at(-1) === 0xd9;
}

/** From the first scan on, segments and image data alternate, so every byte is looked at. */
function hidesMetadata(bytes: Uint8Array, from: number): boolean {
  for (let index = from; index < bytes.length - 1; index += 1) {
    if (bytes[index] === 0xff && isMetadata(bytes[index + 1] ?? 0)) return true;
  }
  return false;
}

function joined(parts: readonly Uint8Array[]): SanitizedJpeg {
  const length = parts.reduce((sum, part) => sum + part.length, 0);
  if (length > MAX_BYTES) refuse('Фото больше 5 МиБ. Выберите меньшее изображение');
  const result = new Uint8Array(length);
  let position = 0;
  for (const part of parts) {
    result.set(part, position);
    position += part.length;
  }
  return result as SanitizedJpeg;
}

/** A copy without metadata. Fails with a message for the rider when the bytes are no whole JPEG. */
export function sanitizeJpeg(bytes: Uint8Array): SanitizedJpeg {
  if (bytes.length < 4 || bytes[0] !== 0xff || bytes[1] !== 0xd8) refuse('Фото не является JPEG');
  const kept = [bytes.subarray(0, 2)];
  let position = 2;
  while (position < bytes.length) {
    if (bytes[position] !== 0xff) refuse('Повреждённый JPEG');
    let marker = position + 1;
    while (bytes[marker] === 0xff) marker += 1;
    const code = bytes[marker] ?? 0;

    if (code === START_OF_SCAN) {
      if (!endsWithImage(bytes)) refuse('Неполный JPEG');
      if (hidesMetadata(bytes, marker + 1)) refuse('Неожиданные метаданные JPEG');
      return joined([...kept, bytes.subarray(position)]);
    }

    const length = ((bytes[marker + 1] ?? 0) << 8) | (bytes[marker + 2] ?? 0);
    const end = marker + 1 + length;
    if (length < 2 || end > bytes.length) refuse('Повреждённый JPEG');
    if (!isMetadata(code)) kept.push(bytes.subarray(position, end));
    position = end;
  }
  return refuse('JPEG не содержит изображение');
}

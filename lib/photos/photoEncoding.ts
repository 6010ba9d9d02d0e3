import { measureImage, type PickedImage } from '@/lib/platform/images';

/**
 * The picture in an encoder's JPEG. Since Android 14 the file of an HDR photo goes on behind it, with a
 * second image that says how bright its parts are.
 */
export function decodeJpeg(base64: string): Uint8Array {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  return bytes.subarray(0, firstImageEnd(bytes));
}

const END_OF_IMAGE = 0xd9;
/** Stuffed and fill bytes and restart marks, which stand between image data; all others have a length. */
const isPartOfData = (code: number) =>
  code === 0 || code === 0xff || (code >= 0xd0 && code <= 0xd7);

function firstImageEnd(bytes: Uint8Array): number {
  let position = bytes.indexOf(0xff, 2);
  while (position >= 0 && position < bytes.length - 1) {
    const code = bytes[position + 1]!;
    if (code === END_OF_IMAGE) return position + 2;
    const length = ((bytes[position + 2] ?? 0) << 8) | (bytes[position + 3] ?? 0);
    position = bytes.indexOf(0xff, position + (isPartOfData(code) ? 1 : 2 + length));
  }
  return bytes.length;
}

/** In pieces: a call can't take as many arguments as a photo has bytes. */
const PIECE = 8192;

export function encodeBase64(bytes: Uint8Array): string {
  let text = '';
  for (let start = 0; start < bytes.length; start += PIECE) {
    text += String.fromCharCode(...bytes.subarray(start, start + PIECE));
  }
  return btoa(text);
}

/** Some pickers don't know the size. */
export async function withSize(image: PickedImage): Promise<PickedImage> {
  const unknown = { width: 0, height: 0 };
  const measured =
    image.width > 0 && image.height > 0
      ? image
      : await measureImage(image.uri).catch(() => unknown);
  const { width, height } = measured;
  if (!(width > 0 && height > 0)) throw new Error('Не удалось определить размер фото');
  return { uri: image.uri, width, height };
}

/** The side to scale to, so that neither is longer; the other one follows. */
export function scaledTo(longestSide: number, { width, height }: PickedImage) {
  if (Math.max(width, height) <= longestSide) return {};
  return width >= height ? { width: longestSide } : { height: longestSide };
}

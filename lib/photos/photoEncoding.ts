import { measureImage, type PickedImage } from '@/lib/platform/images';

export function decodeBase64(base64: string): Uint8Array {
  return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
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

/*
 * Plays the image picker and the JPEG encoder from prepared answers. `setImages` lays down what
 * picking, measuring and encoding will give, and the calls note what they were asked for, to be
 * read back through `imageLog`. No pixels are touched.
 */
import type { EncodedJpeg, ImageSource, PickedImage, PickOptions } from '@/lib/platform/images';
import { inProcess } from '@/test/device';

interface EncodingRequest {
  uri: string;
  size: { width?: number; height?: number };
  quality: number;
}

const state = inProcess('images', () => ({
  /** What the rider picks; null: nothing. */
  picked: null as PickedImage | null,
  /** What the rider picks where several are allowed. */
  several: [] as PickedImage[],
  pickedWith: [] as { source: ImageSource; crop: boolean }[],
  sizes: new Map<string, { width: number; height: number }>(),
  // By default an encoding has no base64, so callers get null until a test sets its own function.
  encode: (_request: EncodingRequest): string | null => null,
  encoded: [] as EncodingRequest[],
}));

export async function pickImage(
  source: ImageSource,
  options: PickOptions,
): Promise<PickedImage | null> {
  // Noted before the answer, so a pick that ends in null is logged as well.
  state().pickedWith.push({ source, crop: options.crop });
  return state().picked;
}

export async function pickImages(limit: number): Promise<PickedImage[]> {
  return state().several.slice(0, limit);
}

export async function measureImage(uri: string): Promise<{ width: number; height: number }> {
  // An image without a prepared size measures 0 by 0 instead of failing.
  return state().sizes.get(uri) ?? { width: 0, height: 0 };
}

export async function encodeJpeg(
  uri: string,
  size: { width?: number; height?: number },
  quality: number,
): Promise<EncodedJpeg> {
  const request = { uri, size, quality };
  // Logged before `encode` runs, so the request is there even if that function throws. The
  // answered URI just gets a suffix, "a.png" becoming "a.png.jpg", and no file is written under
  // it.
  state().encoded.push(request);
  return { uri: `${uri}.jpg`, base64: state().encode(request) };
}

/** `encode` answers the base64 of each encoding; the requests are in `imageLog().encoded`. */
export function setImages(
  changes: Partial<Pick<ReturnType<typeof state>, 'picked' | 'several' | 'sizes' | 'encode'>>,
): void {
  // Replaces whole fields: a new `sizes` map drops the sizes set before.
  Object.assign(state(), changes);
}

export function imageLog(): Pick<ReturnType<typeof state>, 'pickedWith' | 'encoded'> {
  return state();
}

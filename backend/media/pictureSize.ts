import { runInNewContext } from 'node:vm';

import { imageSize } from 'image-size';

/** All formats say early how large the picture is. */
export const BEGINNING_BYTES = 512 * 1024;
/** An honest file takes a few milliseconds. */
const PATIENCE_MS = 1000;

/**
 * Throws for a file that is no picture. Made-up ones can lead the reader in circles, and nobody else
 * would get an answer any more: only a context of its own can be stopped.
 */
export function pictureSize(file: Uint8Array): ReturnType<typeof imageSize> {
  const length = Math.min(file.length, BEGINNING_BYTES);
  const beginning = Buffer.from(file.buffer, file.byteOffset, length);
  return runInNewContext('read()', { read: () => imageSize(beginning) }, { timeout: PATIENCE_MS });
}

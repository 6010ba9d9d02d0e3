import { isRecord } from '../http';
import { storageError, tooLarge } from './errors';
import type { Objects, StoredObject } from './objects';

/** A picture made to size, as the hosted service's links ask for it. */
export interface Thumbnail {
  readonly width?: number;
  readonly height?: number;
  readonly resize: 'cover' | 'contain' | 'fill';
  readonly quality: number;
}

const MOST_PIXELS = 2500;
/** A small file can claim to be a picture that fills all memory. */
const LARGEST_SOURCE = 50e6;
const LARGEST_FILE = 25 * 1024 * 1024;
const KEPT = 500;

const FITS = { cover: 'cover', contain: 'inside', fill: 'fill' } as const;

function wholeNumber(value: unknown, least: number, most: number): number | undefined {
  if (value === undefined || value === null) return undefined;
  if (Number.isInteger(value) && Number(value) >= least && Number(value) <= most) {
    return Number(value);
  }
  throw storageError(400, 'invalid_request', 'The size or quality is out of range');
}

/** Null when a request asks for the picture as it is. */
export function readThumbnail(value: unknown): Thumbnail | null {
  if (!isRecord(value)) return null;
  const { width, height, resize = 'cover', quality } = value;
  if (resize !== 'cover' && resize !== 'contain' && resize !== 'fill') {
    throw storageError(400, 'invalid_request', 'resize must be cover, contain or fill');
  }
  return {
    width: wholeNumber(width, 1, MOST_PIXELS),
    height: wholeNumber(height, 1, MOST_PIXELS),
    resize,
    quality: wholeNumber(quality, 20, 100) ?? 80,
  };
}

/** Makes pictures to size and keeps the latest: each look at a list signs new links to the same ones. */
export function createThumbnails(read: Objects['read']) {
  const made = new Map<string, Promise<Buffer>>();

  async function make(object: StoredObject, thumbnail: Thumbnail): Promise<Buffer> {
    const { width, height, resize, quality } = thumbnail;
    const { default: sharp } = await import('sharp');
    if (object.metadata.size > LARGEST_FILE) throw tooLarge();
    const source = await new Response(await read(object)).arrayBuffer();
    return sharp(source, { limitInputPixels: LARGEST_SOURCE })
      .rotate()
      .resize({ width, height, fit: FITS[resize] })
      .jpeg({ quality })
      .toBuffer()
      .catch(() => {
        throw storageError(400, 'InvalidRequest', 'The picture cannot be resized');
      });
  }

  return async (object: StoredObject, thumbnail: Thumbnail): Promise<Buffer> => {
    const key = `${object.version} ${JSON.stringify(thumbnail)}`;
    const known = made.get(key);
    if (known) return known;
    const picture = make(object, thumbnail);
    made.set(key, picture);
    picture.catch(() => made.delete(key));
    const [oldest] = made.keys();
    if (made.size > KEPT && oldest !== undefined) made.delete(oldest);
    return picture;
  };
}

import { BEGINNING_BYTES, pictureSize } from './pictureSize';

export type MediaKind = 'image' | 'video' | 'audio';

/** What a phone wants to know before it has the file. */
export interface MediaFacts {
  readonly width?: number;
  readonly height?: number;
  /** In seconds. */
  readonly duration?: number;
}

const IMAGES = ['jpg', 'png', 'webp', 'gif', 'heif', 'heic', 'avif'];

/** How the files begin that phones and browsers record, after so many bytes. */
const RECORDINGS: readonly [offset: number, start: string][] = [
  [4, 'ftyp'],
  [0, '\x1a\x45\xdf\xa3'],
  [0, 'OggS'],
  [0, 'ID3'],
  [0, '\xff\xfb'],
  [0, '\xff\xf1'],
  [0, '\xff\xf9'],
];

function imageFacts(file: Uint8Array): MediaFacts | null {
  try {
    const { width, height, type = '', orientation = 1 } = pictureSize(file);
    if (!IMAGES.includes(type)) return null;
    // A phone held upright stores the picture lying, with a note.
    return orientation > 4 ? { width: height, height: width } : { width, height };
  } catch {
    return null;
  }
}

/** MP4 and its kin say in one place how long they last. */
const LENGTH_MARK = 'mvhd';
const LENGTH_BYTES = 36;

function duration(file: Buffer): number | undefined {
  const mark = file.indexOf(LENGTH_MARK);
  if (mark < 0 || mark + LENGTH_BYTES > file.length) return undefined;
  const header = mark + 4;
  const isLong = file[header] === 1;
  const scale = file.readUInt32BE(header + (isLong ? 20 : 12));
  const length = isLong
    ? Number(file.readBigUInt64BE(header + 24))
    : file.readUInt32BE(header + 16);
  return scale > 0 && length > 0 ? Math.round((length / scale) * 10) / 10 : undefined;
}

/** As much of a file as `mediaFacts` looks at: a phone writes the length of a film behind its pictures. */
export async function tellingParts(
  kind: MediaKind,
  pieces: AsyncIterable<Uint8Array>,
): Promise<Buffer> {
  let beginning = Buffer.alloc(0);
  let latest = beginning;
  for await (const piece of pieces) {
    if (beginning.length < BEGINNING_BYTES) {
      beginning = latest = Buffer.concat([beginning, piece]);
      continue;
    }
    if (kind === 'image') break;
    const mark = latest.indexOf(LENGTH_MARK);
    if (mark >= 0 && mark + LENGTH_BYTES <= latest.length) break;
    latest = Buffer.concat([latest.subarray(-LENGTH_BYTES), piece]);
  }
  return latest === beginning ? beginning : Buffer.concat([beginning, latest]);
}

/** Null when the file isn't what it was announced as. */
export function mediaFacts(kind: MediaKind, file: Buffer): MediaFacts | null {
  if (kind === 'image') return imageFacts(file);
  const isRecording = RECORDINGS.some(([offset, start]) =>
    file.subarray(offset, offset + start.length).equals(Buffer.from(start, 'latin1')),
  );
  return isRecording ? { duration: duration(file) } : null;
}

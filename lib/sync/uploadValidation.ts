/*
 * Checks the manifest, metadata and chunk texts of an upload against exact shapes and limits. The
 * exported parse functions throw on the first rule that is broken and otherwise hand back the
 * value as it was, now typed; the `is` functions answer with true or false and serve as their
 * building blocks. parseManifest works from the outside in: size, JSON, keys, protocol, counts,
 * metadata, and then each chunk entry against the place it must have in the track. Nothing is
 * converted or filled in on the way.
 */
import { isRecord, type Fields } from '@/lib/backend/record';
import { isUuid } from '@/lib/backend/uuid';

import {
  UPLOAD_ENCODING,
  UPLOAD_LIMITS,
  UPLOAD_PROTOCOL,
  utf8ByteLength,
  type UploadChunkEntry,
  type UploadChunkPayload,
  type UploadManifest,
  type UploadMetadata,
  type UploadTuple,
} from './uploadFormat';

/*
 * What the server would refuse for good is refused here first. Each failure is an error whose
 * message is a code; the codes are those of the server.
 */

const MANIFEST_KEYS = [
  'protocol',
  'encoding',
  'upload_id',
  'session_id',
  'metadata',
  'point_count',
  'chunk_count',
  'expected_unique_timestamps',
  'chunks',
];
/**
 * The order matters: parseMetadata picks the five numeric figures, duration_sec to
 * elevation_gain_m, by their positions 3 to 7.
 */
const METADATA_KEYS = [
  'type',
  'started_at',
  'finished_at',
  'duration_sec',
  'distance_m',
  'max_speed_kmh',
  'avg_speed_kmh',
  'elevation_gain_m',
  'motorcycle_id',
  'recording_context',
];
const CHUNK_KEYS = ['index', 'first_point_index', 'point_count', 'byte_length', 'sha256'];
const CONTEXT_KEYS = ['kind', 'id', 'title', 'date'];

const LATEST_TIME = 8_640_000_000_000_000;

/**
 * After a call TypeScript takes the condition as proven, which is why later lines can use the
 * narrowed fields without a cast. A condition that relies on an earlier one needs a call of its
 * own further down or a place behind `&&`.
 */
function demand(condition: boolean, code = 'invalid_payload'): asserts condition {
  if (!condition) throw new Error(code);
}

export function isDigest(value: unknown): value is string {
  return typeof value === 'string' && /^[0-9a-f]{64}$/.test(value);
}

function isRecordOf(value: unknown, keys: readonly string[]): value is Fields {
  // An equal number of keys with every expected one present leaves no room for extra keys, so a
  // new field must be added to its key list or the whole value is refused.
  return (
    isRecord(value) &&
    Object.keys(value).length === keys.length &&
    keys.every((key) => key in value)
  );
}

function isWholeNumber(value: unknown, least: number, most: number): value is number {
  // isSafeInteger is false for strings, null, NaN and fractions, so the casts after it hold.
  return Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most;
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error('invalid_payload');
  }
}

function isCanonicalTime(value: unknown): value is string {
  if (typeof value !== 'string') return false;
  const time = Date.parse(value);
  // Only the exact form that toISOString writes survives the round trip: 2026-09-12T09:00:00Z is a
  // valid time but comes back as 2026-09-12T09:00:00.000Z, and is refused.
  return !Number.isNaN(time) && new Date(time).toISOString() === value;
}

function isContext(value: unknown): boolean {
  // A personal context has `kind` and nothing else; with a title or an id beside it, it fails both
  // this check and the next one.
  if (isRecordOf(value, ['kind'])) return value.kind === 'personal';
  if (!isRecordOf(value, CONTEXT_KEYS)) return false;
  const { kind, id, title, date } = value;
  // The id of a race may be any text that isn't empty, while the other two kinds need a UUID.
  return (
    (kind === 'race'
      ? typeof id === 'string' && id !== ''
      : (kind === 'event' || kind === 'quick_group') && isUuid(id)) &&
    typeof title === 'string' &&
    title.length >= 1 &&
    title.length <= 200 &&
    (date === null || (typeof date === 'string' && date.length <= 40))
  );
}

export function parseMetadata(value: unknown): UploadMetadata {
  demand(isRecordOf(value, METADATA_KEYS));
  demand(value.type === 'free' || value.type === 'enduro');
  demand(isCanonicalTime(value.started_at) && isCanonicalTime(value.finished_at));
  demand(Date.parse(value.finished_at) >= Date.parse(value.started_at));
  for (const figure of METADATA_KEYS.slice(3, 8)) {
    demand(value[figure] === null || Number.isFinite(value[figure]));
  }
  demand(value.motorcycle_id === null || isUuid(value.motorcycle_id));
  demand(isContext(value.recording_context));
  return value as unknown as UploadMetadata;
}

export function parseManifest(text: string): UploadManifest {
  // Measured before parsing, so that a text over the limit is never parsed.
  demand(utf8ByteLength(text) <= UPLOAD_LIMITS.manifestBytes, 'limit_exceeded');
  const value = parseJson(text);
  demand(isRecordOf(value, MANIFEST_KEYS));
  demand(
    value.protocol === UPLOAD_PROTOCOL && value.encoding === UPLOAD_ENCODING,
    'protocol_mismatch',
  );
  demand(isUuid(value.upload_id) && isUuid(value.session_id));

  const { point_count: points, chunk_count: chunks, expected_unique_timestamps: times } = value;
  demand(isWholeNumber(points, 0, UPLOAD_LIMITS.points), 'limit_exceeded');
  demand(isWholeNumber(chunks, 0, UPLOAD_LIMITS.chunks), 'limit_exceeded');
  // The number of chunks follows from the number of points: with 500 points to a chunk, 1001
  // points make 3 chunks and 0 points make none.
  demand(chunks === Math.ceil(points / UPLOAD_LIMITS.chunkPoints));
  // A track with points has at least one distinct time and at most one for each point. Without
  // points both bounds are 0.
  demand(isWholeNumber(times, Math.min(1, points), points));
  demand(Array.isArray(value.chunks) && value.chunks.length === chunks);
  parseMetadata(value.metadata);

  let bytes = 0;
  value.chunks.forEach((entry: unknown, index) => {
    demand(isChunkEntry(entry, index, points));
    bytes += entry.byte_length;
  });
  // Each entry has already passed the limit for a single chunk; this one is for their sum.
  demand(bytes <= UPLOAD_LIMITS.uploadBytes, 'limit_exceeded');
  return value as unknown as UploadManifest;
}

function isChunkEntry(value: unknown, index: number, points: number): value is UploadChunkEntry {
  // Every chunk but the last must be full. With 500 points to a chunk and 1001 points, entry 2 has
  // to start at 1000 and hold min(500, 1) = 1 point.
  const first = index * UPLOAD_LIMITS.chunkPoints;
  return (
    isRecordOf(value, CHUNK_KEYS) &&
    value.index === index &&
    value.first_point_index === first &&
    value.point_count === Math.min(UPLOAD_LIMITS.chunkPoints, points - first) &&
    isWholeNumber(value.byte_length, 2, UPLOAD_LIMITS.chunkBytes) &&
    isDigest(value.sha256)
  );
}

export function isTuple(value: unknown, index: number): value is UploadTuple {
  if (!Array.isArray(value) || value.length !== 9) return false;
  // `index` is the place in the whole track that the caller expects, so a missing, repeated or
  // swapped point shows up as a mismatch.
  if (value[0] !== index || !isWholeNumber(index, 0, UPLOAD_LIMITS.points - 1)) return false;
  for (let position = 1; position <= 7; position += 1) {
    if (!Number.isFinite(value[position])) return false;
  }
  return value[1] >= 0 && value[1] <= LATEST_TIME && typeof value[8] === 'boolean';
}

/**
 * `firstPointIndex` must be the chunk's first_point_index from the manifest; the default of 0 fits
 * the first chunk alone. An empty list is refused, as a ride without points has no chunks at all.
 */
export function parseChunk(text: string, firstPointIndex = 0): UploadChunkPayload {
  demand(utf8ByteLength(text) <= UPLOAD_LIMITS.chunkBytes, 'limit_exceeded');
  const value = parseJson(text);
  demand(Array.isArray(value));
  demand(value.length >= 1 && value.length <= UPLOAD_LIMITS.chunkPoints);
  demand(value.every((tuple, position) => isTuple(tuple, firstPointIndex + position)));
  return value as UploadChunkPayload;
}

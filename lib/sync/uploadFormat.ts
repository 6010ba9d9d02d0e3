import type { LocalSession, SessionType } from '@/lib/db/localSession';
import type { RecordingContext } from '@/lib/db/recordingContext';
import type { TrackPoint } from '@/lib/track/trackPoint';

/*
 * The texts in which a ride goes up: one manifest, and chunks of points. Their digests are taken
 * over the very text that is stored and sent, so the order of the keys is part of the format.
 */

export const UPLOAD_PROTOCOL = 2;
export const UPLOAD_ENCODING = 'velq-session-chunks-1';

export const UPLOAD_LIMITS = {
  /** Points in a chunk. */
  chunkPoints: 500,
  chunkBytes: 262_144,
  manifestBytes: 524_288,
  /** Points in a ride. */
  points: 1_000_000,
  chunks: 2000,
  /** All chunks of a ride together. */
  uploadBytes: 268_435_456,
} as const;

export interface UploadMetadata {
  type: SessionType;
  started_at: string;
  finished_at: string;
  duration_sec: number | null;
  distance_m: number | null;
  max_speed_kmh: number | null;
  avg_speed_kmh: number | null;
  elevation_gain_m: number | null;
  motorcycle_id: string | null;
  recording_context: RecordingContext;
}

export interface UploadChunkEntry {
  index: number;
  first_point_index: number;
  point_count: number;
  byte_length: number;
  sha256: string;
}

export interface UploadManifest {
  protocol: typeof UPLOAD_PROTOCOL;
  encoding: typeof UPLOAD_ENCODING;
  upload_id: string;
  session_id: string;
  metadata: UploadMetadata;
  point_count: number;
  chunk_count: number;
  /** Distinct point times in whole milliseconds. */
  expected_unique_timestamps: number;
  chunks: UploadChunkEntry[];
}

export type UploadTuple = [
  index: number,
  timestamp: number,
  lat: number,
  lng: number,
  alt: number,
  speed: number,
  bearing: number,
  accuracy: number,
  segmentStart: boolean,
];

export type UploadChunkPayload = UploadTuple[];

export function tupleOf(point: TrackPoint, index: number): UploadTuple {
  const { timestamp, lat, lng, alt, speed, bearing, accuracy, segmentStart } = point;
  return [index, timestamp, lat, lng, alt, speed, bearing, accuracy, segmentStart === true];
}

export function tupleToTrackPoint(tuple: UploadTuple): TrackPoint {
  const [, timestamp, lat, lng, alt, speed, bearing, accuracy, segmentStart] = tuple;
  return { timestamp, lat, lng, alt, speed, bearing, accuracy, segmentStart };
}

export function metadataToLocalSession(
  metadata: UploadMetadata,
  sessionId: string,
  accountId: string,
): LocalSession {
  return {
    id: sessionId,
    ownerId: accountId,
    type: metadata.type,
    startedAt: metadata.started_at,
    finishedAt: metadata.finished_at,
    durationSec: metadata.duration_sec,
    distanceM: metadata.distance_m,
    maxSpeedKmh: metadata.max_speed_kmh,
    avgSpeedKmh: metadata.avg_speed_kmh,
    elevationGainM: metadata.elevation_gain_m,
    motorcycleId: metadata.motorcycle_id,
    recordingContext: metadata.recording_context,
    synced: false,
  };
}

/** The length in UTF-8, without making the bytes. */
export function utf8ByteLength(text: string): number {
  let bytes = text.length;
  for (let index = 0; index < text.length; index += 1) {
    const unit = text.charCodeAt(index);
    if (unit <= 0x7f) continue;
    bytes += 1;
    if (unit <= 0x7ff) continue;
    const next = text.charCodeAt(index + 1);
    const pair = unit >= 0xd800 && unit <= 0xdbff && next >= 0xdc00 && next <= 0xdfff;
    // A pair is two units and four bytes; any other unit, a lone surrogate included, is three.
    if (pair) index += 1;
    bytes += 1;
  }
  return bytes;
}

/*
 * Turns a finished ride and its track points into fixed texts: one JSON text for each run of
 * points, and a manifest that lists them with their lengths and digests. buildUploadSnapshot
 * checks the ids, the point count and the metadata first, then writes and digests the chunks in
 * track order, and builds the manifest from the entries collected on the way. The finished
 * manifest has to pass the parser in uploadValidation before it is returned. Nothing is stored or
 * sent here, and the checks fail with errors whose message is a code.
 */
import { storableJson } from '@/lib/backend/storableJson';
import { isUuid } from '@/lib/backend/uuid';
import type { LocalSession } from '@/lib/db/localSession';
import { CONTEXT_KIND_LABELS, PERSONAL, type RecordingContext } from '@/lib/db/recordingContext';
import { interfacePauses } from '@/lib/track/slices';
import type { TrackPoint } from '@/lib/track/trackPoint';

import {
  UPLOAD_ENCODING,
  UPLOAD_LIMITS,
  UPLOAD_PROTOCOL,
  tupleOf,
  utf8ByteLength,
  type UploadChunkEntry,
  type UploadManifest,
  type UploadMetadata,
} from './uploadFormat';
import { isDigest, isTuple, parseManifest, parseMetadata } from './uploadValidation';

export interface UploadChunk {
  index: number;
  payloadText: string;
  sha256: string;
}

/** A finished ride as it is sent: every retry sends these very texts again. */
export interface UploadSnapshot {
  uploadId: string;
  manifestText: string;
  manifestSha256: string;
  chunks: UploadChunk[];
}

/** The ride's context as the server takes it: it refuses an event or race without a title. */
export function uploadContext(context: RecordingContext | null | undefined): RecordingContext {
  // A title made of spaces alone counts as missing and gives way to the label of its kind; any
  // other title is passed on untrimmed.
  if (!context || context.kind === 'personal') return PERSONAL;
  const { kind, id, title, date } = context;
  return { kind, id, title: title.trim() ? title : CONTEXT_KIND_LABELS[kind], date };
}

function metadataOf(ride: LocalSession, finishedAt: string): UploadMetadata {
  return {
    type: ride.type,
    started_at: ride.startedAt,
    finished_at: finishedAt,
    duration_sec: ride.durationSec,
    distance_m: ride.distanceM,
    max_speed_kmh: ride.maxSpeedKmh,
    avg_speed_kmh: ride.avgSpeedKmh,
    elevation_gain_m: ride.elevationGainM,
    motorcycle_id: ride.motorcycleId ?? null,
    recording_context: uploadContext(ride.recordingContext),
  };
}

function writeChunk(points: readonly TrackPoint[], first: number): string {
  // A tuple is numbered by its place in the whole track, not in the slice: with `first` at 500,
  // the third point of the slice gets 502.
  const tuples = points
    .slice(first, first + UPLOAD_LIMITS.chunkPoints)
    .map((point, position) => tupleOf(point, first + position));
  // This has to come before the text is made: JSON.stringify writes NaN and Infinity as null
  // without complaint, while isTuple refuses them.
  if (!tuples.every((tuple, position) => isTuple(tuple, first + position))) {
    throw new Error('invalid_payload');
  }
  const text = JSON.stringify(tuples);
  if (utf8ByteLength(text) > UPLOAD_LIMITS.chunkBytes) throw new Error('limit_exceeded');
  return text;
}

/** Distinct times in whole milliseconds. Tracks are in order of time, so counting changes will do. */
function countTimes(points: readonly TrackPoint[]): number {
  let count = 0;
  // Starts below zero so that a first time of 0 still counts as a change.
  let latest = -1;
  for (const { timestamp } of points) {
    const time = Math.trunc(timestamp);
    // After a step backwards, counting changes could count a time twice, so the whole track is
    // counted again with a set: 5, 7, 5 has three changes but two distinct times.
    if (time < latest) return new Set(points.map((point) => Math.trunc(point.timestamp))).size;
    if (time > latest) count += 1;
    latest = time;
  }
  return count;
}

/** Freezes a finished ride into the texts that go to the server. */
export async function buildUploadSnapshot(
  ride: LocalSession,
  points: readonly TrackPoint[],
  uploadId: string,
  digest: (text: string) => Promise<string>,
): Promise<UploadSnapshot> {
  if (!ride.finishedAt || !isUuid(ride.id) || !isUuid(uploadId)) {
    throw new Error('invalid_payload');
  }
  if (points.length > UPLOAD_LIMITS.points) throw new Error('limit_exceeded');
  // Checked before the loop, so a ride with unusable metadata fails before any chunk is written or
  // digested.
  const metadata = parseMetadata(metadataOf(ride, ride.finishedAt));

  const digestOf = async (text: string) => {
    const sha256 = await digest(text);
    if (!isDigest(sha256)) throw new Error('invalid_digest');
    return sha256;
  };
  const pauseWhenDue = interfacePauses();
  const chunks: UploadChunk[] = [];
  const entries: UploadChunkEntry[] = [];
  // A ride without points skips the loop and gets a manifest with no chunks and zero counts, which
  // parseManifest accepts.
  for (let first = 0; first < points.length; first += UPLOAD_LIMITS.chunkPoints) {
    const index = chunks.length;
    const payloadText = writeChunk(points, first);
    const sha256 = await digestOf(payloadText);
    chunks.push({ index, payloadText, sha256 });
    entries.push({
      index,
      first_point_index: first,
      point_count: Math.min(UPLOAD_LIMITS.chunkPoints, points.length - first),
      byte_length: utf8ByteLength(payloadText),
      sha256,
    });
    await pauseWhenDue();
  }

  const manifest: UploadManifest = {
    protocol: UPLOAD_PROTOCOL,
    encoding: UPLOAD_ENCODING,
    upload_id: uploadId,
    session_id: ride.id,
    metadata,
    point_count: points.length,
    chunk_count: chunks.length,
    expected_unique_timestamps: countTimes(points),
    chunks: entries,
  };
  // The digest below is taken from this final text, after storableJson, because manifestSha256 has
  // to match the manifestText that is returned with it.
  const manifestText = storableJson(JSON.stringify(manifest));
  // Called for its errors alone, for instance when the byte lengths of the chunks add up to more
  // than an upload may hold.
  parseManifest(manifestText);
  return { uploadId, manifestText, manifestSha256: await digestOf(manifestText), chunks };
}

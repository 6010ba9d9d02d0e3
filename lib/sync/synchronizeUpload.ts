import { errorMessage } from '@/lib/backend/errorMessage';
import { getEventLink, setEventLink } from '@/lib/db/eventLinks';
import { eventTarget } from '@/lib/db/eventTarget';
import type { LocalSession } from '@/lib/db/localSession';
import { randomUuid, sha256 } from '@/lib/platform/crypto';
import type { TrackPoint } from '@/lib/track/trackPoint';

import {
  beginUpload,
  putChunk,
  readStatus,
  supportsUploads,
  type StoredUpload,
  type SyncRequest,
} from './uploadProtocol';
import type { UploadProof } from './uploadQueue';
import { buildUploadSnapshot, type UploadSnapshot } from './uploadSnapshot';
import {
  persistUpload,
  readUploadChunk,
  readUploadMarker,
  releaseToLegacy,
  type UploadMarker,
} from './uploadStore';
import { parseManifest } from './uploadValidation';

type UploadOutcome =
  /** The ride goes up by plain table writes. */
  | { kind: 'legacy' }
  /** The server has all of it and is still putting the ride together. */
  | { kind: 'waiting' }
  | { kind: 'published'; proof: UploadProof };

/** One ride in the hands of a run that holds its lease. */
export interface UploadWork {
  accountId: string;
  ride: LocalSession;
  loadPoints: () => Promise<TrackPoint[]>;
  request: SyncRequest;
  /** Fails once the work may not go on; called after each wait. */
  guard: () => void;
}

/** Renewing the lease writes to disk, a digest doesn't: one renewal does for this many. */
const DIGESTS_PER_LEASE = 50;

/**
 * Brings one ride to the server: freezes it once, announces it, and sends exactly the chunks that
 * the server says it lacks. It can be cut off anywhere and simply run again.
 */
export async function synchronizeUpload(
  accountId: string,
  ride: LocalSession,
  loadPoints: () => Promise<TrackPoint[]>,
  request: SyncRequest,
  guard: () => void,
): Promise<UploadOutcome> {
  const work: UploadWork = { accountId, ride, loadPoints, request, guard };
  guard();
  const stored = await request(() => readUploadMarker(accountId, ride.id));
  guard();
  const marker = stored ?? (await decideProtocol(work));
  guard();
  if (marker.protocol === 1) return { kind: 'legacy' };

  const { uploadId, manifestText, manifestSha256 } = marker;
  const manifest = parseManifest(manifestText);
  const upload: StoredUpload = {
    accountId,
    sessionId: ride.id,
    uploadId,
    manifestText,
    manifestSha256,
    manifest,
  };
  await linkToEvent(work, upload);
  try {
    const { proof } = await request((signal) => beginUpload(upload, signal));
    guard();
    if (proof) return { kind: 'published', proof };
  } catch (error) {
    const { code } = (error ?? {}) as { code?: unknown };
    if (code !== 'P0001' || errorMessage(error) !== 'legacy_session') throw error;
    guard();
    await request(() => releaseToLegacy(accountId, ride.id, marker, guard));
    guard();
    return { kind: 'legacy' };
  }
  return sendMissingChunks(work, upload);
}

async function decideProtocol(work: UploadWork): Promise<UploadMarker> {
  const { accountId, ride, request, guard } = work;
  const supported = await supportsUploads(request);
  guard();
  const snapshot = supported ? await freeze(work) : null;
  guard();
  return request(() => persistUpload(accountId, ride.id, snapshot, guard));
}

async function freeze({ ride, loadPoints, request, guard }: UploadWork): Promise<UploadSnapshot> {
  const points = await loadPoints();
  guard();
  if (points.length === 0 && (ride.distanceM ?? 0) > 0) throw new Error('snapshot_missing');
  let digests = 0;
  return buildUploadSnapshot(ride, points, randomUuid(), async (text) => {
    const renew = digests % DIGESTS_PER_LEASE === 0;
    digests += 1;
    const digest = renew ? await request(() => sha256(text)) : await sha256(text);
    guard();
    return digest;
  });
}

/** The ride's page shows the event or race of the upload, unless the rider has chosen already. */
async function linkToEvent(work: UploadWork, { manifest }: StoredUpload): Promise<void> {
  const { accountId, ride, request, guard } = work;
  const target = eventTarget(manifest.metadata.recording_context);
  if (!target) return;
  const link = await request(() => getEventLink(accountId, ride.id));
  guard();
  if (link?.initialized) return;
  await request(() =>
    setEventLink(accountId, ride.id, target, { onlyIfUninitialized: true, guard }),
  );
  guard();
}

async function sendMissingChunks(work: UploadWork, upload: StoredUpload): Promise<UploadOutcome> {
  const { accountId, ride, request, guard } = work;
  const chunkCount = upload.manifest.chunk_count;
  let cursor = -1;
  let expected = 0;
  for (;;) {
    const after = cursor;
    const page = await request((signal) => readStatus(upload, after, signal));
    guard();
    if (page.proof) return { kind: 'published', proof: page.proof };
    if (!Array.isArray(page.chunks)) throw new Error('invalid_upload_response');

    for (const entry of page.chunks as unknown[]) {
      const { index, status } = (entry ?? {}) as { index?: unknown; status?: unknown };
      if (index !== expected || (status !== 'received' && status !== 'missing')) {
        throw new Error('invalid_upload_response');
      }
      expected += 1;
      if (expected > chunkCount) throw new Error('snapshot_conflict');
      if (status === 'received') continue;
      const { proof } = await request(async (signal) => {
        const chunk = await readUploadChunk(accountId, ride.id, index);
        guard();
        return putChunk(upload, chunk, signal);
      });
      guard();
      if (proof) return { kind: 'published', proof };
    }

    const next = page.next_cursor;
    if (next === null) {
      if (expected !== chunkCount) throw new Error('invalid_upload_response');
      return { kind: 'waiting' };
    }
    // Anything else would read the same page again, for ever.
    if (next !== expected - 1 || next <= cursor) throw new Error('invalid_upload_response');
    cursor = next;
  }
}

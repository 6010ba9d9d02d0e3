/*
 * Keeps the decision how each ride goes up, by owner and session, along with the chunk texts when
 * it goes up as a snapshot. persistUpload writes the marker and its chunks in one exclusive
 * transaction, and the two read functions give them back later. releaseToLegacy turns a snapshot
 * marker into one for table writes and deletes the chunks with it. Both writers call the caller's
 * `check` between their awaited steps: it stops the work by throwing, and a throw inside the
 * transaction also rolls back what was written there.
 */
import { getDB } from '@/lib/db/rideDatabase';

import type { UploadChunk, UploadSnapshot } from './uploadSnapshot';

/** How a ride goes up: as its stored snapshot, or (1) by plain table writes. */
export type UploadMarker =
  | { protocol: 1; uploadId: null; manifestText: null; manifestSha256: null }
  | { protocol: 2; uploadId: string; manifestText: string; manifestSha256: string };

const TABLE_WRITES: UploadMarker = {
  protocol: 1,
  uploadId: null,
  manifestText: null,
  manifestSha256: null,
};

/**
 * The aliases match the fields of UploadMarker, so a row can be used as a marker without any
 * mapping.
 */
const SELECT_MARKER = `
  SELECT protocol, upload_id AS uploadId, manifest_text AS manifestText,
         manifest_sha256 AS manifestSha256
  FROM local_session_uploads WHERE owner_id = ? AND session_id = ?`;

export async function readUploadMarker(
  ownerId: string,
  sessionId: string,
): Promise<UploadMarker | null> {
  const db = await getDB();
  // Null means that nothing has been decided for this ride yet, which is different from a marker
  // with protocol 1.
  return db.getFirstAsync<UploadMarker>(SELECT_MARKER, [ownerId, sessionId]);
}

/**
 * Stores how the ride goes up: as this snapshot, or by table writes when it is null. The first
 * decision holds for good, so the one in force may be another one's; it is returned.
 */
export async function persistUpload(
  ownerId: string,
  sessionId: string,
  snapshot: UploadSnapshot | null,
  check: () => void = () => {},
): Promise<UploadMarker> {
  check();
  const db = await getDB();
  // Other code can run during every await, so what `check` looks at may have changed since the
  // last call.
  check();
  const marker = await db.withExclusiveTransactionAsync(async (transaction) => {
    check();
    // The ride must still exist, be finished and unsynced, and have no tombstone. Asking inside
    // the exclusive transaction keeps another writer from changing the answer before the inserts
    // below.
    const ride = await transaction.getFirstAsync(
      `SELECT 1 FROM local_sessions AS ride
       WHERE ride.id = ? AND ride.owner_id = ? AND ride.finished_at IS NOT NULL AND ride.synced = 0
         AND NOT EXISTS (
           SELECT 1 FROM local_session_deletions AS tombstone
           WHERE tombstone.owner_id = ride.owner_id AND tombstone.session_id = ride.id
         )`,
      [sessionId, ownerId],
    );
    check();
    if (!ride) throw new Error('session_sync_cancelled');
    const stored = await transaction.getFirstAsync<UploadMarker>(SELECT_MARKER, [
      ownerId,
      sessionId,
    ]);
    check();
    // Leaves the stored chunks untouched, so marker and chunks still belong to the same snapshot.
    // The snapshot passed to this call is dropped, even if its uploadId differs.
    if (stored) return stored;

    const decided: UploadMarker = snapshot
      ? {
          protocol: 2,
          uploadId: snapshot.uploadId,
          manifestText: snapshot.manifestText,
          manifestSha256: snapshot.manifestSha256,
        }
      : TABLE_WRITES;
    await transaction.runAsync(
      `INSERT INTO local_session_uploads
         (owner_id, session_id, protocol, upload_id, manifest_text, manifest_sha256)
       VALUES (?, ?, ?, ?, ?, ?)`,
      [
        ownerId,
        sessionId,
        decided.protocol,
        decided.uploadId,
        decided.manifestText,
        decided.manifestSha256,
      ],
    );
    // For table writes the list is empty and the marker row is all that is stored. If one insert
    // fails, the marker is rolled back too, so no marker is left with half of its chunks.
    for (const chunk of snapshot?.chunks ?? []) {
      check();
      await transaction.runAsync(
        `INSERT INTO local_session_upload_chunks
           (owner_id, session_id, chunk_index, payload_text, sha256)
         VALUES (?, ?, ?, ?, ?)`,
        [ownerId, sessionId, chunk.index, chunk.payloadText, chunk.sha256],
      );
    }
    check();
    return decided;
  });
  // By now the transaction is committed: a throw here tells the caller to stop, but the stored
  // decision remains.
  check();
  return marker;
}

export async function readUploadChunk(
  ownerId: string,
  sessionId: string,
  index: number,
): Promise<UploadChunk> {
  const db = await getDB();
  // The alias is quoted because INDEX is a keyword in SQL.
  const chunk = await db.getFirstAsync<UploadChunk>(
    `SELECT chunk_index AS "index", payload_text AS payloadText, sha256
     FROM local_session_upload_chunks WHERE owner_id = ? AND session_id = ? AND chunk_index = ?`,
    [ownerId, sessionId, index],
  );
  if (!chunk) throw new Error('snapshot_missing');
  return chunk;
}

/** The server already knows this ride by its table writes: lets go of the snapshot. */
export async function releaseToLegacy(
  ownerId: string,
  sessionId: string,
  marker: UploadMarker,
  check: () => void = () => {},
): Promise<void> {
  check();
  const db = await getDB();
  check();
  await db.withExclusiveTransactionAsync(async (transaction) => {
    check();
    // Matches the very snapshot the caller has read. If the row has changed since, or the marker
    // has protocol 1 and thus a null uploadId, which `=` never matches, no row changes and the
    // call ends as cancelled.
    const { changes } = await transaction.runAsync(
      `UPDATE local_session_uploads
       SET protocol = 1, upload_id = NULL, manifest_text = NULL, manifest_sha256 = NULL
       WHERE owner_id = ? AND session_id = ? AND protocol = 2
         AND upload_id = ? AND manifest_sha256 = ?`,
      [ownerId, sessionId, marker.uploadId, marker.manifestSha256],
    );
    check();
    if (changes !== 1) throw new Error('session_sync_cancelled');
    // Runs in the same transaction as the update, so the chunks can't outlive their marker or
    // vanish while it still points to them.
    await transaction.runAsync(
      'DELETE FROM local_session_upload_chunks WHERE owner_id = ? AND session_id = ?',
      [ownerId, sessionId],
    );
    check();
  });
  check();
}

import { getDB } from '@/lib/db/rideDatabase';
import { ERROR_CODES } from '@/lib/diagnostics/events';
import { wallTime } from '@/lib/platform/clock';
import type { SqlHandle } from '@/lib/platform/sqlite';

/** Where a ride's upload stands. A blocked one is never tried again. */
export type SyncStage =
  'pending' | 'uploading' | 'verifying' | 'finalizing' | 'retry' | 'waiting-server' | 'blocked';

/** A ride's upload, as a run finds it. */
interface SyncJob {
  sessionId: string;
  stage: SyncStage;
  attempts: number;
  /** Epoch ms. */
  nextAttemptAt: number;
}

/** Names the stored upload that the server has published. */
export interface UploadProof {
  uploadId: string;
  manifestSha256: string;
}

const LEASE_MS = 90_000;
/** After a failure even a run that ignores retry delays leaves the ride alone for this long. */
const COOL_DOWN_MS = 30_000;
const FIRST_RETRY_MS = 30_000;
const LONGEST_RETRY_MS = 1_800_000;

const FAILURE_CODES = new Set<string>([...ERROR_CODES, 'quota_exceeded']);

/** A finished ride of a current type that its owner hasn't deleted. */
const ELIGIBLE = `
  ride.finished_at IS NOT NULL AND ride.type IN ('free', 'enduro')
  AND NOT EXISTS (
    SELECT 1 FROM local_session_deletions AS tombstone
    WHERE tombstone.owner_id = ride.owner_id AND tombstone.session_id = ride.id
  )`;

/** The job's ride still has to be uploaded, and for the job's account. */
const LIVE = `
  EXISTS (
    SELECT 1 FROM local_sessions AS ride
    WHERE ride.id = job.session_id AND ride.owner_id = job.owner_id AND ride.synced = 0
      AND ${ELIGIBLE}
  )`;

/**
 * Nobody holds the job. No lease is ever longer than a lease's length, so one that ends later than
 * that was given before the device's clock was set back, and counts for nothing.
 */
const FREE = `(job.lease_expires_at <= ? OR job.lease_expires_at > ? + ${LEASE_MS})`;
/** Its time has come; with the same exception. */
const DUE = `(job.next_attempt_at <= ? OR job.next_attempt_at > ? + ${LONGEST_RETRY_MS})`;

const JOB = 'local_session_sync_queue AS job';
const THIS_JOB = 'job.owner_id = ? AND job.session_id = ?';

/** Queues the ride's upload through `handle`, so that it can be part of a transaction. */
export async function enqueueSyncJobForSession(
  handle: Pick<SqlHandle, 'runAsync'>,
  sessionId: string,
): Promise<void> {
  await handle.runAsync(
    `INSERT OR IGNORE INTO local_session_sync_queue (owner_id, session_id)
     SELECT ride.owner_id, ride.id FROM local_sessions AS ride
     WHERE ride.id = ? AND ride.owner_id IS NOT NULL AND ride.synced = 0 AND ${ELIGIBLE}`,
    [sessionId],
  );
}

/** Queues every ride of the account that still has to go up and has no job yet. */
export async function seedSyncQueue(ownerId: string): Promise<void> {
  const db = await getDB();
  await db.runAsync(
    `INSERT OR IGNORE INTO local_session_sync_queue (owner_id, session_id)
     SELECT ride.owner_id, ride.id FROM local_sessions AS ride
     WHERE ride.owner_id = ? AND ride.synced = 0 AND ${ELIGIBLE}`,
    [ownerId],
  );
}

export async function listDueSyncJobs(
  ownerId: string,
  now: number,
  ignoreDelays = false,
): Promise<SyncJob[]> {
  const db = await getDB();
  return db.getAllAsync<SyncJob>(
    `SELECT job.session_id AS sessionId, job.stage, job.attempts,
            job.next_attempt_at AS nextAttemptAt
     FROM ${JOB}
     WHERE job.owner_id = ? AND job.stage <> 'blocked' AND ${FREE} AND (? OR ${DUE}) AND ${LIVE}
     ORDER BY job.next_attempt_at, job.session_id`,
    [ownerId, now, now, ignoreDelays ? 1 : 0, now, now],
  );
}

/** Takes the ride for the run with this token, unless another run still holds it. */
export async function claimSyncJob(
  ownerId: string,
  sessionId: string,
  token: string,
  now: number,
): Promise<boolean> {
  const db = await getDB();
  const { changes } = await db.runAsync(
    `UPDATE ${JOB}
     SET lease_token = ?, lease_expires_at = ?, attempts = attempts + 1, stage = 'uploading'
     WHERE ${THIS_JOB} AND job.stage <> 'blocked' AND ${FREE} AND ${LIVE}`,
    [token, now + LEASE_MS, ownerId, sessionId, now, now],
  );
  return changes === 1;
}

/** Prolongs the lease; false when it has run out or the ride no longer goes up. */
export async function updateSyncJob(
  ownerId: string,
  sessionId: string,
  token: string,
  stage: SyncStage,
  now: number,
): Promise<boolean> {
  const db = await getDB();
  const { changes } = await db.runAsync(
    `UPDATE ${JOB} SET stage = ?, lease_expires_at = ?
     WHERE ${THIS_JOB} AND job.lease_token = ? AND job.lease_expires_at > ? AND ${LIVE}`,
    [stage, now + LEASE_MS, ownerId, sessionId, token, now],
  );
  return changes === 1;
}

/**
 * Ends an attempt. The token alone decides: a run whose lease ran out may still say how it ended,
 * until another run has taken the ride.
 */
async function releaseJob(
  ownerId: string,
  sessionId: string,
  token: string,
  stage: SyncStage,
  code: string | null,
  now: number,
): Promise<boolean> {
  const db = await getDB();
  const doublings = 'min(6, max(0, job.attempts - 1))';
  const { changes } = await db.runAsync(
    `UPDATE ${JOB}
     SET stage = ?, lease_token = NULL, lease_expires_at = ?, last_error_code = ?,
         next_attempt_at = ? + min(${LONGEST_RETRY_MS}, ${FIRST_RETRY_MS} << ${doublings})
     WHERE ${THIS_JOB} AND job.lease_token = ?`,
    [stage, now + COOL_DOWN_MS, code, now, ownerId, sessionId, token],
  );
  return changes === 1;
}

/** The attempt failed and is to be repeated later, each time after a longer wait. */
export function failSyncJob(
  ownerId: string,
  sessionId: string,
  token: string,
  code: string,
  now: number,
): Promise<boolean> {
  const known = FAILURE_CODES.has(code) ? code : 'unexpected';
  return releaseJob(ownerId, sessionId, token, 'retry', known, now);
}

/** The server is still at work on the ride, or will never take it. */
export function suspendSyncJob(
  ownerId: string,
  sessionId: string,
  token: string,
  stage: 'waiting-server' | 'blocked',
  now: number,
  code: string | null = null,
): Promise<boolean> {
  const known = code !== null && /^[a-z_]{1,64}$/.test(code) ? code : null;
  return releaseJob(ownerId, sessionId, token, stage, known, now);
}

/**
 * The server has the ride: marks it as uploaded and drops its job. With a proof, only as long as
 * the stored upload is the very one that the server published.
 */
export async function completeSyncJob(
  ownerId: string,
  sessionId: string,
  token: string,
  check: () => void = () => {},
  proof?: UploadProof,
): Promise<boolean> {
  check();
  const db = await getDB();
  check();
  const completed = await db.withExclusiveTransactionAsync(async (transaction) => {
    check();
    const job = await transaction.getFirstAsync(
      `SELECT 1 FROM ${JOB}
       WHERE ${THIS_JOB} AND job.lease_token = ? AND job.lease_expires_at > ? AND ${LIVE}`,
      [ownerId, sessionId, token, wallTime()],
    );
    check();
    if (!job) return false;
    if (proof) {
      const upload = await transaction.getFirstAsync(
        `SELECT 1 FROM local_session_uploads
         WHERE owner_id = ? AND session_id = ? AND protocol = 2
           AND upload_id = ? AND manifest_sha256 = ?`,
        [ownerId, sessionId, proof.uploadId, proof.manifestSha256],
      );
      check();
      if (!upload) throw new Error('snapshot_conflict');
    }
    await transaction.runAsync(
      'UPDATE local_sessions SET synced = 1 WHERE id = ? AND owner_id = ?',
      [sessionId, ownerId],
    );
    check();
    await transaction.runAsync(
      `DELETE FROM local_session_sync_queue
       WHERE owner_id = ? AND session_id = ? AND lease_token = ?`,
      [ownerId, sessionId, token],
    );
    check();
    return true;
  });
  check();
  return completed;
}

/**
 * The server lists these rides as incomplete: puts those back in the queue that this device can
 * still send, and returns how many these are.
 */
export async function recoverServerPending(
  ownerId: string,
  sessionIds: readonly string[],
  check: () => void = () => {},
): Promise<number> {
  check();
  const db = await getDB();
  check();
  const recovered = await db.withExclusiveTransactionAsync(async (transaction) => {
    check();
    let count = 0;
    for (const sessionId of new Set(sessionIds)) {
      const { changes } = await transaction.runAsync(
        `UPDATE local_sessions AS ride SET synced = 0
         WHERE ride.id = ? AND ride.owner_id = ? AND ${ELIGIBLE}
           AND (
             EXISTS (SELECT 1 FROM local_points WHERE session_id = ride.id)
             OR EXISTS (
               SELECT 1 FROM local_session_uploads AS upload
               WHERE upload.owner_id = ride.owner_id AND upload.session_id = ride.id
                 AND upload.protocol = 2
             )
           )`,
        [sessionId, ownerId],
      );
      check();
      if (changes === 0) continue;
      await enqueueSyncJobForSession(transaction, sessionId);
      check();
      count += 1;
    }
    return count;
  });
  check();
  return recovered;
}

import type { SqlHandle } from '@/lib/platform/sqlite';

/** A finished ride of a current type that its owner hasn't deleted. */
const ELIGIBLE = `
  ride.finished_at IS NOT NULL AND ride.type IN ('free', 'enduro')
  AND NOT EXISTS (
    SELECT 1 FROM local_session_deletions AS tombstone
    WHERE tombstone.owner_id = ride.owner_id AND tombstone.session_id = ride.id
  )`;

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

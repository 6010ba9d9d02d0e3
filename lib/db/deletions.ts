/*
 * Keeps the device's record of deleted rides in its database and clears out what was stored for
 * them. Lists of rides are filtered against these tombstones, and the sync reads them to learn
 * what the server still has to be told. Writing a tombstone doesn't notify the subscribers; the
 * caller does that with `announceSessionDeletion` once its own work is done.
 */
import { captureRideAccess } from '@/lib/account/rideAccess';

import { getDB } from './rideDatabase';

/** A tombstone: the ride stays hidden wherever a copy of it still turns up. */
export interface SessionDeletion {
  sessionId: string;
  /** ISO-8601. */
  deletedAt: string;
  /** 1 once the server has confirmed the deletion. */
  synced: number;
}

/**
 * A set, so a function that is subscribed twice is called once, and the first unsubscribe removes
 * it.
 */
const listeners = new Set<() => void>();

export function subscribeSessionDeletions(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export function announceSessionDeletion(): void {
  // Goes over a copy, because a listener may subscribe or unsubscribe others while it runs.
  for (const listener of [...listeners]) listener();
}

/** Fails from the moment on in which the account may no longer change its history. */
export function captureHistoryAccess(ownerId: string): () => void {
  return captureRideAccess(ownerId, 'Доступ к истории изменился. Откройте её заново.');
}

export async function readSessionDeletions(ownerId: string): Promise<SessionDeletion[]> {
  const db = await getDB();
  return db.getAllAsync<SessionDeletion>(
    `SELECT session_id AS sessionId, deleted_at AS deletedAt, synced FROM local_session_deletions
     WHERE owner_id = ? ORDER BY session_id`,
    [ownerId],
  );
}

export async function excludeDeletedSessions<Ride extends { id: string }>(
  ownerId: string,
  rides: readonly Ride[],
): Promise<Ride[]> {
  // Tombstones count whether synced or not, so a ride deleted offline disappears at once.
  const deleted = new Set((await readSessionDeletions(ownerId)).map(({ sessionId }) => sessionId));
  return rides.filter(({ id }) => !deleted.has(id));
}

/** Writes the tombstone and removes what the device holds of the ride, both or neither. */
export async function storeSessionDeletion(
  ownerId: string,
  sessionId: string,
  deletedAt: string,
  synced: boolean,
  guard: () => void,
): Promise<void> {
  guard();
  const db = await getDB();
  // The account may change during any await, hence the repeated checks.
  guard();
  await db.withExclusiveTransactionAsync(async (transaction) => {
    guard();
    const ride = await transaction.getFirstAsync<{
      owner_id: string | null;
      finished_at: string | null;
    }>('SELECT owner_id, finished_at FROM local_sessions WHERE id = ?', [sessionId]);
    guard();
    // A ride without a local row passes, since it may have been deleted on another device. A row
    // without an owner is refused like one of another owner, as null never equals `ownerId`.
    if (ride && (ride.owner_id !== ownerId || ride.finished_at === null)) {
      throw new Error('Нельзя удалить чужой или незавершённый заезд.');
    }
    // A repeated deletion keeps the first date, and `max` keeps a confirmation: 1 followed by 0
    // stays 1.
    await transaction.runAsync(
      `INSERT INTO local_session_deletions (owner_id, session_id, deleted_at, synced)
       VALUES (?, ?, ?, ?)
       ON CONFLICT (owner_id, session_id) DO UPDATE SET synced = max(synced, excluded.synced)`,
      [ownerId, sessionId, deletedAt, synced ? 1 : 0],
    );
    // Cleared even without a row in `local_sessions`, since both tables carry the owner
    // themselves.
    for (const table of ['local_watch_heart', 'local_ride_data']) {
      await transaction.runAsync(`DELETE FROM ${table} WHERE owner_id = ? AND session_id = ?`, [
        ownerId,
        sessionId,
      ]);
    }
    // These deletes go by the ride's id alone, so they rely on the ownership check above, which
    // needs the row.
    if (ride) {
      for (const table of ['local_points', 'local_background_points', 'local_recording_breaks']) {
        await transaction.runAsync(`DELETE FROM ${table} WHERE session_id = ?`, [sessionId]);
      }
      await transaction.runAsync(
        `DELETE FROM local_recording_state WHERE key = 'active_session_id' AND value = ?`,
        [sessionId],
      );
      await transaction.runAsync('DELETE FROM local_sessions WHERE id = ? AND owner_id = ?', [
        sessionId,
        ownerId,
      ]);
    }
    // The last chance to back out: a throw here rolls back the tombstone and all the deletes.
    guard();
  });
}

import { whileAccount } from '@/lib/account/accountGuard';
import type { StoredSession } from '@/lib/db/localSession';
import { getDB } from '@/lib/db/rideDatabase';
import { getLocalSession } from '@/lib/db/sessions';
import { wallTime } from '@/lib/platform/clock';

import { boundHeartSamples, parseHeartBatch, type HeartSample } from './heartBatch';

/* Heart rates stay on this phone; they go with their ride or with the account. */

const listeners = new Set<() => void>();

/** Calls the listener after every stored batch. */
export function subscribeHeartSamples(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

function boundToRide(ride: StoredSession, samples: readonly HeartSample[]): HeartSample[] {
  const end = ride.finishedAt === null ? wallTime() : Date.parse(ride.finishedAt);
  return boundHeartSamples(samples, Date.parse(ride.startedAt), end);
}

/**
 * Stores a batch of the watch. True once it is done with, also when there is nothing it could be
 * stored for; false while it has to wait for its account.
 */
export async function ingestHeartBatch(value: unknown): Promise<boolean> {
  const batch = parseHeartBatch(value);
  if (!batch) return true;
  const { ownerId, sessionId } = batch;
  const isCurrent = whileAccount(ownerId);
  if (!isCurrent()) return false;
  const ride = await getLocalSession(sessionId);
  if (ride?.ownerId !== ownerId) return true;
  const db = await getDB();
  for (const { timestamp, bpm } of boundToRide(ride, batch.samples)) {
    if (!isCurrent()) return false;
    await db.runAsync(
      `INSERT OR IGNORE INTO local_watch_heart (owner_id, session_id, timestamp, bpm)
       VALUES (?, ?, ?, ?)`,
      [ownerId, sessionId, timestamp, bpm],
    );
  }
  for (const listener of [...listeners]) listener();
  return true;
}

/** The heart rates of a ride in order; nothing unless the ride is the signed-in rider's. */
export async function getHeartSamples(ownerId: string, sessionId: string): Promise<HeartSample[]> {
  const isCurrent = whileAccount(ownerId);
  if (!isCurrent()) return [];
  const db = await getDB();
  const samples = await db.getAllAsync<HeartSample>(
    `SELECT heart.timestamp, heart.bpm FROM local_watch_heart AS heart
     JOIN local_sessions AS ride ON ride.id = heart.session_id AND ride.owner_id = heart.owner_id
     WHERE heart.owner_id = ? AND heart.session_id = ? ORDER BY heart.timestamp`,
    [ownerId, sessionId],
  );
  const ride = await getLocalSession(sessionId);
  if (!isCurrent() || ride?.ownerId !== ownerId) return [];
  return boundToRide(ride, samples);
}

import type { GeoPoint } from '@/lib/geo/coordinate';
import { wallTime } from '@/lib/platform/clock';
import { enqueueSyncJobForSession } from '@/lib/sync/uploadQueue';
import { SURE_ACCURACY_M } from '@/lib/track/geometry';

import type { EventTarget } from './eventTarget';
import {
  sessionOf,
  type RideSummary,
  type SessionRow,
  type SessionType,
  type StoredSession,
} from './localSession';
import { PERSONAL, type RecordingContext } from './recordingContext';
import { getDB } from './rideDatabase';

/** Rides of other types can stand in the table of an old installation; nobody reads them. */
const CURRENT_TYPE = `type IN ('free', 'enduro')`;

export interface NewSession {
  id: string;
  ownerId: string;
  motorcycleId?: string | null;
  type: SessionType;
  recordingContext?: RecordingContext;
  /** The event or race to which the ride is linked from its start. */
  initialEvent?: EventTarget | null;
  /** ISO-8601; now when absent. */
  startedAt?: string;
}

export async function createLocalSession(ride: NewSession): Promise<void> {
  const db = await getDB();
  const insertRide = {
    sql: `INSERT INTO local_sessions
            (id, type, started_at, owner_id, motorcycle_id, elapsed_sec, recording_context)
          VALUES (?, ?, ?, ?, ?, 0, ?)`,
    params: [
      ride.id,
      ride.type,
      ride.startedAt ?? new Date(wallTime()).toISOString(),
      ride.ownerId,
      ride.motorcycleId ?? null,
      JSON.stringify(ride.recordingContext ?? PERSONAL),
    ],
  };
  const target = ride.initialEvent;
  if (!target) {
    await db.runAsync(insertRide.sql, insertRide.params);
    return;
  }
  const link = { target, revision: 0, localRevision: 1, dirty: true, initialized: true };
  await db.withExclusiveTransactionAsync(async (transaction) => {
    await transaction.runAsync(insertRide.sql, insertRide.params);
    await transaction.runAsync(
      `INSERT INTO local_ride_data (owner_id, session_id, kind, data) VALUES (?, ?, 'event', ?)`,
      [ride.ownerId, ride.id, JSON.stringify(link)],
    );
  });
}

/** Stores the ride clock, unless the ride is finished or a newer clock is already stored. */
export async function checkpointSessionClock(
  sessionId: string,
  elapsedSec: number,
  activeSince: number | null,
  revision: number,
): Promise<void> {
  const db = await getDB();
  await db.runAsync(
    `UPDATE local_sessions SET elapsed_sec = ?, active_since = ?, clock_revision = ?
     WHERE id = ? AND finished_at IS NULL AND clock_revision <= ?`,
    [elapsedSec, activeSince, revision, sessionId, revision],
  );
}

/**
 * Finishes the ride and queues its upload in one step; a finished ride keeps its figures. What was
 * recorded after `cutAfter`, epoch ms, goes.
 */
export async function finishLocalSession(
  sessionId: string,
  summary: RideSummary,
  finishedAt = new Date(wallTime()).toISOString(),
  cutAfter?: number,
): Promise<void> {
  const db = await getDB();
  await db.withExclusiveTransactionAsync(async (transaction) => {
    if (cutAfter !== undefined) {
      await transaction.runAsync(
        'DELETE FROM local_points WHERE session_id = ? AND timestamp > ?',
        [sessionId, cutAfter],
      );
    }
    // With a clock that was set back the ride could end before it began, which no server takes.
    await transaction.runAsync(
      `UPDATE local_sessions
       SET finished_at = max(?, started_at), duration_sec = ?, distance_m = ?, max_speed_kmh = ?,
           avg_speed_kmh = ?, elevation_gain_m = ?, elapsed_sec = ?, active_since = NULL
       WHERE id = ? AND finished_at IS NULL`,
      [
        finishedAt,
        summary.durationSec,
        summary.distanceM,
        summary.maxSpeedKmh,
        summary.avgSpeedKmh,
        summary.elevationGainM,
        summary.durationSec,
        sessionId,
      ],
    );
    await enqueueSyncJobForSession(transaction, sessionId);
  });
}

export async function markSessionSynced(sessionId: string): Promise<void> {
  const db = await getDB();
  await db.runAsync('UPDATE local_sessions SET synced = 1 WHERE id = ?', [sessionId]);
}

/** Gives an owner to a ride that has none; a ride never changes hands. */
export async function claimLocalSession(sessionId: string, ownerId: string): Promise<void> {
  const db = await getDB();
  await db.runAsync('UPDATE local_sessions SET owner_id = ? WHERE id = ? AND owner_id IS NULL', [
    ownerId,
    sessionId,
  ]);
}

/** The ride with that id, of whatever owner. */
export async function getLocalSession(sessionId: string): Promise<StoredSession | null> {
  const db = await getDB();
  const row = await db.getFirstAsync<SessionRow>(
    `SELECT * FROM local_sessions WHERE id = ? AND ${CURRENT_TYPE}`,
    [sessionId],
  );
  return row && sessionOf(row);
}

async function selectSessions(condition: string, params: string[]): Promise<StoredSession[]> {
  const db = await getDB();
  const rows = await db.getAllAsync<SessionRow>(
    `SELECT * FROM local_sessions WHERE ${CURRENT_TYPE} AND ${condition}`,
    params,
  );
  return rows.map(sessionOf);
}

/** The account's finished rides that the server doesn't hold yet. */
export function getUnsyncedSessions(ownerId: string): Promise<StoredSession[]> {
  return selectSessions('owner_id = ? AND synced = 0 AND finished_at IS NOT NULL', [ownerId]);
}

/** The account's finished rides that have a motorcycle, oldest finish first. */
export function getGarageSessions(ownerId: string): Promise<StoredSession[]> {
  return selectSessions(
    `owner_id = ? AND finished_at IS NOT NULL AND motorcycle_id IS NOT NULL
     ORDER BY finished_at, id`,
    [ownerId],
  );
}

/** The newest ride that the account hasn't finished. */
export async function getUnfinishedSession(ownerId: string): Promise<StoredSession | null> {
  const [newest] = await selectSessions(
    'owner_id = ? AND finished_at IS NULL ORDER BY started_at DESC LIMIT 1',
    [ownerId],
  );
  return newest ?? null;
}

/** Whether any account has left a ride unfinished on this phone. */
export async function hasUnfinishedSession(): Promise<boolean> {
  const unfinished = await selectSessions(
    'owner_id IS NOT NULL AND finished_at IS NULL LIMIT 1',
    [],
  );
  return unfinished.length > 0;
}

/** Rides from before accounts existed, newest first. */
export function getUnownedSessions(): Promise<StoredSession[]> {
  return selectSessions('owner_id IS NULL ORDER BY started_at DESC', []);
}

export interface RecentSession extends StoredSession {
  /** The first sure point of the ride, else the first one that lies on the map. */
  startPoint: GeoPoint | null;
}

interface StartRow {
  start_lat: number | null;
  start_lng: number | null;
}

function selectStart(condition: string): string {
  return `(
    SELECT id FROM local_points
    WHERE session_id = recent.id AND lat BETWEEN -90 AND 90 AND lng BETWEEN -180 AND 180
      AND ${condition}
    ORDER BY timestamp, id LIMIT 1
  )`;
}

/** The account's finished rides, newest first. */
export async function getRecentLocalSessions(
  limit: number = 20,
  ownerId: string,
): Promise<RecentSession[]> {
  const db = await getDB();
  const rows = await db.getAllAsync<SessionRow & StartRow>(
    `SELECT recent.*, start.lat AS start_lat, start.lng AS start_lng
     FROM (
       SELECT * FROM local_sessions
       WHERE owner_id = ? AND finished_at IS NOT NULL AND ${CURRENT_TYPE}
       ORDER BY started_at DESC LIMIT ?
     ) AS recent
     LEFT JOIN local_points AS start ON start.id = ifnull(
       ${selectStart(`accuracy <= ${SURE_ACCURACY_M}`)}, ${selectStart('true')}
     )
     ORDER BY recent.started_at DESC`,
    [ownerId, limit],
  );
  return rows.map((row) => ({
    ...sessionOf(row),
    startPoint:
      row.start_lat === null || row.start_lng === null
        ? null
        : { latitude: row.start_lat, longitude: row.start_lng },
  }));
}

/** When a ride of the account was finished on this phone, and how many of its rides were. */
export async function getReviewRide(
  ownerId: string,
  sessionId: string,
): Promise<{ finishedAt: string; completedCount: number } | null> {
  const db = await getDB();
  return db.getFirstAsync(
    `SELECT finished_at AS finishedAt,
       (SELECT count(*) FROM local_sessions
        WHERE owner_id = ? AND finished_at IS NOT NULL AND ${CURRENT_TYPE}) AS completedCount
     FROM local_sessions
     WHERE id = ? AND owner_id = ? AND finished_at IS NOT NULL AND ${CURRENT_TYPE}`,
    [ownerId, sessionId, ownerId],
  );
}

import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import { wallTime } from '@/lib/platform/clock';
import type { SqlValue } from '@/lib/platform/sqlite';
import { MAX_UNOBSERVED_MS } from '@/lib/track/geometry';
import { interfacePauses } from '@/lib/track/slices';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { getDB } from './rideDatabase';

const COLUMNS = 'session_id, lat, lng, alt, speed, bearing, accuracy, timestamp';

interface PointRow extends Omit<TrackPoint, 'segmentStart'> {
  id: number;
}

function pointOf({ lat, lng, alt, speed, bearing, accuracy, timestamp }: PointRow): TrackPoint {
  return { lat, lng, alt, speed, bearing, accuracy, timestamp };
}

function valuesOf(sessionId: string, point: TrackPoint): SqlValue[] {
  const { lat, lng, alt, speed, bearing, accuracy, timestamp } = point;
  return [sessionId, lat, lng, alt, speed, bearing, accuracy, timestamp];
}

/**
 * Adds a point to the ride's track. A ride has one point for each time: the same fix can come from
 * the screen and from the background, and counts once.
 */
export async function addPoint(sessionId: string, point: TrackPoint): Promise<void> {
  const db = await getDB();
  await db.runAsync(
    `INSERT OR IGNORE INTO local_points (${COLUMNS})
     SELECT ?, ?, ?, ?, ?, ?, ?, ?
     WHERE NOT EXISTS (SELECT 1 FROM local_points WHERE session_id = ? AND timestamp = ?)`,
    [...valuesOf(sessionId, point), sessionId, point.timestamp],
  );
}

/** The next point from this time on begins a new segment. */
export async function markRecordingBreak(sessionId: string, timestamp: number): Promise<void> {
  const db = await getDB();
  await db.runAsync(
    'INSERT OR IGNORE INTO local_recording_breaks (session_id, timestamp) VALUES (?, ?)',
    [sessionId, timestamp],
  );
}

/** Names the ride that owns GPS tracking, also for a process that the system starts later. */
export async function setActiveRecordingSession(sessionId: string | null): Promise<void> {
  const db = await getDB();
  if (sessionId === null) {
    await db.runAsync(`DELETE FROM local_recording_state WHERE key = 'active_session_id'`);
    return;
  }
  await db.runAsync(
    `INSERT OR REPLACE INTO local_recording_state (key, value, updated_at)
     SELECT 'active_session_id', id, ? FROM local_sessions
     WHERE id = ? AND type IN ('free', 'enduro')`,
    [new Date(wallTime()).toISOString(), sessionId],
  );
}

export async function getActiveRecordingSessionId(): Promise<string | null> {
  const db = await getDB();
  const row = await db.getFirstAsync<{ id: string }>(
    `SELECT ride.id FROM local_recording_state AS state
     JOIN local_sessions AS ride ON ride.id = state.value
     WHERE state.key = 'active_session_id' AND ride.type IN ('free', 'enduro')`,
  );
  return row?.id ?? null;
}

/**
 * Queues a fix that arrived in the background. Only the ride that owns GPS takes any, and only
 * while its clock runs: a paused or finished ride must not grow.
 */
export async function queueBackgroundPoint(
  sessionId: string | null,
  point: TrackPoint,
): Promise<void> {
  if (!sessionId) return;
  const db = await getDB();
  const insert = () =>
    db.runAsync(
      `INSERT INTO local_background_points (${COLUMNS})
       SELECT ?, ?, ?, ?, ?, ?, ?, ?
       WHERE EXISTS (
         SELECT 1 FROM local_sessions AS ride
         JOIN local_recording_state AS state ON state.value = ride.id
         WHERE ride.id = ? AND ride.type IN ('free', 'enduro') AND ride.finished_at IS NULL
           AND ride.active_since IS NOT NULL AND state.key = 'active_session_id'
       ) AND NOT EXISTS (
         SELECT 1 FROM local_background_points WHERE session_id = ? AND timestamp = ?
       )`,
      [...valuesOf(sessionId, point), sessionId, sessionId, point.timestamp],
    );
  try {
    await insert();
  } catch (error) {
    const { errorCode } = diagnosticError(error);
    if (errorCode !== 'statement-released' && errorCode !== 'database-locked') throw error;
    await insert();
  }
}

/**
 * Moves the ride's queued background points into its track and returns them in time order, known
 * ones included. Queued points older than `since` stay where they are.
 */
export async function drainBackgroundPoints(sessionId: string, since = 0): Promise<TrackPoint[]> {
  const db = await getDB();
  const queued = await db.getAllAsync<PointRow>(
    `SELECT id, lat, lng, alt, speed, bearing, accuracy, timestamp FROM local_background_points
     WHERE session_id = ? AND consumed = 0 AND timestamp >= ? ORDER BY timestamp, id`,
    [sessionId, since],
  );
  if (queued.length === 0) return [];

  // A point queued after the read has a higher id; the next drain returns and moves it.
  const lastId = queued.reduce((highest, { id }) => Math.max(highest, id), 0);
  const read = 'session_id = ? AND consumed = 0 AND timestamp >= ? AND id <= ?';
  const readParams = [sessionId, since, lastId];
  await db.withExclusiveTransactionAsync(async (transaction) => {
    await transaction.runAsync(
      `INSERT OR IGNORE INTO local_points (${COLUMNS})
       SELECT ${COLUMNS} FROM local_background_points AS queued
       WHERE ${read}
         AND NOT EXISTS (
           SELECT 1 FROM local_points AS known
           WHERE known.session_id = queued.session_id AND known.timestamp = queued.timestamp
         )
         AND NOT EXISTS (
           SELECT 1 FROM local_background_points AS earlier
           WHERE earlier.session_id = queued.session_id AND earlier.timestamp = queued.timestamp
             AND earlier.consumed = 0 AND earlier.id < queued.id
         )
       ORDER BY timestamp, id`,
      readParams,
    );
    await transaction.runAsync(
      `UPDATE local_background_points SET consumed = 1 WHERE ${read}`,
      readParams,
    );
    // For a day they keep a fix out that is delivered again. The queue is in order of time, so the
    // old ones are found without reading the thousands of others, every second of a ride.
    await transaction.runAsync(
      `DELETE FROM local_background_points
       WHERE consumed = 1 AND created_at < datetime('now', '-1 day') AND id < ifnull((
         SELECT id FROM local_background_points
         WHERE created_at >= datetime('now', '-1 day') ORDER BY id LIMIT 1
       ), ${Number.MAX_SAFE_INTEGER})`,
    );
  });
  return queued.map(pointOf);
}

/** The time of the ride's first stored point; null before it. */
export async function getTrackStart(sessionId: string): Promise<number | null> {
  const db = await getDB();
  const row = await db.getFirstAsync<{ start: number | null }>(
    'SELECT min(timestamp) AS start FROM local_points WHERE session_id = ?',
    [sessionId],
  );
  return row?.start ?? null;
}

/**
 * Deletes from the start of a track what was measured before the ride and long before the point
 * that follows: places that the phone remembered, such as the rider's home.
 */
export async function dropRememberedPlaces(sessionId: string, startedAt: number): Promise<void> {
  const db = await getDB();
  for (;;) {
    const [first, next] = await db.getAllAsync<{ timestamp: number }>(
      'SELECT timestamp FROM local_points WHERE session_id = ? ORDER BY timestamp LIMIT 2',
      [sessionId],
    );
    if (!first || !next || first.timestamp >= startedAt) return;
    if (next.timestamp - first.timestamp <= MAX_UNOBSERVED_MS) return;
    await db.runAsync('DELETE FROM local_points WHERE session_id = ? AND timestamp = ?', [
      sessionId,
      first.timestamp,
    ]);
  }
}

/** Small enough that turning a page into records doesn't hold up a frame. */
const PAGE = 1000;

/** The ride's track in time order; a point that follows a break begins a segment. */
export async function getSessionPoints(sessionId: string): Promise<TrackPoint[]> {
  const db = await getDB();
  const breaks = await db.getAllAsync<{ timestamp: number }>(
    'SELECT timestamp FROM local_recording_breaks WHERE session_id = ? ORDER BY timestamp',
    [sessionId],
  );
  const pauseWhenDue = interfacePauses();
  const points: TrackPoint[] = [];
  let nextBreak = 0;
  let last: { timestamp: number; id: number } = { timestamp: Number.MIN_SAFE_INTEGER, id: 0 };
  for (;;) {
    const page = await db.getAllAsync<PointRow>(
      `SELECT id, lat, lng, alt, speed, bearing, accuracy, timestamp FROM local_points
       WHERE session_id = ? AND (timestamp, id) > (?, ?) ORDER BY timestamp, id LIMIT ${PAGE}`,
      [sessionId, last.timestamp, last.id],
    );
    for (const row of page) {
      const point = pointOf(row);
      let segmentStart = false;
      while (nextBreak < breaks.length && breaks[nextBreak]!.timestamp <= point.timestamp) {
        segmentStart ||= breaks[nextBreak]!.timestamp > 0;
        nextBreak += 1;
      }
      if (segmentStart) point.segmentStart = true;
      points.push(point);
      last = row;
    }
    if (page.length < PAGE) return points;
    await pauseWhenDue();
  }
}

/**
 * The same track as JSON, for other threads: pages of points, with commas between them. The database
 * writes it, and the interface only hands it on.
 */
export async function getSessionPointsJson(sessionId: string): Promise<string[]> {
  const db = await getDB();
  const pages: string[] = [];
  let last = { timestamp: Number.MIN_SAFE_INTEGER, id: 0 };
  for (;;) {
    const page = await db.getFirstAsync<{
      points: string | null;
      count: number;
      timestamp: number;
      id: number;
    }>(
      // Beside max(), the last columns are those of its row.
      `SELECT group_concat(json_object('lat', lat, 'lng', lng, 'alt', alt, 'speed', speed,
           'bearing', bearing, 'accuracy', accuracy, 'timestamp', timestamp,
           'segmentStart', json(iif(EXISTS (
             SELECT 1 FROM local_recording_breaks AS gap
             WHERE gap.session_id = ?1 AND gap.timestamp > max(0, before)
               AND gap.timestamp <= point.timestamp
           ), 'true', 'false')))) AS points,
         max(number) AS count, timestamp, id
       FROM (
         SELECT *, row_number() OVER track AS number, lag(timestamp, 1, ?2) OVER track AS before
         FROM (
           SELECT * FROM local_points WHERE session_id = ?1 AND (timestamp, id) > (?2, ?3)
           ORDER BY timestamp, id LIMIT ${PAGE}
         ) WINDOW track AS (ORDER BY timestamp, id)
       ) AS point`,
      [sessionId, last.timestamp, last.id],
    );
    if (page?.points) pages.push(page.points);
    if (!page?.points || page.count < PAGE) return pages;
    last = page;
  }
}

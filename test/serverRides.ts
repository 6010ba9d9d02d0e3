/*
 * Writes finished rides and their points straight into the backend's tables, without an upload by
 * the app. The rides go in first, because the points are then derived in SQL from the stored rows.
 */
import { randomUUID } from 'node:crypto';

import type { Backend } from '@/backend/server';

/**
 * Months count from zero, so 4 is May; the hour is 07:00 UTC.
 */
const NEWEST = Date.UTC(2026, 4, 2, 7);
const DAY = 86_400_000;

interface ServerRides {
  count?: number;
  /** Of each ride, a second apart. */
  points?: number;
  /** How many days before May 2, 2026 the newest of them began. */
  daysAgo?: number;
  columns?: Record<string, unknown>;
}

/** Rides that came to the server from another phone, one a day, newest first; returns their ids. */
export async function addServerRides(
  { db }: Pick<Backend, 'db'>,
  riderId: string,
  { count = 1, points = 1, daysAgo = 0, columns = {} }: ServerRides = {},
): Promise<string[]> {
  const ids = Array.from({ length: count }, () => randomUUID());
  // With `daysAgo` 2, the ride at index 1 began three days before, on April 29 at 07:00, and ended
  // at 08:00.
  const rides = ids.map((id, index) => ({
    id,
    profile_id: riderId,
    type: 'enduro',
    recording_context: { kind: 'personal' },
    started_at: new Date(NEWEST - (daysAgo + index) * DAY).toISOString(),
    finished_at: new Date(NEWEST - (daysAgo + index) * DAY + 3_600_000).toISOString(),
    duration_sec: 3600,
    distance_m: 20_000,
    max_speed_kmh: 60,
    avg_speed_kmh: 20,
    elevation_gain_m: 100,
    status: 'completed',
    sync_state: 'upload_complete',
    sync_expected_timestamps: points,
    sync_validation_codes: [],
    created_at: new Date(NEWEST).toISOString(),
    ...columns,
  }));
  // A column that the JSON lacks is inserted as null, not as the table's default.
  await db.query(
    'insert into public.sessions select * from json_populate_recordset(null::public.sessions, $1)',
    [JSON.stringify(rides)],
  );
  // Times start from the stored `started_at`, so an override in `columns` moves the points too.
  // `10000.0` avoids whole-number division: second 5 gives latitude 55.0005. With `points` 0 the
  // series is empty and no point is written.
  await db.query(
    `insert into public.track_points (session_id, recorded_at, lat, lng, alt, speed_kmh)
     select s.id, s.started_at + second * interval '1 s', 55 + second / 10000.0, 37, 150, 36
     from public.sessions s, generate_series(0, $2::int - 1) as second where s.id = any ($1)`,
    [ids, points],
  );
  return ids;
}

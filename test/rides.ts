/*
 * Puts rides into the phone's ride database, using the app's own session functions for the ride
 * and a direct insert for its points. A finished ride is first made like an open one and then
 * closed with the fixed summary, whatever its points say.
 */
import type { RideSummary } from '@/lib/db/localSession';
import { getDB } from '@/lib/db/rideDatabase';
import { createLocalSession, finishLocalSession, type NewSession } from '@/lib/db/sessions';
import { randomUuid } from '@/lib/platform/crypto';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { wallTime } from '@/test/platform/clock';

export const SUMMARY: RideSummary = {
  durationSec: 600.4,
  distanceM: 2500.5,
  maxSpeedKmh: 61.5,
  avgSpeedKmh: 32.25,
  elevationGainM: 40.7,
};

/** Many points with one statement; recording writes them one by one. */
async function writePoints(rideId: string, points: readonly TrackPoint[]): Promise<void> {
  const db = await getDB();
  // Each point adds eight placeholders and eight values, so two points bind 16. The values must
  // keep the order of the column list, or they land in the wrong columns.
  await db.runAsync(
    `INSERT INTO local_points (session_id, lat, lng, alt, speed, bearing, accuracy, timestamp)
     VALUES ${points.map(() => '(?, ?, ?, ?, ?, ?, ?, ?)').join()}`,
    points.flatMap(({ lat, lng, alt, speed, bearing, accuracy, timestamp }) => [
      rideId,
      lat,
      lng,
      alt,
      speed,
      bearing,
      accuracy,
      timestamp,
    ]),
  );
}

/** A ride with these points, as recording leaves it in the ride database; returns its id. */
export async function rideWith(
  ownerId: string,
  points: readonly TrackPoint[] = [],
  changes: Partial<NewSession> = {},
): Promise<string> {
  // Settled here because the points and the caller need the same id.
  const id = changes.id ?? randomUuid();
  await createLocalSession({ id, ownerId, type: 'enduro', ...changes });
  // Without points, VALUES would be followed by nothing, which is a syntax error.
  if (points.length > 0) await writePoints(id, points);
  return id;
}

export async function finishedRide(
  ownerId: string,
  points: readonly TrackPoint[] = [],
  changes: Partial<NewSession> = {},
): Promise<string> {
  const id = await rideWith(ownerId, points, changes);
  // The end is the test clock's present, so it need not lie 600.4 seconds after the start.
  await finishLocalSession(id, SUMMARY, new Date(wallTime()).toISOString());
  return id;
}

import { addPoint, getSessionPoints } from '@/lib/db/points';
import { getDB } from '@/lib/db/rideDatabase';
import { getLocalSession } from '@/lib/db/sessions';
import { randomUuid, sha256 } from '@/lib/platform/crypto';
import { syncPendingSessions } from '@/lib/sync/sessionSync';
import { buildUploadSnapshot } from '@/lib/sync/uploadSnapshot';
import { startTestBackend } from '@/test/backend';
import { finishedRide, rideWith } from '@/test/rides';
import { signIn } from '@/test/signIn';
import { pointAt } from '@/test/trackPoints';

import { measure, type Measured } from './measure';

/** Points written one by one, as recording does. */
export async function measurePointWrites(points = 20_000): Promise<Measured> {
  const ride = await rideWith(randomUuid());
  return measure(points, async () => {
    for (let second = 0; second < points; second += 1) await addPoint(ride, pointAt(second));
  });
}

/** A finished ride whose points were not written one by one, since that is not what is measured. */
export async function longRide(ownerId: string, points: number): Promise<string> {
  const ride = await finishedRide(ownerId);
  const { lat, lng, alt, speed, accuracy, timestamp } = pointAt(0);
  const db = await getDB();
  await db.runAsync(
    `WITH RECURSIVE seconds (value) AS (
       SELECT 0 UNION ALL SELECT value + 1 FROM seconds WHERE value + 1 < ?
     )
     INSERT INTO local_points (session_id, lat, lng, alt, speed, accuracy, timestamp)
     SELECT ?, ? + sin(value / 3e3) / 10, ? + cos(value / 3e3) / 10, ? + sin(value / 500.0) * 60,
            ?, ?, ? + value * 1000
     FROM seconds`,
    [points, ride, lat, lng, alt, speed, accuracy, timestamp],
  );
  return ride;
}

/** From the stored track to the texts with their digests. */
export async function measureSnapshot(points = 1_000_000): Promise<Measured> {
  const id = await longRide(randomUuid(), points);
  const ride = (await getLocalSession(id))!;
  return measure(points, async () => {
    await buildUploadSnapshot(ride, await getSessionPoints(id), randomUuid(), sha256);
  });
}

/** From a finished ride on the phone to the published one on the local backend. */
export async function measureUpload(points = 36_000): Promise<Measured> {
  const backend = await startTestBackend();
  try {
    const rider = await backend.createRider();
    await signIn(rider);
    await longRide(rider.id, points);
    return await measure(points, async () => {
      const uploaded = await syncPendingSessions(rider.id, { force: true });
      if (uploaded !== 1) throw new Error('The ride did not arrive');
    });
  } finally {
    await backend.close();
  }
}

/*
 * Exercises the track and the background queue against the ride database. The tests take a ride
 * from a helper, write points, breaks or queue entries to it, and compare a drain or the stored
 * track with what should come out. `interceptStatements` hooks into the SQL where a write has to
 * fall between two statements or a statement has to fail.
 */
import { randomUuid } from '@/lib/platform/crypto';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { interceptStatements } from '@/test/platform/sqlite';
import { finishedRide, rideWith } from '@/test/rides';
import { pointAt } from '@/test/trackPoints';

import {
  addPoint,
  drainBackgroundPoints,
  getActiveRecordingSessionId,
  getSessionPoints,
  getSessionPointsJson,
  markRecordingBreak,
  queueBackgroundPoint,
  setActiveRecordingSession,
} from './points';
import { getDB } from './rideDatabase';
import { checkpointSessionClock } from './sessions';

const owner = randomUuid();

/** A ride that owns GPS and whose clock runs. */
async function runningRide(): Promise<string> {
  const id = await rideWith(owner);
  // `queueBackgroundPoint` stores nothing unless the ride has an `active_since` and is the one
  // named in `local_recording_state`, so a ride needs both calls.
  await checkpointSessionClock(id, 0, pointAt(0).timestamp, 1);
  await setActiveRecordingSession(id);
  return id;
}

it('counts a fix once, whether it came from the screen, from the background or from both', async () => {
  const ride = await runningRide();
  await addPoint(ride, pointAt(1));
  // Same time, other value: the second call is ignored, and the final check finds the first
  // version.
  await addPoint(ride, pointAt(1, 500));
  // The repeated 3 is dropped on queueing. Second 1 is already in the track, yet the drain returns
  // it, since it returns what was queued and not what was new.
  for (const second of [3, 1, 2, 3]) await queueBackgroundPoint(ride, pointAt(second));

  const drained = [pointAt(1), pointAt(2), pointAt(3)];
  expect(await drainBackgroundPoints(ride)).toEqual(drained);
  expect(await drainBackgroundPoints(ride)).toEqual([]);
  // The consumed row of second 2 is still in the table and keeps the repeat out.
  await queueBackgroundPoint(ride, pointAt(2));
  expect(await drainBackgroundPoints(ride)).toEqual([]);
  expect(await getSessionPoints(ride)).toEqual(drained);
});

it('leaves a point that was queued during a drain to the next one', async () => {
  const ride = await runningRide();
  await queueBackgroundPoint(ride, pointAt(1));
  let late: Promise<void> | undefined;
  const stop = interceptStatements((sql) => {
    // The read of the queue and its move are two steps, between which others get their turn.
    if (sql.includes('SELECT id') && sql.includes('consumed = 0')) {
      // Not awaited, so that the drain goes on. The new row's id is above the `lastId` of the
      // drain's read, so the move leaves it unconsumed.
      late ??= queueBackgroundPoint(ride, pointAt(2));
    }
  });
  expect(await drainBackgroundPoints(ride)).toEqual([pointAt(1)]);
  stop();
  await late;
  expect(await drainBackgroundPoints(ride)).toEqual([pointAt(2)]);
});

it('leaves what is older than the ride in the queue', async () => {
  const ride = await runningRide();
  await queueBackgroundPoint(ride, pointAt(1));
  await queueBackgroundPoint(ride, pointAt(5));
  // `since` is inclusive: second 5 moves, and second 1 stays unconsumed for the next drain, whose
  // `since` is 0.
  expect(await drainBackgroundPoints(ride, pointAt(5).timestamp)).toEqual([pointAt(5)]);
  expect(await drainBackgroundPoints(ride)).toEqual([pointAt(1)]);
});

it('forgets moved fixes after a day', async () => {
  const ride = await runningRide();
  const db = await getDB();
  const queue = () =>
    db.getAllAsync('SELECT timestamp FROM local_background_points WHERE session_id = ?', [ride]);
  for (const second of [1, 2]) {
    await queueBackgroundPoint(ride, pointAt(second));
    await drainBackgroundPoints(ride);
  }
  // Ages second 1 past the limit and leaves second 2, the newest row, recent.
  await db.runAsync(
    `UPDATE local_background_points SET created_at = datetime('now', '-25 hours')
     WHERE id < (SELECT max(id) FROM local_background_points)`,
  );
  // A drain of an empty queue returns before its cleanup, so the deletion needs a new point to
  // run.
  await queueBackgroundPoint(ride, pointAt(3));
  await drainBackgroundPoints(ride);
  expect(await queue()).toEqual([2, 3].map((second) => ({ timestamp: pointAt(second).timestamp })));
});

it('queues background points for the running ride that owns GPS, and for no other', async () => {
  const paused = await runningRide();
  await checkpointSessionClock(paused, 10, null, 2);
  const finished = await finishedRide(owner);
  const other = await runningRide();
  // No stored ride has this id, so the insert selects no row and the earlier owner stays.
  await setActiveRecordingSession('unknown');
  expect(await getActiveRecordingSessionId()).toBe(other);
  for (const ride of [paused, finished, randomUuid(), null]) {
    await queueBackgroundPoint(ride, pointAt(1));
  }
  // The clock of `other` still runs, but without owning GPS it gets no point either.
  await setActiveRecordingSession(null);
  await queueBackgroundPoint(other, pointAt(1));
  const db = await getDB();
  expect(
    await db.getAllAsync(
      `SELECT * FROM local_background_points WHERE session_id IN ('${paused}', '${finished}', '${other}')`,
    ),
  ).toEqual([]);
});

it('begins a segment at the first point after a break', async () => {
  const ride = await rideWith(owner, [pointAt(1), pointAt(2), pointAt(9)]);
  // Break 0 opens the segment at second 1, breaks 4 and 5 together open one at second 9, and 20
  // has no point after it. Marking each twice changes nothing.
  for (const second of [0, 4, 5, 20]) {
    await markRecordingBreak(ride, pointAt(second).timestamp);
    await markRecordingBreak(ride, pointAt(second).timestamp);
  }
  expect(await getSessionPoints(ride)).toEqual([
    pointAt(1, 10, { segmentStart: true }),
    pointAt(2),
    pointAt(9, 90, { segmentStart: true }),
  ]);
});

it('reads a long track completely and in order', async () => {
  const ride = await rideWith(owner);
  const db = await getDB();
  // Written backwards, so that the order of the rows is of no help.
  await db.runAsync(
    `WITH RECURSIVE seconds (value) AS (
       SELECT 5000 UNION ALL SELECT value - 1 FROM seconds WHERE value > 1
     )
     INSERT INTO local_points (session_id, lat, lng, timestamp)
     SELECT ?, 55, 38, value * 1000 FROM seconds`,
    [ride],
  );
  // With 1000 rows a page, this reads five full pages and an empty sixth that ends the loop.
  const times = (await getSessionPoints(ride)).map(({ timestamp }) => timestamp);
  expect(times).toEqual(Array.from({ length: 5000 }, (_, index) => (index + 1) * 1000));
});

it.each([
  ['database is locked', 1, true],
  ['shared object that was already released', 1, true],
  ['database is locked', 2, false],
  ['disk is full', 1, false],
])('a background point after "%s" (%i times) is stored: %s', async (message, times, stored) => {
  const ride = await runningRide();
  let failures = 0;
  const stop = interceptStatements((sql) => {
    // Fails the first `times` inserts. One retry gets past a single lock, a second lock reaches
    // the caller, and a full disk is thrown without a retry.
    if (!sql.includes('INSERT INTO local_background_points') || failures === times) return;
    failures += 1;
    throw new Error(message);
  });
  const queued = queueBackgroundPoint(ride, pointAt(1));
  await (stored ? queued : expect(queued).rejects.toThrow(message));
  stop();
  expect(await drainBackgroundPoints(ride)).toEqual(stored ? [pointAt(1)] : []);
});

it('tells other threads the same track, pause for pause', async () => {
  const seconds = Array.from({ length: 2500 }, (_, second) => second);
  const ride = await rideWith(owner, [
    ...seconds.map((second) => pointAt(second, second * Math.PI)),
    // Two places at the very moment where a page ends.
    pointAt(999, 1),
  ]);
  // The first page ends at second 999, so the break at 1000 tests the page boundary. 1700 and 1701
  // begin two segments in a row; 4000 lies after the last point.
  for (const second of [0, 1000, 1700, 1701, 4000]) {
    await markRecordingBreak(ride, pointAt(second).timestamp);
  }
  const pages = await getSessionPointsJson(ride);
  const told = JSON.parse(`[${pages.join()}]`) as TrackPoint[];
  const track = await getSessionPoints(ride);
  // The JSON always states `segmentStart`, while `getSessionPoints` sets it only when true.
  expect(told).toEqual(track.map((point) => ({ segmentStart: false, ...point })));
  expect(await getSessionPointsJson(await rideWith(owner))).toEqual([]);
});

/*
 * Follows rides through the database from their start over clock updates and the finish to upload,
 * listing and claiming. Most checks read back through the query functions of the same module, so
 * the conditions in their SQL are tested along with the writes. Each test has its own owner id,
 * which keeps the lists of one account free of rides from other tests. Where several statements
 * belong together, a statement is made to fail and the test looks for leftovers.
 */
import { randomUuid } from '@/lib/platform/crypto';
import { wallTime } from '@/lib/platform/clock';
import { listDueSyncJobs } from '@/lib/sync/uploadQueue';
import { passTime } from '@/test/platform/clock';
import { interceptStatements } from '@/test/platform/sqlite';
import { finishedRide, rideWith, SUMMARY } from '@/test/rides';
import { pointAt, trackPoint } from '@/test/trackPoints';

import { getEventLink } from './eventLinks';
import {
  checkpointSessionClock,
  claimLocalSession,
  createLocalSession,
  finishLocalSession,
  getGarageSessions,
  getLocalSession,
  getRecentLocalSessions,
  getUnfinishedSession,
  getUnownedSessions,
  getUnsyncedSessions,
  markSessionSynced,
} from './sessions';
import { getDB } from './rideDatabase';

let owner: string;
beforeEach(() => {
  owner = randomUuid();
});

const idsOf = (rides: readonly { id: string }[]) => rides.map(({ id }) => id);

it('keeps the newest clock of a ride, and none after its finish', async () => {
  const ride = await rideWith(owner);
  const clock = async () => {
    const { elapsedSec, activeSince, clockRevision } = (await getLocalSession(ride))!;
    return [elapsedSec, activeSince, clockRevision];
  };
  expect(await clock()).toEqual([0, null, 0]);
  await checkpointSessionClock(ride, 5, 5000, 5);
  // Revision 3 is older than the stored 5, so the UPDATE matches no row and the call ends without
  // an error.
  await checkpointSessionClock(ride, 3, 3000, 3);
  expect(await clock()).toEqual([5, 5000, 5]);
  // An equal revision is still accepted: the condition is "stored <= new", so 5 may replace 5.
  await checkpointSessionClock(ride, 6, null, 5);
  expect(await clock()).toEqual([6, null, 5]);
  await finishLocalSession(ride, SUMMARY);
  await checkpointSessionClock(ride, 9, 9000, 9);
  // Finishing sets the elapsed time to the summary's duration and clears activeSince, but leaves
  // the revision at 5. The late checkpoint fails on finished_at, although its revision 9 is newer.
  expect(await clock()).toEqual([SUMMARY.durationSec, null, 5]);
});

it('finishes a ride once and queues its upload with it', async () => {
  const ride = await rideWith(owner);
  expect((await getUnfinishedSession(owner))?.id).toBe(ride);
  await finishLocalSession(ride, SUMMARY, '2026-05-02T08:00:00.000Z');
  // The second finish finds finished_at already set and changes no figure. It still asks for an
  // upload job, and the count below shows that this adds no second one.
  await finishLocalSession(ride, { ...SUMMARY, distanceM: 1 }, '2026-05-03T08:00:00.000Z');

  expect(await getLocalSession(ride)).toMatchObject({
    ...SUMMARY,
    finishedAt: '2026-05-02T08:00:00.000Z',
    synced: false,
  });
  expect(await getUnfinishedSession(owner)).toBeNull();
  expect(idsOf(await getUnsyncedSessions(owner))).toEqual([ride]);
  expect(await listDueSyncJobs(owner, wallTime())).toHaveLength(1);
  await markSessionSynced(ride);
  expect(await getUnsyncedSessions(owner)).toEqual([]);
});

it('never ends a ride before it began', async () => {
  // Three seconds after the finish time given below. SQL's max() compares the two as text, which
  // agrees with time order because both are ISO strings in UTC of the same form.
  const startedAt = '2026-05-02T08:00:03.000Z';
  const ride = await rideWith(owner, [], { startedAt });
  await finishLocalSession(ride, SUMMARY, '2026-05-02T08:00:00.000Z');
  expect((await getLocalSession(ride))?.finishedAt).toBe(startedAt);
});

it('finishes a ride with its upload job or not at all, wherever the process dies', async () => {
  const ride = await rideWith(owner);
  let deaths = 0;
  for (; deaths < 20; deaths += 1) {
    // Lets `deaths` statements pass and fails from the next one on: with 0 the very first fails,
    // with 3 the fourth.
    let left = deaths;
    const stop = interceptStatements((sql) => {
      // A dead process needs no rollback: SQLite does it when the file is opened again.
      if (sql !== 'ROLLBACK' && (left -= 1) < 0) throw new Error('killed');
    });
    const [finish] = await Promise.allSettled([finishLocalSession(ride, SUMMARY)]);
    // Must come before the checks, whose own statements would otherwise fail as well.
    stop();
    if (finish.status === 'fulfilled') break;
    expect((await getLocalSession(ride))?.finishedAt).toBeNull();
    expect(await listDueSyncJobs(owner, wallTime())).toEqual([]);
  }
  // Finishing without `cutAfter` takes four statements, so rounds 0 to 3 fail and round 4
  // succeeds. Another statement in finishLocalSession or in the queueing changes this number.
  expect(deaths).toBe(4);
  expect(await listDueSyncJobs(owner, wallTime())).toHaveLength(1);
});

it('starts a ride for an event with its link, or not at all', async () => {
  const target = { kind: 'event' as const, id: randomUuid(), title: 'Лесной круг', date: null };
  const ride = await rideWith(owner, [], { initialEvent: target });
  expect(await getEventLink(owner, ride)).toEqual({
    target,
    revision: 0,
    localRevision: 1,
    dirty: true,
    initialized: true,
  });

  const db = await getDB();
  const id = randomUuid();
  // Occupies the primary key that the link needs. The ride itself is inserted first and without
  // trouble, then the link fails, so only a rollback can make the ride disappear again.
  await db.runAsync(`INSERT INTO local_ride_data VALUES (?, ?, 'event', '{}')`, [owner, id]);
  const again = createLocalSession({ id, ownerId: owner, type: 'free', initialEvent: target });
  await expect(again).rejects.toThrow(/UNIQUE/);
  expect(await getLocalSession(id)).toBeNull();
});

it('lists the finished rides of one account, newest first, with where they began', async () => {
  // Latitude 91 lies off the map, so this point can't be the start although it has the earliest
  // timestamp.
  const off = trackPoint({ lat: 91, timestamp: 1 });
  const older = await finishedRide(owner, [off, pointAt(2), pointAt(1)], {
    motorcycleId: randomUuid(),
  });
  // The list is sorted by started_at, so the rides need different start times for a definite
  // order.
  passTime(60_000);
  // Too inaccurate to count as sure. It loses to pointAt(5) in the next ride, though it comes
  // earlier, and is taken in the ride after that, which has no better point.
  const mast = pointAt(0, 3000, { accuracy: 1400 });
  const sure = await finishedRide(owner, [mast, pointAt(5)]);
  passTime(60_000);
  const rough = await finishedRide(owner, [mast]);
  passTime(60_000);
  const newer = await finishedRide(owner);
  // This unfinished ride and the next one, which belongs to another account, must both be missing
  // from the lists.
  await rideWith(owner);
  await finishedRide(randomUuid());

  const rides = await getRecentLocalSessions(undefined, owner);
  // The newest ride has no points; the left join keeps it in the list with a null start. In the
  // oldest, pointAt(1) wins over pointAt(2) by time, though it was passed in later.
  expect(rides.map(({ id, startPoint }) => [id, startPoint])).toEqual([
    [newer, null],
    [rough, { latitude: mast.lat, longitude: mast.lng }],
    [sure, { latitude: pointAt(5).lat, longitude: pointAt(5).lng }],
    [older, { latitude: pointAt(1).lat, longitude: pointAt(1).lng }],
  ]);
  expect(idsOf(await getRecentLocalSessions(1, owner))).toEqual([newer]);
  expect(idsOf(await getGarageSessions(owner))).toEqual([older]);
});

it('gives a ride without an owner to the first who claims it', async () => {
  const ride = await finishedRide(owner);
  const db = await getDB();
  // createLocalSession requires an owner, so the ownerless state is made directly in the table.
  await db.runAsync('UPDATE local_sessions SET owner_id = NULL WHERE id = ?', [ride]);
  expect(idsOf(await getUnownedSessions())).toEqual([ride]);
  await claimLocalSession(ride, owner);
  // The second claim matches no row, because owner_id is no longer null; it resolves without an
  // error and the first owner stays.
  await claimLocalSession(ride, randomUuid());
  expect((await getLocalSession(ride))?.ownerId).toBe(owner);
  expect(await getUnownedSessions()).toEqual([]);
});

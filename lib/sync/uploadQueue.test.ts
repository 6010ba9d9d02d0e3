/*
 * Pins down which rides the upload queue offers and who may change a job while it is leased. The
 * tests create rides for a fresh owner, take jobs through claiming, prolonging, failing,
 * suspending or completing, and then look at the due list or the stored row. Time is mostly handed
 * in as a number, so limits are tested to the millisecond; completion reads the clock itself, so
 * its rides are claimed at wallTime().
 */
import { storeSessionDeletion } from '@/lib/db/deletions';
import { getDB } from '@/lib/db/rideDatabase';
import { getLocalSession, markSessionSynced } from '@/lib/db/sessions';
import { randomUuid } from '@/lib/platform/crypto';
import { passTime } from '@/test/platform/clock';
import { finishedRide, rideWith } from '@/test/rides';
import { pointAt } from '@/test/trackPoints';
import { wallTime } from '@/lib/platform/clock';

import {
  claimSyncJob,
  completeSyncJob,
  failSyncJob,
  listDueSyncJobs,
  recoverServerPending,
  seedSyncQueue,
  suspendSyncJob,
  updateSyncJob,
} from './uploadQueue';
import { persistUpload } from './uploadStore';

const T = Date.UTC(2026, 4, 2, 9);
const SECOND = 1000;

let owner: string;
beforeEach(() => {
  owner = randomUuid();
});

/**
 * `force` skips the retry delay but not the lease, so a held ride stays out of the list even then.
 */
const due = async (now: number, force = false) =>
  (await listDueSyncJobs(owner, now, force)).map(({ sessionId }) => sessionId);

/**
 * Reads the row itself, because the due list hides leased and blocked jobs; null means that the
 * job is gone.
 */
async function jobOf(ride: string) {
  const db = await getDB();
  return db.getFirstAsync<{ stage: string; last_error_code: string | null }>(
    'SELECT stage, last_error_code FROM local_session_sync_queue WHERE session_id = ?',
    [ride],
  );
}

it('queues only finished, unsynced rides that have an owner and are not deleted', async () => {
  const ready = await finishedRide(owner);
  await rideWith(owner);
  const synced = await finishedRide(owner);
  await markSessionSynced(synced);
  const deleted = await finishedRide(owner);
  await storeSessionDeletion(owner, deleted, '2026-05-02T09:00:00.000Z', false, () => {});
  const db = await getDB();
  await db.runAsync('DELETE FROM local_session_sync_queue WHERE owner_id = ?', [owner]);
  await seedSyncQueue(owner);
  expect(await due(T)).toEqual([ready]);
});

it('keeps a ride for one run at a time, until its lease runs out', async () => {
  const ride = await finishedRide(owner);
  expect(await claimSyncJob(owner, ride, 'dead', T)).toBe(true);
  expect(await claimSyncJob(owner, ride, 'next', T + 89_999)).toBe(false);
  // Prolonging at T + 89,999 moves the end of the lease to T + 179,999, so at T + 90,000 the ride
  // is still held.
  expect(await updateSyncJob(owner, ride, 'dead', 'verifying', T + 89_999)).toBe(true);
  expect(await due(T + 90_000, true)).toEqual([]);

  // At the very end of the lease its holder has already lost it and another run may claim, so the
  // two can't overlap. After that the old token changes nothing.
  const later = T + 89_999 + 90_000;
  expect(await updateSyncJob(owner, ride, 'dead', 'verifying', later)).toBe(false);
  expect(await claimSyncJob(owner, ride, 'next', later)).toBe(true);
  expect(await failSyncJob(owner, ride, 'dead', 'network', later)).toBe(false);
  expect(await suspendSyncJob(owner, ride, 'dead', 'blocked', later)).toBe(false);
  expect(await jobOf(ride)).toEqual({ stage: 'uploading', last_error_code: null });
});

// The wait is 30 s doubled attempts - 1 times, at most six: the sixth failure gives 30 × 32 = 960
// s, the seventh 30 × 64 = 1920 s, cut to 1800. Claiming counts the attempts, so the loop claims
// before each failure.
it('waits longer after each failure, half an hour at most', async () => {
  const ride = await finishedRide(owner);
  let now = T;
  for (const seconds of [30, 60, 120, 240, 480, 960, 1800, 1800]) {
    await claimSyncJob(owner, ride, 'run', now);
    await failSyncJob(owner, ride, 'run', 'network', now);
    const next = now + seconds * SECOND;
    expect([await due(next - 1), await due(next)]).toEqual([[], [ride]]);
    // A failure leaves a lease of 30 s behind, which holds back even a forced run.
    expect([await due(now + 29_999, true), await due(now + 30_000, true)]).toEqual([[], [ride]]);
    now = next;
  }
});

it('does not wait for years when the clock was set back', async () => {
  const ride = await finishedRide(owner);
  const wrong = T + 365 * 24 * 3600 * SECOND;
  await claimSyncJob(owner, ride, 'killed', wrong);
  expect(await due(T)).toEqual([ride]);
  // This claim succeeds because the first lease ends at that very moment. Its failure leaves a
  // lease and a retry time about a year after T; both lie further ahead than any real one could,
  // so they are ignored.
  await claimSyncJob(owner, ride, 'failed', wrong + 90_000);
  await failSyncJob(owner, ride, 'failed', 'network', wrong + 90_000);
  expect(await due(T)).toEqual([ride]);
  expect(await claimSyncJob(owner, ride, 'next', T)).toBe(true);
});

it.each([
  ['quota_exceeded', 'quota_exceeded'],
  ['made-up', 'unexpected'],
])('records the failure %s as %s', async (code, stored) => {
  const ride = await finishedRide(owner);
  await claimSyncJob(owner, ride, 'run', T);
  await failSyncJob(owner, ride, 'run', code, T);
  expect(await jobOf(ride)).toEqual({ stage: 'retry', last_error_code: stored });
});

it('never tries a blocked ride again', async () => {
  const ride = await finishedRide(owner, [pointAt(1)]);
  await claimSyncJob(owner, ride, 'run', T);
  await suspendSyncJob(owner, ride, 'run', 'blocked', T, 'invalid_tuple');
  await seedSyncQueue(owner);
  // Recovery counts the ride because its update matches the row even though synced is 0 already;
  // the INSERT OR IGNORE that follows leaves the blocked job as it is. Without its point the ride
  // would be passed over.
  expect(await recoverServerPending(owner, [ride])).toBe(1);
  expect(await due(T * 2, true)).toEqual([]);
  expect(await claimSyncJob(owner, ride, 'next', T * 2)).toBe(false);
  expect(await jobOf(ride)).toEqual({ stage: 'blocked', last_error_code: 'invalid_tuple' });
});

describe('completing a ride', () => {
  async function claimedRide(): Promise<string> {
    const ride = await finishedRide(owner, [pointAt(1)]);
    await claimSyncJob(owner, ride, 'run', wallTime());
    return ride;
  }
  const isSynced = async (ride: string) => (await getLocalSession(ride))?.synced;

  it('marks it as uploaded and drops its job', async () => {
    const ride = await claimedRide();
    expect(await completeSyncJob(owner, ride, 'other')).toBe(false);
    expect(await completeSyncJob(owner, ride, 'run')).toBe(true);
    expect([await isSynced(ride), await jobOf(ride)]).toEqual([true, null]);
    expect(await completeSyncJob(owner, ride, 'run')).toBe(false);
  });

  it('is refused when the lease ran out or the stored upload is another one', async () => {
    const ride = await claimedRide();
    await persistUpload(owner, ride, null);
    // The stored upload can't have this fresh id, so completion throws before it writes anything.
    const proof = { uploadId: randomUuid(), manifestSha256: 'a'.repeat(64) };
    await expect(completeSyncJob(owner, ride, 'run', undefined, proof)).rejects.toThrow(
      'snapshot_conflict',
    );
    passTime(90_000);
    expect(await completeSyncJob(owner, ride, 'run')).toBe(false);
    expect([await isSynced(ride), (await jobOf(ride))?.stage]).toEqual([false, 'uploading']);
  });

  it('leaves nothing half done when the run is cancelled in the middle', async () => {
    const ride = await claimedRide();
    let checks = 0;
    const check = () => {
      checks += 1;
      // Without a proof, the fifth check comes right after synced is set to 1 and before the job
      // is deleted, so the error must roll back a write.
      if (checks === 5) throw new Error('session_sync_cancelled');
    };
    await expect(completeSyncJob(owner, ride, 'run', check)).rejects.toThrow('cancelled');
    expect([await isSynced(ride), (await jobOf(ride))?.stage]).toEqual([false, 'uploading']);
  });
});

it('takes back rides that the server lists as incomplete, if it still can send them', async () => {
  const withPoints = await finishedRide(owner, [pointAt(1)]);
  const empty = await finishedRide(owner);
  const foreign = await finishedRide(randomUuid(), [pointAt(1)]);
  for (const ride of [withPoints, empty, foreign]) await markSessionSynced(ride);
  // The empty ride has nothing to send, the foreign one has another owner and the last id belongs
  // to no ride. The repeated id must be dropped, or its second update would match and count again.
  const ids = [withPoints, empty, withPoints, foreign, randomUuid()];
  expect(await recoverServerPending(owner, ids)).toBe(1);
  expect(await due(T)).toEqual([withPoints]);
});

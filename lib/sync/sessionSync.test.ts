/*
 * Runs whole syncs against a test backend and checks what becomes of the rides in the queue: who
 * may upload them, which are set aside, and which come back. The numbers that a sync answers count
 * the rides it has completed. Where a test needs a half-finished upload, it lets one request fail
 * first and syncs again afterwards.
 */
import { storeSessionDeletion } from '@/lib/db/deletions';
import { getEventLink } from '@/lib/db/eventLinks';
import { getDB } from '@/lib/db/rideDatabase';
import { markSessionSynced } from '@/lib/db/sessions';
import { randomUuid } from '@/lib/platform/crypto';
import { wallTime } from '@/lib/platform/clock';
import { passTime } from '@/test/platform/clock';
import { finishedRide } from '@/test/rides';
import { atRequest, prepareUploads, TRACK } from '@/test/uploads';

import { cancelSessionSync, syncPendingSessions } from './sessionSync';
import { claimSyncJob } from './uploadQueue';

/* `synchronizeUpload.test.ts` and `tableUpload.test.ts` interrupt the uploads themselves. */

const uploads = prepareUploads();

it('shares one run between its callers and does nothing for another account', async () => {
  await finishedRide(uploads.anna.id, TRACK);
  const first = uploads.sync();
  // The very same promise, not just an equal result: a second call during a run must not start
  // another.
  expect(syncPendingSessions(uploads.anna.id)).toBe(first);
  expect(await syncPendingSessions(uploads.boris.id)).toBe(0);
  cancelSessionSync(uploads.anna.id);
  expect(await first).toBe(0);
  // The cancelled run has completed nothing, and it must leave the ride free for the next one.
  expect(await uploads.sync()).toBe(1);
});

it('leaves a ride to the run that holds it until its lease runs out', async () => {
  const ride = await finishedRide(uploads.anna.id, TRACK);
  // A claim with no run behind it, as a crash would leave it.
  await claimSyncJob(uploads.anna.id, ride, 'dead run', wallTime());
  // The lease lasts 90,000 ms from the claim: at 89,999 the ride is still held, and one
  // millisecond later it can be claimed.
  passTime(89_999);
  expect(await uploads.sync()).toBe(0);
  passTime(1);
  expect(await uploads.sync()).toBe(1);
});

it('sets aside a ride whose chunk the server refuses, and goes on with the next', async () => {
  await uploads.takeFrozenRides(true);
  const damaged = await finishedRide(uploads.anna.id, TRACK);
  // The failed request leaves the ride's chunks stored on the device, where the update below can
  // change their text.
  uploads.backend.trouble.add('offline', 1, 'put_chunk');
  await uploads.sync();
  const db = await getDB();
  await db.runAsync(
    `UPDATE local_session_upload_chunks SET payload_text = replace(payload_text, '54.9', '64.9')
     WHERE session_id = ?`,
    [damaged],
  );
  const sound = await finishedRide(uploads.anna.id, TRACK);
  // Two rides wait, but one counts: the refused one neither adds to the number nor keeps the other
  // from going up.
  expect(await uploads.syncLater()).toBe(1);
  expect((await uploads.onServer(sound))?.points).toBe(TRACK.length);
  expect(await uploads.onServer(damaged)).toBeNull();
  const job = 'SELECT stage FROM local_session_sync_queue WHERE session_id = ?';
  expect(await db.getFirstAsync(job, [damaged])).toEqual({ stage: 'blocked' });
});

it('sends again what the server lists as incomplete', async () => {
  await uploads.takeFrozenRides(false);
  const ride = await finishedRide(uploads.anna.id, TRACK);
  uploads.backend.trouble.add('offline', 1, 'track_points');
  await uploads.sync();
  expect((await uploads.onServer(ride))?.state).toBe('upload_pending');
  // Now the device takes the ride for uploaded while the server holds it as incomplete, so only
  // the server's own list can bring it back into the queue.
  await markSessionSynced(ride);
  expect(await uploads.syncLater()).toBe(1);
  expect((await uploads.onServer(ride))?.status).toBe('completed');
});

it('uploads a ride whose event is gone as a personal one', async () => {
  await uploads.takeFrozenRides(false);
  // A random id that no event on the server has.
  const context = { kind: 'event' as const, id: randomUuid(), title: '', date: null };
  const ride = await finishedRide(uploads.anna.id, TRACK, { recordingContext: context });
  expect(await uploads.sync()).toBe(1);
  const { rows } = await uploads.backend.db.query(
    'select recording_context as context from public.sessions where id = $1',
    [ride],
  );
  expect(rows).toEqual([{ context: { kind: 'personal' } }]);
  expect((await getEventLink(uploads.anna.id, ride))?.initialized).toBe(true);
});

it('drops a ride that its rider deletes while it goes up', async () => {
  await uploads.takeFrozenRides(true);
  const ride = await finishedRide(uploads.anna.id, TRACK);
  // The deletion is stored at the sixth request, when the run is already under way, so a check
  // made only at the start would miss it.
  atRequest(6, () =>
    storeSessionDeletion(uploads.anna.id, ride, '2026-05-02T09:00:00.000Z', false, () => {}),
  );
  expect(await uploads.sync()).toBe(0);
  await uploads.syncLater();
  // Whatever had already gone up must be gone as well after the later sync.
  expect(await uploads.onServer(ride)).toBeNull();
});

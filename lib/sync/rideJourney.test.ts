/*
 * Takes one ride from its recording to the database of a test backend and compares both ends. The
 * steps build on each other: two hours around a pause, a restart in mid-ride, more riding, a stop
 * without a network, then rounds of syncing until the device holds the ride as synced.
 */
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice, restartApp } from '@/test/device';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';
import { openApp, rider, settle } from '@/test/recording';

const HOUR = 3600;
const slow = { every: 10 };

let backend: TestBackend;
let anna: TestRider;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  anna = await backend.createRider('Анна');
});
afterAll(() => backend.close());

/** A start of the app, signed in and with its uploads running. */
async function startApp() {
  restartApp();
  const app = await openApp(anna.id);
  const { signIn } = await import('@/test/signIn');
  await signIn(anna);
  const { startSessionSyncRuntime } = await import('./sessionSyncRuntime');
  const { syncPendingSessions } = await import('./sessionSync');
  return { ...app, syncPendingSessions, stopSync: startSessionSyncRuntime(anna.id) };
}

test('a long ride with a pause, a crash and a poor network ends on the server once and whole', async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  const way = rider();
  let app = await startApp();
  await app.session().startSession({ type: 'enduro' });
  await way.ride(HOUR, slow);
  app.session().pauseSession();
  passTime(20 * 60_000);
  await app.session().resumeSession();
  await way.ride(HOUR, slow);

  // Neither the ride nor the sync runtime is stopped first, which makes this restart the crash.
  app = await startApp();
  // These five minutes come in before the ride is recovered, and the comparison of the track below
  // expects them too.
  await way.ride(5 * 60, { ...slow, channels: 'background' });
  expect(await app.session().recoverSession()).toBe(true);
  await way.ride(HOUR, slow);

  // Set before the stop, so that the ride has to end on the device alone.
  backend.trouble.add('offline', Infinity);
  setNetwork('offline');
  const id = (await app.session().stopSession())!;
  await settle();
  backend.trouble.clear();
  backend.trouble.add('lost', 1, 'put_chunk');
  setNetwork('online');

  // At most ten rounds, a minute apart; a ride that is still not synced then fails the check of
  // `synced` below.
  for (let minutes = 0; minutes < 10 && !(await app.getLocalSession(id))?.synced; minutes += 1) {
    // Joins the run that the runtime has started, so that no time goes by in the middle of it.
    await app.syncPendingSessions(anna.id);
    passTime(60_000);
  }
  app.stopSync();

  const { data: rides } = await anna.client.from('sessions').select();
  const stored = (await app.getLocalSession(id))!;
  expect(stored.synced).toBe(true);
  // One element, so a second copy of the ride would fail. The speed must leave out the pause: 36
  // km/h over the 11,100 s of riding would drop to about 32.5 with the 1,200 s of pause counted
  // in.
  expect(rides).toMatchObject([
    {
      id,
      type: 'enduro',
      status: 'completed',
      duration_sec: Math.round(stored.durationSec!),
      distance_m: Math.round(stored.distanceM!),
      avg_speed_kmh: 36,
    },
  ]);
  const track = await backend.db.query<{ recorded_at: Date }>(
    'select recorded_at from public.track_points order by recorded_at',
  );
  // Equal lists mean that no point is lost, doubled or changed in time, whichever part of the ride
  // it comes from.
  expect(track.rows.map((point) => point.recorded_at.getTime())).toEqual(
    way.fixes.map(({ timestamp }) => timestamp),
  );

  const rewards = await backend.db.query('select xp from private.ride_rewards');
  const { data: profile } = await anna.client.from('profiles').select('xp').single();
  // Exactly one reward, and the rider's whole `xp` is its amount: a reward given twice would show
  // in either.
  expect(rewards.rows).toEqual([profile]);
}, 120_000);

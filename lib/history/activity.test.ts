/*
 * Checks how a rider's activity is put together from the phone's database, the cached last answer
 * and the server, mostly against a test backend. The backend is shared by the tests, while each
 * test signs in a new rider, so rides and cache entries of one test don't show up in the next. The
 * wall clock is set to 3 May 2026 before each test, which makes `updatedAt` predictable. Troubles
 * added to the backend are cleared afterwards.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { deletePersonalSession } from '@/lib/db/deleteSession';
import { getLocalSession, markSessionSynced } from '@/lib/db/sessions';
import { keyValue } from '@/lib/platform/keyValue';
import { assumeClockLead, serverTime } from '@/lib/time/serverTime';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { passTimeUntil, setWallTime, wallTime } from '@/test/platform/clock';
import { interceptStatements } from '@/test/platform/sqlite';
import { finishedRide } from '@/test/rides';
import { addServerRides } from '@/test/serverRides';
import { signIn } from '@/test/signIn';
import { silenceServer } from '@/test/silentServer';

import { loadActivity, mergeActivity, type Activity, type ActivityRide } from './activity';

// A deletion has the explored land counted anew, which would go on after the test.
jest.mock('@/lib/exploration/exploration');

let backend: TestBackend;
let anna: TestRider;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  for (const level of ['warn', 'error'] as const) {
    jest.spyOn(console, level).mockImplementation(() => {});
  }
  setWallTime(Date.UTC(2026, 4, 3));
  anna = await backend.createRider('Анна');
  await signIn(anna);
});
afterEach(() => {
  jest.restoreAllMocks();
  backend.trouble.clear();
});

/**
 * Reduces each report to its number of rides and its offline flag.
 */
const counts = (activities: readonly Activity[]) =>
  activities.map(({ rides, offline }) => [rides.length, offline]);

it('shows what is saved before the server answers, each ride once', async () => {
  const heard: Activity[] = [];
  const load = () => loadActivity(anna.id, (activity) => heard.push(activity));

  expect(await load()).toEqual({
    rides: [],
    offline: false,
    updatedAt: '2026-05-03T00:00:00.000Z',
  });
  // With no rides and no earlier answer there is nothing to show in advance, so the listener hears
  // of the server's answer alone. `splice(0)` also empties the list for the next load.
  expect(heard.splice(0)).toHaveLength(1);

  // 500 rides fill exactly one page, so the loader has to ask for a second, empty one before it
  // knows that it is done.
  const [shared] = await addServerRides(backend, anna.id, { count: 500 });
  await finishedRide(anna.id, [], { id: shared });
  await markSessionSynced(shared!);
  await finishedRide(anna.id);
  const { rides } = await load();
  // First come the phone's two rides, as the cached answer is still empty. Then 500 from the
  // server plus the one that exists on the phone alone make 501, with the shared ride counted
  // once.
  expect(counts(heard.splice(0))).toEqual([
    [2, true],
    [501, false],
  ]);
  // The shared ride keeps the place the server gave it but has the phone's values, because the
  // phone's entry overwrites the one with the same id.
  expect(rides[0]).toMatchObject({ id: shared, distanceM: 2500.5 });

  await deletePersonalSession((await getLocalSession(shared!))!);
  backend.trouble.add('offline', Infinity);
  // The cached answer still lists the deleted ride, so 500 cached and one local ride come to 500
  // after the deletion is filtered out. The server's time stays that of the last complete answer.
  expect(await load()).toMatchObject({ offline: true, updatedAt: '2026-05-03T00:00:00.000Z' });
  expect(counts(heard)).toEqual([[500, true]]);
});

it('gives the rides of the phone when the server is silent', async () => {
  await finishedRide(anna.id);
  const breakConnections = silenceServer();
  const before = wallTime();
  // The request has to give up by itself; the test clock is moved on until it does, and the saved
  // rides are returned in place of an error.
  const { rides, offline } = await passTimeUntil(loadActivity(anna.id));
  expect([rides.length, offline]).toEqual([1, true]);
  expect(wallTime() - before).toBeLessThan(20_000);
  await breakConnections();
});

it('takes from a damaged cache what is whole', async () => {
  const whole = {
    id: 'one',
    ownerId: anna.id,
    startedAt: '2026-05-01T07:00:00Z',
    finishedAt: '2026-05-01T08:00:00Z',
    durationSec: null,
    distanceM: 1,
  };
  // Only the first entry is whole, as a null duration is allowed. The others are no object, have a
  // numeric id, belong to someone else or lack fields; the numeric `updatedAt` reads as null.
  const rides = [whole, null, { ...whole, id: 2 }, { ...whole, ownerId: 'x' }, { id: 'y' }];
  const key = `profile-activity-v2:${anna.id}`;
  backend.trouble.add('offline', Infinity);
  await keyValue.setItem(key, JSON.stringify({ rides, updatedAt: 5 }));
  expect(await loadActivity(anna.id)).toEqual({ rides: [whole], offline: true, updatedAt: null });
  await keyValue.setItem(key, '{');
  expect(await loadActivity(anna.id)).toEqual({ rides: [], offline: true, updatedAt: null });
});

it('fails without a database, and for an account that has changed', async () => {
  const stop = interceptStatements((sql) => {
    if (sql.includes('local_sessions')) throw new Error('disk I/O error');
  });
  // The phone's rides are read first, so a failure there leaves no earlier result to fall back on
  // and the error gets through.
  await expect(loadActivity(anna.id)).rejects.toThrow('disk I/O error');
  stop();
  const boris = await backend.createRider('Борис');
  const load = loadActivity(anna.id);
  // The load has already bound itself to Anna when the identity changes, and saved rides must not
  // be handed out after that.
  setSocialAuthIdentity(boris.id);
  await expect(load).rejects.toThrow('activity_access_revoked');
});

it('leaves out what is no finished ride of the rider', () => {
  const ride: ActivityRide = {
    id: 'good',
    ownerId: 'anna',
    startedAt: '2026-05-01T07:00:00Z',
    finishedAt: '2026-05-01T08:00:00Z',
    durationSec: 60,
    distanceM: 100,
  };
  // Each entry breaks one condition: owner, missing finish, empty finish, finish before start,
  // finish after `now`, unreadable start. Own ids keep them from replacing the good ride in the
  // merge.
  const others = [
    { ownerId: 'boris' },
    { finishedAt: null },
    { finishedAt: '' },
    { finishedAt: '2026-05-01T06:00:00Z' },
    { finishedAt: '2026-05-04T08:00:00Z' },
    { startedAt: 'yesterday' },
  ].map((changes, index) => ({ ...ride, id: String(index), ...changes }));
  const now = Date.UTC(2026, 4, 3);
  expect(mergeActivity('anna', [ride, ...others], [], now)).toEqual([ride]);
});

it('counts a ride at once when the clock of its phone runs hours ahead', async () => {
  assumeClockLead(3 * 3_600_000);
  await finishedRide(anna.id);
  const { rides } = await loadActivity(anna.id);
  // The ride ends three hours ahead of the server's time and is moved back by just that lead, so
  // it ends now.
  expect(rides.map(({ finishedAt }) => Date.parse(finishedAt!))).toEqual([serverTime()]);
});

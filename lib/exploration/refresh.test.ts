/*
 * Runs whole refreshes against a test backend and the phone's own database, and reads the outcome
 * from the exploration store. Each test has a new rider and starts with empty memory, so no
 * history carries over from the test before. Rides are laid out so that their land doesn't
 * overlap, which lets the tests tell from the area how many of them count. What the server has
 * worked out arrives with a delay, so tests that need its word refresh until it is confirmed.
 */
import { deletePersonalSession } from '@/lib/db/deleteSession';
import { getLocalSession } from '@/lib/db/sessions';
import { openDatabase } from '@/lib/platform/sqlite';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { syncPendingSessions } from '@/lib/sync/sessionSync';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { eventually } from '@/test/eventually';
import { passRealTimeUntil, passTime, wallTime } from '@/test/platform/clock';
import { finishedRide } from '@/test/rides';
import { addServerRides } from '@/test/serverRides';
import { signIn } from '@/test/signIn';
import { pointAt } from '@/test/trackPoints';

import { clearExplorationMemory } from './cache';
import { INITIAL_EXPLORATION, useExplorationStore } from './explorationStore';
import { ensureExploration, forgetRefreshes, refreshExploration } from './refresh';

let backend: TestBackend;
let rider: TestRider;

beforeAll(async () => {
  backend = await startTestBackend({ port: 0 });
});
afterAll(() => passRealTimeUntil(backend.close()));

beforeEach(async () => {
  // Cache, refresh times and store outlive a test within the module, so all three are reset before
  // the new rider signs in.
  clearExplorationMemory();
  forgetRefreshes();
  useExplorationStore.setState(INITIAL_EXPLORATION);
  rider = await backend.createRider();
  await signIn(rider);
});
afterEach(() => {
  backend.trouble.clear();
  // A recording left on would keep the refreshes of the next test from starting.
  useSessionStore.setState({ isRecording: false });
});

const shown = () => useExplorationStore.getState();
const refresh = () => passRealTimeUntil(refreshExploration());
const HOUR_MS = 3_600_000;
/**
 * Compared in km² to one digit, which allows a difference of less than 0.05.
 */
const KM2_OF_A_RIDE = 1.232;

/** Ten minutes, six kilometres to the north, begun so many hours ago. Each has a way of its own. */
function ride(hoursAgo: number): Promise<string> {
  const start = wallTime() - hoursAgo * HOUR_MS;
  // 601 points at one per second and ten metres make 600 s and 6000 m, or 36 km/h, well below the
  // parser's limit. Starts lie 6500 m apart for each hour, so rides of different hours leave a gap
  // of 500 m.
  const points = Array.from({ length: 601 }, (_, second) =>
    pointAt(0, hoursAgo * 6500 + second * 10, { timestamp: start + second * 1000 }),
  );
  return finishedRide(rider.id, points, { startedAt: new Date(start).toISOString() });
}

/** The server works through its rides one after another, and may have confirmed the first ones. */
function refreshUntilConfirmed(rides = 0): Promise<void> {
  // Repeats the whole refresh until the expectations hold. Without `rides`, a confirmation that
  // covers just the first of several rides would be enough.
  return eventually(async () => {
    await refresh();
    expect(shown()).toMatchObject({ confirmed: true, status: 'Синхронизировано', error: '' });
    expect(shown().processed).toBeGreaterThanOrEqual(rides);
  });
}

test('a ride opens its land at once, and the server comes to the same', async () => {
  await ride(1);
  await refresh();
  // The ride has not been sent yet, so the phone has counted it alone and nothing is confirmed.
  expect(shown()).toMatchObject({ busy: false, processed: 1, confirmed: false });
  const { areaM2 } = shown().snapshot!;
  expect(areaM2 / 1e6).toBeCloseTo(KM2_OF_A_RIDE, 1);

  await syncPendingSessions(rider.id, { force: true });
  await refreshUntilConfirmed();
  // Compared exactly, not roughly: phone and server must reach the same number for the same ride.
  expect(shown().snapshot!.areaM2).toBe(areaM2);
});

test('a new phone gets from the server what its rider has explored before', async () => {
  await addServerRides(backend, rider.id, { count: 3, points: 600, daysAgo: 1 });
  await refreshUntilConfirmed(3);
  expect(shown().processed).toBe(3);
  // Activities are ordered by their start. The first opens the land and the later two add nothing
  // to it.
  const [first, ...repeated] = shown().snapshot!.activities;
  expect(first!.newAreaM2).toBeGreaterThan(1e6);
  expect(repeated.map(({ newAreaM2 }) => newAreaM2)).toEqual([0, 0]);
  expect(shown().snapshot!.places.some(({ visited }) => visited)).toBe(true);
});

test('a deleted ride leaves the explored land, here and on the server', async () => {
  // Both rides are saved one after the other, but only the id of the first is kept.
  const [gone] = [await ride(1), await ride(2)];
  await syncPendingSessions(rider.id, { force: true });
  await refreshUntilConfirmed(2);
  expect(shown().snapshot!.areaM2 / 1e6).toBeCloseTo(2 * KM2_OF_A_RIDE, 1);

  await passRealTimeUntil(deletePersonalSession((await getLocalSession(gone!))!));
  await refresh();
  // The land shrinks already with the first refresh after the deletion; the server's agreement is
  // awaited separately below.
  expect(shown().snapshot!.areaM2 / 1e6).toBeCloseTo(KM2_OF_A_RIDE, 1);
  await refreshUntilConfirmed();
  expect(shown().snapshot!.activities).toHaveLength(1);
});

test('without a server the phone shows what it knows, and a next start goes on from there', async () => {
  await ride(1);
  backend.trouble.add('offline', 100, 'exploration');
  await refresh();
  expect(shown()).toMatchObject({
    status: 'Локальный прогресс',
    error: 'Синхронизация исследования недоступна. Показаны сохранённые и локальные данные.',
    processed: 1,
  });
  const { snapshot } = shown();
  // With memory and store emptied and the server still out of reach, the same snapshot can come
  // only from what the phone has stored.
  clearExplorationMemory();
  useExplorationStore.setState(INITIAL_EXPLORATION);
  await refresh();
  expect(shown().snapshot).toEqual(snapshot);
});

test('a damaged row of the cache is derived anew', async () => {
  await ride(1);
  await refresh();
  const { areaM2 } = shown().snapshot!;
  const cache = await openDatabase('exploration.db');
  // This row is still valid JSON, but its activity lacks all fields; the one below isn't JSON at
  // all. Both kinds of damage have to lead to the same recovery.
  await cache.execAsync(`UPDATE exploration_contributions SET data = '{"activity": {}}'`);
  await cache.execAsync(`UPDATE exploration_meta SET data = 'torn'`);
  // Makes the next refresh read the damaged rows instead of what is held in memory.
  clearExplorationMemory();
  await refresh();
  expect(shown()).toMatchObject({ busy: false, processed: 1 });
  expect(shown().snapshot!.areaM2).toBe(areaM2);
});

test('a ride that ends in the future waits, and the others go on', async () => {
  await ride(1);
  // Begins in two hours and ends ten minutes later, so it has passed once the clock moves on by
  // three.
  await ride(-2);
  await refresh();
  expect(shown().processed).toBe(1);
  passTime(3 * HOUR_MS);
  await refresh();
  expect(shown().processed).toBe(2);
});

test('nothing is computed while a ride records', async () => {
  await ride(1);
  await refresh();
  // The first half covers a recording that is on before a refresh is asked for, the second half
  // one that begins during a refresh. They end with different statuses.
  useSessionStore.setState({ isRecording: true });
  await refresh();
  expect(shown().status).toBe('Пересчёт истории продолжится после заезда');

  useSessionStore.setState({ isRecording: false });
  await ride(2);
  const running = refreshExploration();
  // A second call gets the very same promise and starts nothing.
  expect(refreshExploration()).toBe(running);
  useSessionStore.setState({ isRecording: true });
  await passRealTimeUntil(running);
  expect(shown()).toMatchObject({ status: 'Продолжим после заезда', error: '', busy: false });
});

test('looks again after five minutes, or for another account', async () => {
  await refreshUntilConfirmed();
  // Now that there is nothing to do, a refresh takes next to no time.
  await refresh();
  passTime(200_000);
  // Shows whether the server was asked at all. 200 seconds after the last refresh it must not be;
  // another 100 complete the five minutes.
  const asked = jest.spyOn(backend.trouble, 'meet');
  await passRealTimeUntil(ensureExploration());
  expect(asked).not.toHaveBeenCalled();
  passTime(100_000);
  await passRealTimeUntil(ensureExploration());
  expect(asked).toHaveBeenCalled();

  // Forgets the earlier calls, so that the next expectation can be met only by the new account,
  // for which no time has to pass.
  asked.mockClear();
  await signIn(await backend.createRider());
  await passRealTimeUntil(ensureExploration());
  expect(asked).toHaveBeenCalled();
  asked.mockRestore();
});

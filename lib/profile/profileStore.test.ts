import { readCachedAchievements } from '@/lib/achievements/achievementCache';
import { storeSessionDeletion } from '@/lib/db/deletions';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { finishedRide } from '@/test/rides';
import { addServerRides } from '@/test/serverRides';
import { signIn } from '@/test/signIn';

import { EMPTY_PROFILE, useProfileStore } from './profileStore';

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
  anna = await backend.createRider('Анна');
  await signIn(anna);
  useProfileStore.setState(EMPTY_PROFILE);
});
afterEach(() => {
  jest.restoreAllMocks();
  backend.trouble.clear();
});

const store = () => useProfileStore.getState();
const flags = () => {
  const { achievementsLoading, achievementsError, achievementsOffline } = store();
  return { achievementsLoading, achievementsError, achievementsOffline };
};
const GOOD = { achievementsLoading: false, achievementsError: false, achievementsOffline: false };

it('awards what is due and shows it, also later without a network', async () => {
  await addServerRides(backend, anna.id);
  await Promise.all([store().fetchBadges(anna.id), store().fetchBadges(anna.id)]);
  expect(flags()).toEqual(GOOD);
  const earned = store().badges.filter((badge) => badge.earned);
  expect(earned.map(({ id }) => id)).toEqual(['rides-1']);

  useProfileStore.setState(EMPTY_PROFILE);
  backend.trouble.add('offline', Infinity);
  await store().fetchBadges(anna.id);
  expect(flags()).toEqual({ ...GOOD, achievementsError: true, achievementsOffline: true });
  expect(store().badges.filter((badge) => badge.earned)).toEqual(earned);
});

it('keeps a good answer when the next one makes no sense', async () => {
  await store().fetchBadges(anna.id);
  const { achievementSnapshot } = store();
  await backend.db.exec(`update private.badge_series set name = ' ' where id = 'week'`);
  await store().fetchBadges(anna.id);
  await backend.db.exec(`update private.badge_series set name = 'Неделя' where id = 'week'`);
  expect(store().achievementSnapshot).toBe(achievementSnapshot);
  expect(flags()).toEqual({ ...GOOD, achievementsError: true, achievementsOffline: true });
  expect(await readCachedAchievements(anna.id)).toEqual(achievementSnapshot);
  await store().fetchBadges(anna.id);
  expect(flags()).toEqual(GOOD);
});

it('asks for nothing more when badges could not be awarded', async () => {
  backend.trouble.add('unavailable', Infinity, 'refresh_profile_badges');
  await store().fetchBadges(anna.id);
  expect(store()).toMatchObject({ achievementSnapshot: null, achievementsError: true });
});

it('reads the newest rides, more on demand, and their totals', async () => {
  await addServerRides(backend, anna.id, { count: 21 });
  await store().fetchRecentSessions();
  expect(store()).toMatchObject({
    historyLoaded: true,
    historyLoading: false,
    hasMoreHistory: true,
  });
  expect(store().recentSessions).toHaveLength(20);
  await store().loadMoreSessions();
  expect(store().recentSessions).toHaveLength(21);
  await store().fetchStats(anna.id);
  expect(store().stats).toEqual({ totalSessions: 21, totalDistanceKm: 420, totalHours: 21 });
});

it('drops a deleted ride before the server has answered', async () => {
  const [deleted, kept] = await addServerRides(backend, anna.id, { count: 2 });
  await store().fetchRecentSessions();
  await storeSessionDeletion(anna.id, deleted!, new Date().toISOString(), false, () => {});
  backend.trouble.setDelay(1000);
  const load = store().fetchRecentSessions();
  await eventually(() => expect(store().recentSessions.map(({ id }) => id)).toEqual([kept]));
  expect(store().historyLoading).toBe(true);
  backend.trouble.clear();
  await load;
});

it('gives no ride of one rider to the next', async () => {
  await finishedRide(anna.id);
  const boris = await backend.createRider('Борис');
  const load = store().fetchRecentSessions();
  await signIn(boris);
  useProfileStore.setState(EMPTY_PROFILE);
  await load;
  expect(store()).toMatchObject({ recentSessions: [], historyOwner: anna.id });

  useProfileStore.setState({ historyLimit: 60 });
  await store().fetchRecentSessions();
  expect(store()).toMatchObject({ historyOwner: boris.id, historyLoaded: true, historyLimit: 20 });
  expect(store().recentSessions).toEqual([]);

  await signIn(null);
  await store().fetchRecentSessions();
  expect(store()).toMatchObject({ historyOwner: null, historyLoaded: false });
});

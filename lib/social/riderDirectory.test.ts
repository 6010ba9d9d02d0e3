/*
 * Runs the rider directory against a test backend whose riders are created once, while each test
 * gets a directory of its own that is started before it and stopped after it. The tests steer the
 * directory through its methods, the simulated network, the test clock and requests that are made
 * to fail, then read the outcome from its store. The last test reads earned badges straight from
 * the backend call and leaves the directory aside.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { useAuthStore } from '@/lib/signIn/authStore';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';

import { getRiderBadges } from './riderBadges';
import { createRiderDirectory } from './riderDirectory';

let backend: TestBackend;
let masha: TestRider;
let directory: ReturnType<typeof createRiderDirectory>;
let stop: () => void;

/** Seventy riders of one region; two of them live in its town Клин, the last of the list. */
beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  masha = await backend.createRider('Маша');
  // The phones run from 79110000001 to 79110000070, so the last two digits name the riders 01 to
  // 70. Only 69 and 70 get the town Клин. The others live in Клинцы, which begins with the same
  // letters, so a search by the beginning of the town's name would find them too.
  await backend.db.exec(`
    insert into auth.users (id, phone, phone_confirmed_at)
      select gen_random_uuid(), (79110000000 + n)::text, now() from generate_series(1, 70) n;
    update public.profiles p set onboarding_completed = true,
        name = 'Райдер ' || right(u.phone, 2),
        city = case when right(u.phone, 2) >= '69' then 'Клин' else 'Клинцы' end
      from auth.users u where u.id = p.id and u.phone like '7911%';
    insert into public.social_preferences (profile_id, city, region, profile_region, experience, disciplines)
      select id, coalesce(city, ''), 'Московская область', 'Московская область', 'beginner', '{enduro}'
      from public.profiles;
  `);
  await useAuthStore.getState().initialize();
  await useAuthStore.getState().acceptPhoneSession(await backend.signIn(masha.id), null);
  setSocialAuthIdentity(masha.id);
});
afterAll(() => backend.close());

beforeEach(() => {
  // Starting sets off the search for the own region, which is why most tests wait for `settled`
  // first.
  directory = createRiderDirectory(masha.id);
  stop = directory.start();
});
afterEach(() => {
  stop();
  backend.trouble.clear();
});

const shown = () => directory.store.getState();
/**
 * Idle means only that no request runs: a failed one ends here as well, with `error` set.
 */
const settled = () => eventually(() => expect(shown()).toMatchObject({ loading: 'idle' }));

test('begins with the own region and goes on page by page, also after a failure', async () => {
  await settled();
  expect(shown().filters.region).toBe('Московская область');
  expect(shown().rows).toHaveLength(30);

  backend.trouble.add('offline', 1, 'rider_directory_v2');
  directory.loadMore();
  await settled();
  expect(shown()).toMatchObject({ error: { offset: 30 }, more: true });
  expect(shown().rows).toHaveLength(30);

  // The retry takes its offset from the error, 30, and adds the second page. The third brings 10
  // riders and ends the list: 30 + 30 + 10 = 70 different ids.
  directory.retry();
  await settled();
  directory.loadMore();
  await settled();
  expect(shown()).toMatchObject({ error: null, more: false });
  expect(new Set(shown().rows.map(({ id }) => id)).size).toBe(70);
});

test.each(['', 'somebody else'])('there is nobody for "%s", who is not signed in', async (id) => {
  const empty = { rows: [], loading: 'idle', error: null, more: false, ready: false };
  const other = createRiderDirectory(id);
  expect(other.store.getState()).toMatchObject(empty);
  // Starts and stops at once. The state must not even pass to loading, since the account isn't the
  // current one.
  other.start()();
  expect(other.store.getState()).toMatchObject(empty);
});

test('reads what is missing once the network is back: the first riders, or further ones', async () => {
  const lose = async (offset: number) => {
    setNetwork('offline');
    await eventually(() => expect(shown().error?.offset).toBe(offset));
    setNetwork('online');
  };
  await settled();
  // The first request after that may fail as well.
  backend.trouble.add('offline', 2, 'rider_directory_v2');
  directory.refresh();
  await lose(0);
  // The return has already begun a new attempt, which clears the error before its own answer
  // comes.
  expect(shown().error).toBeNull();
  await eventually(() => expect(shown().error?.offset).toBe(0));
  passTime(2000);
  await eventually(() => expect(shown()).toMatchObject({ error: null, loading: 'idle' }));
  passTime(10_000);
  backend.trouble.add('offline', 1, 'rider_directory_v2');
  directory.loadMore();
  await lose(30);
  await eventually(() => expect(shown().rows).toHaveLength(60));
});

test('a town lists its own riders only, however far down they stand', async () => {
  await settled();
  // The town is given in lower case and still finds Клин, without the riders of Клинцы.
  directory.setFilters({
    ...shown().filters,
    region: 'клин',
    cityRegion: 'Московская область',
  });
  await settled();
  expect(shown().rows.map(({ name }) => name)).toEqual(['Райдер 69', 'Райдер 70']);
});

test('a name that is typed over an earlier one wins', async () => {
  await settled();
  directory.setFilters({ ...shown().filters, search: 'Райдер 11' });
  // One millisecond short of the typing pause of 300, so the first name is never asked for. The
  // second begins a new pause, with the list already emptied.
  passTime(299);
  directory.setFilters({ ...shown().filters, search: 'Райдер 12' });
  expect(shown()).toMatchObject({ rows: [], loading: 'initial' });
  passTime(300);
  await settled();
  expect(shown().rows.map(({ name }) => name)).toEqual(['Райдер 12']);
});

test('others see earned badges, and only those', async () => {
  const { rows } = await backend.db.query<{ id: string }>(`
    insert into private.earned_badges (profile_id, badge_id, earned_at)
      select p.id, b.id, '2026-05-01' from public.profiles p, private.badges b
      where p.name = 'Райдер 01' order by b.id limit 1 returning profile_id as id`);
  await expect(getRiderBadges(rows[0]!.id)).resolves.toMatchObject([
    { earned: true, earnedAt: expect.stringContaining('2026-05-01'), iconUrl: null },
  ]);
  // Nothing earned is an empty list, not a failure.
  await expect(getRiderBadges(masha.id)).resolves.toEqual([]);
});

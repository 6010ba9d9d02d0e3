import { supabase } from '@/lib/backend/client';
import { useAuthStore } from '@/lib/signIn/authStore';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { finishedRide } from '@/test/rides';
import { addServerRides } from '@/test/serverRides';
import { signIn } from '@/test/signIn';

import { createProfileRefresh, type ProfileActivity } from './profileRefresh';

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
  await useAuthStore.getState().fetchProfile();
});
afterEach(() => {
  jest.restoreAllMocks();
  backend.trouble.clear();
});

function open() {
  const shown: ProfileActivity[] = [];
  return { shown, page: createProfileRefresh(anna.id, (activity) => shown.push(activity)) };
}

const settled = (shown: ProfileActivity[]) =>
  shown.map(({ activity, loading, error }) => [activity?.rides.length, loading, error !== '']);

it('joins a load that runs, and begins anew when what it brings is out of date', async () => {
  const [ride] = await addServerRides(backend, anna.id, { count: 2 });
  const { page, shown } = open();
  const answer = globalThis.fetch;
  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const response = await answer(input, init);
    // What the first load asks for arrives after the ride has gone, however long that takes.
    if (!String(input).includes('delete_own_session')) await released;
    return response;
  });
  const first = page.refresh();
  expect(shown).toHaveLength(1);
  const joined = page.refresh();
  await supabase.rpc('delete_own_session', { p_session_id: ride });
  const anew = page.restart();
  release();
  await Promise.all([anew, first, joined]);
  expect(settled(shown)).toEqual([
    [undefined, true, false],
    [undefined, true, false],
    [1, false, false],
  ]);
});

it('warns of a silent server from when it has not answered until it does', async () => {
  await finishedRide(anna.id);
  const { page, shown } = open();
  const offline = () => shown.splice(0).flatMap(({ activity }) => activity?.offline ?? []);
  await page.refresh();
  expect(offline()).toEqual([false, false]);
  backend.trouble.add('offline', Infinity);
  await page.refresh();
  expect(offline()).toEqual([false, false, true]);
  expect(page.hasFailed()).toBe(true);
  const load = page.refresh();
  expect(page.hasFailed()).toBe(false);
  await load;
  expect(offline()).toEqual([true, true, true]);
  backend.trouble.clear();
  await page.refresh();
  expect(offline()).toEqual([true, true, false]);
});

it('brings the experience that rides have earned since', async () => {
  const [ride] = await addServerRides(backend, anna.id);
  await supabase.rpc('award_session_xp', { target_session_id: ride });
  expect(useAuthStore.getState().profile?.xp).toBe(0);
  await open().page.refresh();
  await new Promise<void>((resolve) => {
    if (useAuthStore.getState().profile?.xp) resolve();
    else useAuthStore.subscribe(({ profile }) => profile?.xp && resolve());
  });
  expect(useAuthStore.getState().profile?.xp).toBeGreaterThan(30);
});

it('shows nothing after its end, nor to another account', async () => {
  const { page, shown } = open();
  const load = page.refresh();
  page.stop();
  await load;
  expect(shown).toHaveLength(1);
  await signIn(await backend.createRider('Борис'));
  await page.refresh();
  expect(shown).toHaveLength(1);
});

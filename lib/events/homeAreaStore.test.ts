/*
 * Runs the home area store against a test backend and a test device, and checks the store's state,
 * the discovery view and the server's row. Each start of the app imports the modules anew and
 * signs a rider in, while the device's storage lasts for the test, so a second start shows what
 * was really remembered. Another phone is played by writing to the server directly. A save ends
 * once the device has the area, so tests wait for the sync before they look further.
 */
import { keyValue } from '@/lib/platform/keyValue';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice, restartApp } from '@/test/device';
import { eventually } from '@/test/eventually';
import { setNetwork } from '@/test/platform/network';

import type { EventHomeArea } from './homeArea';
import { homeAreaStorageKey } from './homeAreaRecord';

const IRBIT: EventHomeArea = {
  city: 'Ирбит',
  region: 'Свердловская область',
  latitude: 57.67,
  longitude: 63.05,
  radiusKm: 80,
};
const TAGANROG: EventHomeArea = {
  city: 'Таганрог',
  region: 'Ростовская область',
  latitude: 47.2,
  longitude: 38.9,
  radiusKm: 50,
};

let backend: TestBackend;
let anna: TestRider;

beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
// One backend serves all tests, so each gets a rider of its own and finds no preferences left by
// an earlier one.
beforeEach(async () => {
  resetDevice();
  anna = await backend.createRider('Анна');
});
afterEach(() => {
  jest.restoreAllMocks();
  backend.trouble.clear();
});

/** The app as it starts on the phone for this rider; an earlier one has ended. */
async function startApp(rider = anna) {
  // The restart comes before the imports, which are dynamic for this reason: the store and the
  // account's stay live in module variables, and static imports would keep those of the previous
  // start. As the rider is signed in by then, importing homeAreaStore hydrates at once through its
  // own followAccount call.
  restartApp();
  const { signIn } = await import('@/test/signIn');
  await signIn(rider);
  const store = await import('./homeAreaStore');
  const { useEventHomeArea } = await import('./homeAreaState');
  const { useDiscoveryFilters } = await import('./discoveryView');
  const state = () => useEventHomeArea.getState();
  // Can be awaited right after saveHomeArea, which sets syncing before its promise resolves. With
  // a damaged record no sync starts, so this holds as soon as the read has ended.
  const settled = () =>
    eventually(() => expect(state()).toMatchObject({ hydrated: true, syncing: false }));
  await settled();
  return { ...store, signIn, state, settled, view: () => useDiscoveryFilters.getState() };
}

async function onServer(rider = anna): Promise<unknown> {
  const columns = 'city, ride_radius_km, discovery_push';
  const { data } = await rider.client.from('social_preferences').select(columns).maybeSingle();
  return data;
}

/** What the rider's other phone does. */
async function chooseElsewhere({ city, region, latitude, longitude, radiusKm }: EventHomeArea) {
  const { error } = await anna.client.from('social_preferences').upsert({
    profile_id: anna.id,
    city,
    region,
    ride_latitude: latitude,
    ride_longitude: longitude,
    ride_radius_km: radiusKm,
    discovery_push: false,
  });
  if (error) throw error;
}

/** Holds the next write of preferences back until it is released. */
function holdWrite(): { isHeld: () => boolean; release: () => void } {
  const answer = globalThis.fetch;
  let release = () => {};
  let held = false;
  const wait = new Promise<void>((resolve) => {
    release = resolve;
  });
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    // Only the first write waits, and it does so before it is sent: the server doesn't have that
    // area until release is called. Reads and later writes pass.
    const isWrite = init?.method !== 'GET' && String(input).includes('social_preferences');
    if (isWrite && !held) {
      held = true;
      await wait;
    }
    return answer(input, init);
  });
  return { isHeld: () => held, release };
}

it('keeps an area that was chosen without a network, over a restart, until the server has it', async () => {
  const first = await startApp();
  backend.trouble.add('offline', Infinity);
  await first.saveHomeArea(anna.id, IRBIT);
  await first.settled();
  expect(first.state()).toMatchObject({ homeArea: IRBIT, pendingSync: true });
  expect(first.state().syncError).toBe(
    'Не удалось синхронизировать место. Оно сохранено на устройстве.',
  );

  backend.trouble.clear();
  const second = await startApp();
  expect(second.view()).toMatchObject({
    viewScope: 'home',
    filters: {
      location: 'nearby',
      radiusKm: 80,
      origin: { latitude: 57.67, label: 'Ирбит, Свердловская область' },
    },
  });
  await eventually(() =>
    expect(second.state()).toMatchObject({ pendingSync: false, syncError: null }),
  );
  expect(await onServer()).toEqual({ city: 'Ирбит', ride_radius_km: 80, discovery_push: true });
});

it('takes over what another phone has chosen, and changes none of its other settings', async () => {
  const app = await startApp();
  await app.saveHomeArea(anna.id, IRBIT);
  await app.settled();
  await chooseElsewhere(TAGANROG);
  // Nothing is pending, so this round pulls. The view was at home in Ирбит and moves with the
  // area. The promise covers the whole round, so the state can be checked right after it.
  await app.retryHomeAreaSync();
  expect(app.state()).toMatchObject({ homeArea: TAGANROG, pendingSync: false });
  expect(app.view().filters).toMatchObject({ location: 'nearby', origin: { latitude: 47.2 } });

  // A view of somewhere else stays when the home moves.
  app.view().showNationalEvents();
  await app.saveHomeArea(anna.id, { ...TAGANROG, radiusKm: 30 });
  await app.settled();
  app.view().showNationalEvents();
  await chooseElsewhere(IRBIT);
  await app.retryHomeAreaSync();
  expect(app.state().homeArea).toEqual(IRBIT);
  expect(app.view()).toMatchObject({ viewScope: 'national', filters: { location: 'anywhere' } });
  expect(await onServer()).toMatchObject({ discovery_push: false });
});

it('ends with the latest choice when one is made while an earlier one is on its way', async () => {
  const app = await startApp();
  const write = holdWrite();
  await app.saveHomeArea(anna.id, IRBIT);
  await eventually(() => expect(write.isHeld()).toBe(true));
  // Goes through although the first write hangs, because only device writes queue up in
  // whenInTurn. It raises the count in owner.areas, so the answer for Ирбит no longer clears
  // pendingSync, and the running exchange loops once more, with Таганрог.
  await app.saveHomeArea(anna.id, TAGANROG);
  write.release();
  await app.settled();
  expect(app.state()).toMatchObject({ homeArea: TAGANROG, pendingSync: false });
  expect(await onServer()).toMatchObject({ city: 'Таганрог' });
});

it('leaves the next account alone when one signs out in the middle', async () => {
  const boris = await backend.createRider('Борис');
  const app = await startApp();
  const write = holdWrite();
  await app.saveHomeArea(anna.id, IRBIT);
  await eventually(() => expect(write.isHeld()).toBe(true));
  // Ends the first rider's stay while her write hangs. Once that is released, her round finds
  // isCurrent false and leaves the state, which is the next rider's by now, untouched.
  await app.signIn(boris);
  write.release();
  await app.settled();
  expect(app.state()).toMatchObject({ ownerId: boris.id, homeArea: null, pendingSync: false });
  expect(app.view()).toMatchObject({ viewScope: 'home', filters: { location: 'anywhere' } });
  await expect(app.saveHomeArea(anna.id, TAGANROG)).rejects.toThrow('Аккаунт изменился');
  expect(await onServer(boris)).toBeNull();
});

it('mends a damaged record with the next choice, also while a weekend is shown', async () => {
  await keyValue.setItem(homeAreaStorageKey(anna.id), '{"version":1}');
  const app = await startApp();
  expect(app.state()).toMatchObject({
    storageReady: false,
    storageError: 'Сохранённые условия повреждены. Выберите место заново.',
  });
  app.view().setFilters({ kind: 'race', period: 'weekend', weekendOnly: true });
  // Tries the record once more, then writes area and view over the damaged one. That makes
  // storageReady true, without which synchronize returns at once and nothing would reach the
  // server.
  await app.saveHomeArea(anna.id, IRBIT);
  await app.settled();
  expect(app.state()).toMatchObject({ storageError: null, pendingSync: false });
  expect(app.view().filters).toMatchObject({ weekendOnly: true, location: 'nearby' });

  const next = await startApp();
  expect(next.view()).toMatchObject({ viewScope: 'home', filters: { kind: 'all', radiusKm: 80 } });
  expect(next.view().filters.weekendOnly).toBeUndefined();
});

it('remembers the view, but neither a weekend from a notification nor where the rider was', async () => {
  const app = await startApp();
  await app.saveHomeArea(anna.id, IRBIT);
  await app.settled();
  app.view().setFilters({ discipline: 'enduro' });
  const origin = { latitude: 60, longitude: 60, label: 'Моя позиция' };
  app.view().setFilters({ location: 'nearby', origin, sort: 'distance', sortOrigin: origin });
  expect(app.view().viewScope).toBe('temporary');
  app.view().setFilters({ period: 'weekend', weekendOnly: true });
  app.returnToHomeArea();
  expect(app.view()).toMatchObject({
    viewScope: 'home',
    filters: { weekendOnly: true, sort: 'date' },
  });
  // As the notification settings do it.
  const { saveNotificationPreferences } =
    await import('@/lib/notifications/notificationPreferences');
  // The server has to know them as well: the next start reads the disciplines from there and would
  // write over a choice kept on the device alone.
  await saveNotificationPreferences(anna.id, { disciplines: ['mx'] });
  await app.adoptNotificationDisciplines(anna.id, ['mx']);

  const next = await startApp();
  expect(next.state().weekendDiscipline).toBe('mx');
  expect(next.view()).toMatchObject({
    viewScope: 'home',
    filters: {
      discipline: 'enduro',
      period: 'upcoming',
      location: 'nearby',
      origin: { latitude: 57.67 },
    },
  });
});

it('keeps the home area when a view of everywhere holds a radius that makes no sense', async () => {
  const app = await startApp();
  await app.saveHomeArea(anna.id, IRBIT);
  for (const radiusKm of [NaN, 0, 30_000]) {
    const { filters, replaceFilters } = app.view();
    replaceFilters({ ...filters, location: 'anywhere', radiusKm });
    await app.settled();
  }
  // As an earlier version stored it.
  const stored = await keyValue.getItem(homeAreaStorageKey(anna.id));
  // The first round leaves the text as it is; the others put in 0 and null, which is what JSON
  // makes of NaN. Each starts from the same stored text. The pattern looks for 50, so it finds the
  // view's radius and not the 80 of the home area.
  for (const radiusKm of ['50', '0', 'null']) {
    const text = stored!.replace(/("radiusKm":)50\b/, `$1${radiusKm}`);
    await keyValue.setItem(homeAreaStorageKey(anna.id), text);
    const next = await startApp();
    expect(next.state()).toMatchObject({ homeArea: IRBIT, storageError: null });
    expect(next.view()).toMatchObject({ viewScope: 'national', filters: { radiusKm: 50 } });
  }
});

it('drops its warning once the network is back, without a return to the app', async () => {
  const app = await startApp();
  app.watchHomeArea(anna.id);
  backend.trouble.add('offline', Infinity);
  setNetwork('offline');
  await app.saveHomeArea(anna.id, IRBIT);
  await eventually(() => expect(app.state().syncError).not.toBeNull());
  // Comes before the network's return, which sets off a retry at once. If the backend still failed
  // at that moment, the warning would stay.
  backend.trouble.clear();
  setNetwork('online');
  await eventually(() =>
    expect(app.state()).toMatchObject({ syncError: null, pendingSync: false }),
  );
});

test('a new phone knows nothing of the rider before it knows the area and the disciplines', async () => {
  await chooseElsewhere(IRBIT);
  const { data, error } = await anna.client.rpc('notification_preferences', {
    p_expected_owner: anna.id,
    p_patch: { disciplines: ['enduro'] },
  });
  expect([data, error]).toMatchObject([{ disciplines: ['enduro'] }, null]);
  // startApp won't do here: the subscription has to stand before the sign-in to see each state on
  // the way. homeAreaStore is loaded before the sign-in too, so the account reaches it through its
  // identity subscription.
  restartApp();
  const { useEventHomeArea } = await import('./homeAreaState');
  const ready: unknown[] = [];
  useEventHomeArea.subscribe(({ ownerId, hydrated, syncing, homeArea, weekendDiscipline }) => {
    // Ready means an area, or the end of the sync without one. A single moment with neither area
    // nor syncing, or with the area ahead of the disciplines, would come first in the list and
    // fail the test. Against the latter, pull waits for the disciplines before it adopts the area.
    const isReady = ownerId === anna.id && hydrated && (homeArea || !syncing);
    if (isReady) ready.push([homeArea?.city, weekendDiscipline]);
  });
  const { signIn } = await import('@/test/signIn');
  await import('./homeAreaStore');
  await signIn(anna);
  await eventually(() => expect(ready).not.toEqual([]));
  expect(ready[0]).toEqual(['Ирбит', 'enduro']);
});

test('weekends follow what another phone of the rider wants to be told', async () => {
  const app = await startApp();
  await app.saveHomeArea(anna.id, IRBIT);
  // Sees the save's round through first. Otherwise the retry below could join it after it had
  // already read the old disciplines.
  await app.retryHomeAreaSync();
  const patch = { p_expected_owner: anna.id, p_patch: { disciplines: ['enduro'] } };
  expect((await anna.client.rpc('notification_preferences', patch)).error).toBeNull();
  await app.retryHomeAreaSync();
  expect(app.state().weekendDiscipline).toBe('enduro');
});

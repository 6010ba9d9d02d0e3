/*
 * Runs the garage store against a test backend and a reset device, with a new rider for each test.
 * The hooks sign the rider in, give her a combustion and an electric motorcycle and switch the
 * store to her account, so that each test begins with a log that has been read and synced. Tests
 * then act through the store's refresh and commit and look at its state, at the log on the device,
 * at the backend or at the notification tray. Syncs run in the background, so tests that depend on
 * their outcome wait for them first.
 */
import { useAuthStore } from '@/lib/signIn/authStore';
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { storeLocalPushEnabled } from '@/lib/notifications/localPushEnabled';
import { wallTime } from '@/lib/platform/clock';
import { randomUuid } from '@/lib/platform/crypto';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { garageEvent } from '@/test/garage';
import { notificationTray } from '@/test/platform/notifications';
import { interceptStatements } from '@/test/platform/sqlite';
import { finishedRide, SUMMARY } from '@/test/rides';
import { signIn } from '@/test/signIn';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';

import type { GarageEventInput, GarageEventKind, GaragePayloads } from './garageEvents';
import { appendGarageEvents, loadGarageEvents } from './garageLog';
import { setGarageAccount, useGarageStore } from './garageStore';
import { syncGarage } from './garageSync';
import { projectGarage } from './projection';

let backend: TestBackend;
let anna: TestRider;
let enduro: Motorcycle;
let electric: Motorcycle;

/**
 * Reads the state anew on each call; a result kept in a variable stays as it was at that moment.
 */
const garage = () => useGarageStore.getState();

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
});
afterAll(() => backend.close());

beforeEach(async () => {
  // Logs are read by owner, so events that earlier tests left on the device belong to other riders
  // and don't show up.
  anna = await backend.createRider('Анна');
  await signIn(anna);
  enduro = motorcycle({});
  electric = motorcycle({ engine_kind: 'electric', engine_cc: null });
  useAuthStore.setState({ motorcycles: [enduro, electric] });
  // Starts a refresh at once, which looks rides up among the rider's motorcycles, so these have to
  // be set before it.
  setGarageAccount(anna.id);
  await settled();
});
afterEach(async () => {
  // Commits and refreshes start a sync without waiting for it. Syncing here keeps that work from
  // running on into the next test.
  await syncGarage(anna.id);
  // The session store outlives a test; a recording left on would make later tests refuse readings
  // for that motorcycle.
  useSessionStore.setState({ isRecording: false, motorcycleId: null });
  backend.trouble.clear();
});

/**
 * Takes the owner from `anna` when called, so it works only after the hook has created her.
 */
const motorcycle = (changes: Partial<Motorcycle>): Motorcycle => ({
  id: randomUuid(),
  profile_id: anna.id,
  brand: 'KTM',
  model: '300 EXC',
  engine_kind: 'combustion',
  engine_cc: 293,
  is_primary: false,
  photo_url: null,
  created_at: '2026-01-01T00:00:00Z',
  ...changes,
});

/** A refresh, with the sync that follows it and what the store makes of that. */
async function settled(): Promise<void> {
  // Resolves once the log has been read. The store's own sync is only started by then, hence the
  // steps below.
  await garage().refresh();
  await syncGarage(anna.id);
  // One turn of the event loop lets the promise callbacks that are already waiting run.
  await new Promise(setImmediate);
}

function input<Kind extends GarageEventKind>(
  kind: Kind,
  changes: Partial<GaragePayloads[Kind]> = {},
): GarageEventInput {
  // Only the payload of the sample event is used; id, owner and time are left for the store to
  // add. The cast is needed because TypeScript can't tie the payload to a kind that is still
  // generic.
  return { kind, payload: garageEvent(kind, changes).payload } as GarageEventInput;
}

it('counts the engine time of finished rides, each once', async () => {
  const ride = await finishedRide(anna.id, [], { motorcycleId: enduro.id });
  await finishedRide(anna.id);
  await finishedRide(anna.id, [], { motorcycleId: randomUuid() });
  await settled();
  // Only the ride on the enduro becomes an event. A ride on a motorcycle that isn't in the garage
  // adds none.
  expect(garage().events).toMatchObject([
    {
      id: ride,
      motorcycleId: enduro.id,
      payload: { hours: SUMMARY.durationSec / 3600, source: 'ride', sessionId: ride },
    },
  ]);
  const { data } = await anna.client.from('garage_events').select('id');
  expect(data).toEqual([{ id: ride }]);
  const { events } = garage();
  await settled();
  // Compares the array itself, not its content: a reload without news has to keep the old list.
  expect(garage().events).toBe(events);
});

it('saves a template with its tasks, after everything known of the motorcycle', async () => {
  // Ten minutes ahead of the device's clock, so the time of saving alone would put the new events
  // before this reading.
  const aheadMs = wallTime() + 600_000;
  const createdAt = new Date(aheadMs).toISOString();
  const envelope = { ownerId: anna.id, motorcycleId: enduro.id, createdAt };
  await appendGarageEvents([garageEvent('reading', {}, envelope)]);
  await garage().refresh();
  const saving = garage().commit(enduro.id, [input('settings', { year: 2024 }), input('template')]);
  // Commit sets the flag before its first wait, so it can be seen without awaiting anything.
  expect(garage().busy).toBe(true);
  await expect(garage().commit(enduro.id, [input('task')])).rejects.toThrow(
    'Дождитесь сохранения предыдущей записи.',
  );
  await saving;
  expect(garage()).toMatchObject({ busy: false, error: null });
  const batch = garage().events.slice(1);
  expect(batch.map(({ kind }) => kind)).toEqual([
    'settings',
    'template',
    ...Array(15).fill('task'),
  ]);
  // Each event comes one millisecond after the one before: settings at +1, the template at +2 and
  // the last of the 15 tasks at +17.
  expect(batch.map((event) => Date.parse(event.createdAt) - aheadMs)).toEqual(
    batch.map((_, index) => index + 1),
  );
  expect(projectGarage(garage().events).settings).toMatchObject({ year: 2024, engineType: '2T' });
});

// The last three rows share one text: a single bad task refuses the good one beside it, a title
// with a null character is refused, and so is a commit without inputs.
it.each<[string, 'enduro' | 'electric' | 'foreign', GarageEventInput[]]>([
  ['Мотоцикл недоступен в вашем гараже.', 'foreign', [input('task')]],
  ['Для электромотоцикла добавьте свои работы по обслуживанию.', 'electric', [input('template')]],
  [
    'Для электромотоцикла добавьте свои работы по обслуживанию.',
    'electric',
    [input('settings', { engineType: '2T' })],
  ],
  [
    'Сначала завершите заезд на этом мотоцикле, затем сверьте счётчик.',
    'enduro',
    [input('reading')],
  ],
  [
    'Проверьте значения полей. Запись не сохранена.',
    'enduro',
    [input('task'), input('task', { unit: 'months', interval: 0 })],
  ],
  ['Проверьте значения полей. Запись не сохранена.', 'enduro', [input('task', { title: '\0' })]],
  ['Проверьте значения полей. Запись не сохранена.', 'enduro', []],
])('refuses with "%s" on the %s motorcycle', async (text, which, inputs) => {
  // The enduro is being ridden in every row, but only the reading is refused for that reason.
  useSessionStore.setState({ isRecording: true, motorcycleId: enduro.id });
  // The table is built before any hook has run, so its rows name a motorcycle by a word that gets
  // its id here.
  const id = { enduro: enduro.id, electric: electric.id, foreign: randomUuid() }[which];
  await expect(garage().commit(id, inputs)).rejects.toThrow(text);
  expect([garage().busy, await loadGarageEvents(anna.id)]).toEqual([false, []]);
});

it('accepts own work for an electric motorcycle, and a reading while another one is ridden', async () => {
  useSessionStore.setState({ isRecording: true, motorcycleId: enduro.id });
  await garage().commit(electric.id, [input('task'), input('reading')]);
  expect(garage().events).toHaveLength(2);
});

it('keeps what could not be sent, says so, and sends it later', async () => {
  backend.trouble.add('offline', Infinity, 'garage');
  await garage().commit(enduro.id, [input('task')]);
  expect(garage().pending).toBe(1);
  await settled();
  // A failed sync is kept apart from `error`, which stays null because the device itself saved the
  // task.
  expect(garage()).toMatchObject({
    pending: 1,
    error: null,
    syncError: expect.stringContaining('Не удалось синхронизировать гараж.'),
  });
  backend.trouble.clear();
  await settled();
  expect(garage()).toMatchObject({ pending: 0, syncError: null });
});

it('reminds of what is due, and shows nothing of an account that has gone', async () => {
  await storeLocalPushEnabled(anna.id, true);
  await garage().commit(enduro.id, [input('task'), input('reading')]);
  // Commit doesn't wait for reminders, so this gives way to the event loop until one is presented.
  while (notificationTray().presented.length === 0) await new Promise(setImmediate);

  // Left unfinished on purpose: the account goes while the log is being read, and the late result
  // must not bring its events back.
  const refreshed = garage().refresh();
  setSocialAuthIdentity(null);
  setGarageAccount(null);
  await refreshed;
  expect(garage()).toMatchObject({ ownerId: null, events: [], loading: false });
  await expect(garage().commit(enduro.id, [input('task')])).rejects.toThrow(
    'Войдите в свой аккаунт.',
  );
});

it('shows in words why the garage can not be read, and reads it when that is possible', async () => {
  // Makes each read of the log's rows fail, while other statements still run.
  const stop = interceptStatements((sql) => {
    if (sql.startsWith('SELECT * FROM garage_events')) throw new Error('invalid_garage_event');
  });
  await garage().refresh();
  stop();
  expect(garage().error).toBe('Сервер не подтвердил запись гаража. Локальные данные сохранены.');
  // The first call runs and the other two share the one that follows it. A successful read clears
  // the error.
  await Promise.all([garage().refresh(), garage().refresh(), garage().refresh()]);
  expect(garage().error).toBeNull();
});

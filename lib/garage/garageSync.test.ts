/*
 * Runs syncGarage and the garage log on the device against a test backend and compares what both
 * ends hold afterwards. Events enter the local log through appendGarageEvents, go to the server
 * with append_garage_event, and count as pending until the server has confirmed them. Rows that a
 * test puts on the server directly stand for another phone and arrive through the pull. The
 * backend, boris and the device's storage are shared by the tests, so each test works with a new
 * anna, whose id keeps its events apart.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { randomUuid } from '@/lib/platform/crypto';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { garageEvent } from '@/test/garage';
import { passTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import type { GarageEvent } from './garageEvents';
import {
  appendGarageEvents,
  countPendingGarageEvents,
  loadGarageEvents,
  loadPendingGarageEvents,
  markGarageEventSynced,
  mergeRemoteGarageEvents,
} from './garageLog';
import { syncGarage } from './garageSync';

let backend: TestBackend;
let anna: TestRider;
let boris: TestRider;
let motorcycleId: string;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  boris = await backend.createRider('Борис');
});
afterAll(() => backend.close());
// The device is reset only once, before the first test. A new account each time gives every test
// an empty log, and its first sync pulls whatever the clock says, because the last pull belonged
// to someone else.
beforeEach(async () => {
  anna = await backend.createRider('Анна');
  motorcycleId = await addMotorcycle(anna);
  await signIn(anna);
});
// The backend outlives the test, so trouble that wasn't used up would otherwise hit the next one.
afterEach(() => backend.trouble.clear());

async function addMotorcycle(rider: TestRider): Promise<string> {
  const id = randomUuid();
  const input = { brand: 'KTM', model: '300 EXC', engine_cc: 293 };
  const { error } = await rider.client.rpc('rider_save_motorcycle', {
    p_id: id,
    p_expected_owner: rider.id,
    p_input: input,
  });
  expect(error).toBeNull();
  return id;
}

/** Services on one motorcycle, a minute apart. */
function services(count: number, minute = 0): GarageEvent[] {
  // Creation times rise with the index, so list order is also sending order and the order of
  // onServer. Index 1 gives 0.1 + 0.2 = 0.30000000000000004 hours, and the 7 ms give
  // 10:00:00.007Z: both must come back from the server unchanged for the toEqual checks to hold.
  return Array.from({ length: count }, (_, index) =>
    garageEvent(
      'service',
      { recordId: randomUuid(), hours: 0.1 + 0.2 * index, note: 'Масло «10W-40»' },
      {
        ownerId: anna.id,
        motorcycleId,
        createdAt: new Date(Date.UTC(2026, 2, 1, 10, minute + index, 0, 7)).toISOString(),
      },
    ),
  );
}

/**
 * The same arguments that push sends. Calling the function with them directly leaves the local log
 * untouched, as an event from another phone would.
 */
const argumentsOf = (event: GarageEvent, owner = anna) => ({
  p_event_id: event.id,
  p_motorcycle_id: event.motorcycleId,
  p_kind: event.kind,
  p_payload: event.payload,
  p_created_at: event.createdAt,
  p_expected_owner: owner.id,
});

/**
 * Reads through the rider's own client, so it shows what that rider may see, not the whole table.
 */
async function onServer(rider = anna): Promise<string[]> {
  const { data } = await rider.client.from('garage_events').select('id').order('created_at');
  return (data ?? []).map(({ id }) => id);
}

const idsOf = (events: readonly GarageEvent[]) => events.map(({ id }) => id);
const done = { pending: 0, error: null };

it('sends what this phone knows and takes over what another one has sent', async () => {
  // The oldest event reaches only the server. It must still come first in the local log, though it
  // arrives after the other three.
  const [other, ...own] = services(4);
  await anna.client.rpc('append_garage_event', argumentsOf(other!));
  await appendGarageEvents(own);
  expect(await syncGarage(anna.id)).toEqual(done);
  expect(await onServer()).toEqual(idsOf([other!, ...own]));
  expect(await loadGarageEvents(anna.id)).toEqual([other, ...own]);
  expect(await onServer(boris)).toEqual([]);
});

it('sends an event again whose answer was lost', async () => {
  const own = services(2);
  await appendGarageEvents(own);
  // The server stores the first event, but push gets no answer and throws before it merges the
  // confirmation. The loop ends there, so both events stay pending while the server already holds
  // one.
  backend.trouble.add('lost', 1, 'append_garage_event');
  expect(await syncGarage(anna.id)).toEqual({
    pending: 2,
    error:
      'Не удалось синхронизировать гараж. Изменения сохранены на устройстве; повтор безопасен.',
  });
  expect(await onServer()).toEqual([own[0]!.id]);
  // The first event goes out again under the same id. The server confirms it without adding a
  // second row.
  expect(await syncGarage(anna.id)).toEqual(done);
  expect(await onServer()).toEqual(idsOf(own));
});

it('stops at an event that is refused, and keeps it', async () => {
  const [first, second, third] = services(3) as [GarageEvent, GarageEvent, GarageEvent];
  // The event is anna's but names a motorcycle of boris. The first event is confirmed before it
  // and the third is never tried, which leaves 2 pending.
  const foreign = { ...second, motorcycleId: await addMotorcycle(boris) };
  await appendGarageEvents([first, foreign, third]);
  expect(await syncGarage(anna.id)).toEqual({
    pending: 2,
    error:
      'Аккаунт изменился или доступ к мотоциклу недоступен. Изменения сохранены на устройстве.',
  });
  expect(idsOf(await loadPendingGarageEvents(anna.id))).toEqual(idsOf([foreign, third]));
});

it('sends notes without the characters that no database keeps', async () => {
  const [broken, next] = services(2) as [GarageEvent, GarageEvent];
  // A NUL character and half of a surrogate pair. Both have to vanish, while the whole emoji
  // between them stays.
  const note = { ...broken.payload, note: 'Мотор\u0000 🛠️ и пол-эмодзи \uD83C' };
  await appendGarageEvents([{ ...broken, payload: note } as GarageEvent, next]);
  expect(await syncGarage(anna.id)).toEqual(done);
  // With nothing pending, only an elapsed pull interval makes the second sync read the log again.
  // The server's copy must then agree with the one on the device.
  passTime(120_000);
  expect(await syncGarage(anna.id)).toEqual(done);
  // Ids are random and so is this order, hence a check that finds the row in either place.
  const { data } = await anna.client.from('garage_events').select('payload->note').order('id');
  expect(data).toContainEqual({ note: 'Мотор 🛠️ и пол-эмодзи ' });
});

it('accepts the log of a motorcycle that is gone', async () => {
  await backend.db.query('delete from public.motorcycles where id = $1', [motorcycleId]);
  await appendGarageEvents(services(1));
  expect(await syncGarage(anna.id)).toEqual(done);
});

it('sends nothing in the name of another account', async () => {
  await appendGarageEvents(services(1));
  // The session is now boris's while the identity is set to anna. The run must fail before the
  // event is stored under either account.
  await signIn(boris);
  setSocialAuthIdentity(anna.id);
  expect(await syncGarage(anna.id)).toMatchObject({
    pending: 1,
    error: expect.stringContaining('Аккаунт изменился'),
  });
  expect([await onServer(), await onServer(boris)]).toEqual([[], []]);
});

it('ends with the account, and sends what came in meanwhile in the same run', async () => {
  await appendGarageEvents(services(2));
  // Not awaited on purpose: the run captures the account synchronously, before the next line ends
  // it. The guard then stops the run and both events stay pending.
  const ended = syncGarage(anna.id);
  setSocialAuthIdentity(null);
  expect(await ended).toMatchObject({ pending: 2, error: expect.stringContaining('Аккаунт') });

  setSocialAuthIdentity(anna.id);
  const run = syncGarage(anna.id);
  // Gives the run a head start, so that the late event comes in while it is under way.
  await loadPendingGarageEvents(anna.id);
  const late = appendGarageEvents(services(1, 10));
  // This call gets the promise of the current run and marks it as wanted again. When a pass ends
  // without an error but with the late event pending, the run makes another one, so 2 + 1 events
  // reach the server.
  expect(syncGarage(anna.id)).toBe(run);
  await late;
  expect(await run).toEqual(done);
  expect(await onServer()).toHaveLength(3);
});

it('reads a long log page by page, and the whole of it again after two minutes', async () => {
  // One statement gives all its rows the same now(), which does no harm to paging, as pages follow
  // the id.
  const addOnServer = (count: number) =>
    backend.db.query(
      `insert into public.garage_events
       select gen_random_uuid(), $1, $2, 'service_void',
         jsonb_build_object('recordId', gen_random_uuid()), now()
       from generate_series(1, $3)`,
      [anna.id, motorcycleId, count],
    );
  const known = async () => {
    await syncGarage(anna.id);
    return (await loadGarageEvents(anna.id)).length;
  };
  // Exactly two full pages of 200. A full page never counts as the last, so the pull ends with a
  // third, empty one.
  await addOnServer(400);
  expect(await known()).toBe(400);
  await addOnServer(50);
  // After 119 s the last pull is still recent and nothing is pending, so the 50 new rows stay
  // unseen. One more second reaches the 120 s, and the pull starts over without a cursor.
  passTime(119_000);
  expect(await known()).toBe(400);
  passTime(1000);
  expect(await known()).toBe(450);
});

it('takes nothing from a page with an event that it does not understand', async () => {
  // Written straight into the table, past the checks of append_garage_event, with a recordId that
  // the app doesn't accept.
  await backend.db.query(
    `insert into public.garage_events values
       (gen_random_uuid(), $1, $2, 'service_void', '{"recordId": "1"}', now())`,
    [anna.id, motorcycleId],
  );
  // A valid event on the same page. The whole page is parsed before anything is merged, so this
  // one isn't taken over either.
  await anna.client.rpc('append_garage_event', argumentsOf(services(1)[0]!));
  expect(await syncGarage(anna.id)).toEqual({
    pending: 0,
    error: 'Сервер не подтвердил запись гаража. Локальные данные сохранены.',
  });
  expect(await loadGarageEvents(anna.id)).toEqual([]);
});

// Each change is applied to an event that the server already holds under the same id. Invalid
// content is reported as such and not as an id conflict; a valid but different time is a conflict.
it.each([
  [{ p_payload: { recordId: randomUuid(), synced: true } }, 'invalid_garage_event'],
  [{ p_payload: [] }, 'invalid_garage_event'],
  [{ p_kind: 'fuel' }, 'invalid_garage_event'],
  [{ p_created_at: '2026-03-01T10:00:00.001Z' }, 'garage_event_id_conflict'],
  [{ p_expected_owner: randomUuid() }, 'account_changed'],
])('the server refuses %j', async (change, message) => {
  const sent = argumentsOf(garageEvent('service_void', {}, { motorcycleId }));
  expect((await anna.client.rpc('append_garage_event', sent)).error).toBeNull();
  const { error } = await anna.client.rpc('append_garage_event', { ...sent, ...change });
  expect(error).toMatchObject({ message });
});

it('stores events once, all of a batch or none', async () => {
  const [first, second] = services(2) as [GarageEvent, GarageEvent];
  // 13:00 at +03:00 is the same instant as 10:00Z, so the batch holds one event twice. It is
  // stored once, with its time in UTC.
  const sameInstant = {
    ...first,
    createdAt: first.createdAt.replace('T10', 'T13').replace('Z', '+03:00'),
  };
  await appendGarageEvents([sameInstant, first]);
  expect(await loadGarageEvents(anna.id, motorcycleId)).toEqual([first]);

  // A known id with another motorcycle is a conflict, and it takes the valid second event of its
  // batch down with it.
  const changed = { ...first, motorcycleId: randomUuid() };
  await expect(appendGarageEvents([second, changed])).rejects.toThrow('garage_event_id_conflict');
  await expect(mergeRemoteGarageEvents(boris.id, [second])).rejects.toThrow('invalid_garage_event');
  expect(await loadGarageEvents(anna.id)).toEqual([first]);

  await mergeRemoteGarageEvents(anna.id, [first, second]);
  // Not awaited, yet the count that follows must be 0: appending an event that the server is known
  // to have doesn't make it pending again.
  void appendGarageEvents([first]);
  expect(await countPendingGarageEvents(anna.id)).toBe(0);
  expect(await loadGarageEvents(anna.id)).toEqual([first, second]);
});

it('takes an event for sent once that is known, for its own rider only', async () => {
  const [first, second] = services(2) as [GarageEvent, GarageEvent];
  await appendGarageEvents([first, second]);
  // Marking under another account changes nothing, so both events remain pending.
  await markGarageEventSynced(boris.id, first.id);
  expect(await countPendingGarageEvents(anna.id)).toBe(2);
  await markGarageEventSynced(anna.id, first.id);
  expect(await loadPendingGarageEvents(anna.id)).toEqual([second]);
});

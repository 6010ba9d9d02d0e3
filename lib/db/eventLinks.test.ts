/*
 * Runs the event links of a ride through the real local store and a test backend. The usual path
 * is to set a link on the device, sync it, and compare the local link with what the server
 * reports. A second route to the server plays another device, and disturbed or replaced requests
 * bring about the failures. The backend and the rider serve all tests, while each test begins with
 * a fresh ride whose link is at revision 0.
 */
import { randomUuid } from '@/lib/platform/crypto';
import { syncPendingSessions } from '@/lib/sync/sessionSync';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { finishedRide } from '@/test/rides';
import { signIn } from '@/test/signIn';
import { pointAt } from '@/test/trackPoints';

import {
  getEventLink,
  refreshEventLinks,
  resolveEventConflict,
  setEventLink,
  useEventLinks,
} from './eventLinks';
import { syncEventLinks } from './eventLinkSync';
import { getLocalSession } from './sessions';
import { eventTarget, parseEventTarget, type EventTarget } from './eventTarget';

const TRACK = Array.from({ length: 20 }, (_, second) => pointAt(second));

let backend: TestBackend;
let anna: TestRider;
let ride: string;

beforeAll(async () => {
  backend = await startTestBackend();
  anna = await backend.createRider('Анна');
});
afterAll(() => backend.close());
beforeEach(async () => {
  await signIn(anna);
  ride = await finishedRide(anna.id, TRACK);
  // The ride has to be uploaded first, because the server turns down links of rides it doesn't
  // have.
  await syncPendingSessions(anna.id, { force: true });
  expect((await getLocalSession(ride))?.synced).toBe(true);
});
afterEach(() => {
  backend.trouble.clear();
  jest.restoreAllMocks();
});

async function newEvent(title: string): Promise<EventTarget> {
  const target = { kind: 'race' as const, id: randomUuid(), title, date: '2026-05-02' };
  await backend.db.query(
    `insert into private.recording_targets (kind, id, title, date) values ('race', $1, $2, $3)`,
    [target.id, title, target.date],
  );
  return target;
}

/**
 * A function, since `ride` changes before each test and once within one.
 */
const link = () => getEventLink(anna.id, ride);

async function onServer(): Promise<{ revision: number; target: EventTarget | null }> {
  const { data } = await anna.client.rpc('session_event_links_read', {
    p_session_ids: [ride],
    p_expected_owner: anna.id,
  });
  return data[0];
}

/** Another device of the same rider. */
function setElsewhere(target: EventTarget | null, revision: number) {
  // Bypasses the local store, so this device learns of the change only through a conflict or a
  // refresh. The revision must be the server's current one, which is 0 for a ride not linked yet.
  return anna.client.rpc('session_event_link_set', {
    p_session_id: ride,
    p_target: target,
    p_expected_revision: revision,
    p_command_id: randomUuid(),
    p_expected_owner: anna.id,
  });
}

it.each(['offline', 'lost'] as const)('sends a link once although it was %s', async (trouble) => {
  const event = await newEvent('Лесной круг');
  const { version } = useEventLinks.getState();
  await setEventLink(anna.id, ride, event);
  expect(useEventLinks.getState().version).toBe(version + 1);
  // The link is already initialized, so this call leaves it alone. Otherwise the target would be
  // null and `localRevision` 2 at the end.
  await setEventLink(anna.id, ride, null, { onlyIfUninitialized: true });

  backend.trouble.add(trouble, 1, 'session_event_link_set');
  await syncEventLinks(anna.id);
  // The failure is no refusal by the server, so the command stays stored along with the waiting
  // message.
  expect(await link()).toMatchObject({
    target: event,
    dirty: true,
    error: 'Ожидает синхронизации. Повторите при появлении сети.',
  });
  // Sends the stored command again under its old id. Revision 1 on both sides then shows that the
  // change was counted once.
  await syncEventLinks(anna.id);
  expect(await link()).toEqual({
    target: event,
    revision: 1,
    localRevision: 1,
    initialized: true,
    dirty: false,
    unavailable: false,
  });
  expect(await onServer()).toMatchObject({ revision: 1, target: event });
});

it('sends what the rider changes while the previous choice is on its way', async () => {
  const [first, second] = [await newEvent('Первый'), await newEvent('Второй')];
  await setEventLink(anna.id, ride, first);
  const { fetch } = globalThis;
  // The second choice slips in after the command was prepared but before its request goes out.
  // Only the first request is intercepted: the spy removes itself at once, and `fetch` was taken
  // before it was installed.
  const spy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    spy.mockRestore();
    await setEventLink(anna.id, ride, second);
    return fetch(input, init);
  });
  await syncEventLinks(anna.id);
  // The command carries local revision 1, but the link has reached 2 when the answer comes. So the
  // answer only raises the server revision to 1 and leaves the link dirty, and the second pass
  // sends the new choice, giving revision 2.
  expect(await link()).toMatchObject({ target: second, revision: 2, dirty: false });
  expect(await onServer()).toMatchObject({ revision: 2, target: second });
});

it.each([
  ['its own', true],
  ['the other', false],
])('lets the rider settle a conflict with %s choice', async (_name, keepLocal) => {
  const [here, elsewhere] = [await newEvent('Здесь'), await newEvent('Там')];
  // Moves the server to revision 1, while the device still sends its change on the basis of 0.
  await setElsewhere(elsewhere, 0);
  await setEventLink(anna.id, ride, here);
  await syncEventLinks(anna.id);
  expect(await link()).toMatchObject({
    target: here,
    error: 'Событие изменено на другом устройстве.',
    conflict: { target: elsewhere, revision: 1 },
  });
  // While the conflict stands, a dirty link gets no command, so another sync must not overwrite
  // the other device's choice.
  await syncEventLinks(anna.id);
  expect((await onServer()).target).toEqual(elsewhere);

  // Either way the link now rests on revision 1 from the conflict. Keeping the local choice leaves
  // it dirty for the next sync to send; taking the other one leaves nothing to send.
  await resolveEventConflict(anna.id, ride, keepLocal);
  await syncEventLinks(anna.id);
  const chosen = keepLocal ? here : elsewhere;
  expect(await link()).toMatchObject({ target: chosen, dirty: false });
  expect(await link()).not.toHaveProperty('conflict');
  expect((await onServer()).target).toEqual(chosen);
});

it('lets go of an event that was deleted, and keeps one that it cannot have yet', async () => {
  const event = await newEvent('Отменён');
  await backend.db.query('update private.recording_targets set removed_at = now() where id = $1', [
    event.id,
  ]);
  await setEventLink(anna.id, ride, event);
  await syncEventLinks(anna.id);
  // The first pass is refused and turns the target into null, still dirty; the second sends that
  // null, which makes revision 1.
  expect(await link()).toMatchObject({ target: null, dirty: false, revision: 1 });

  // The server has no row at all for this id, unlike the removed event above. The rider's choice
  // is kept and only the error explains why it isn't sent.
  const unknown = { ...event, id: randomUuid() };
  await setEventLink(anna.id, ride, unknown);
  await syncEventLinks(anna.id);
  const refused = await link();
  expect(refused).toMatchObject({
    target: unknown,
    dirty: true,
    error: 'Событие больше недоступно. Выберите другое или уберите привязку.',
  });
  // With the refused command gone, the next attempt gets a new id.
  expect(refused).not.toHaveProperty('command');

  // This ride isn't uploaded yet. That is no fault of the link, so the command is kept for later
  // and no error is shown.
  ride = await finishedRide(anna.id, TRACK);
  await setEventLink(anna.id, ride, event);
  await syncEventLinks(anna.id);
  const early = await link();
  expect(early?.command).toBeDefined();
  expect(early).not.toHaveProperty('error');
});

it('takes the links of other devices, but never over a change of its own', async () => {
  const [here, elsewhere] = [await newEvent('Здесь'), await newEvent('Там')];
  await setElsewhere(elsewhere, 0);
  // With pages of 500, the 601 ids take two requests, and the ride is in the second one.
  const many = Array.from({ length: 600 }, randomUuid);
  await refreshEventLinks(anna.id, [...many, ride]);
  expect(await link()).toMatchObject({ target: elsewhere, revision: 1, dirty: false });
  // The server still reports the other event, but a dirty link is returned unchanged, so the
  // refresh can't undo the choice.
  await setEventLink(anna.id, ride, here);
  await refreshEventLinks(anna.id, [ride]);
  expect(await link()).toMatchObject({ target: here, dirty: true });
});

it('keeps the links that came before a broken one', async () => {
  await setElsewhere(await newEvent('Раньше'), 0);
  const answer = await onServer();
  // A sound entry, a broken one and a sound one again. Each is stored before the next is parsed,
  // so the first survives the error.
  jest
    .spyOn(globalThis, 'fetch')
    .mockResolvedValueOnce(Response.json([answer, { sessionId: 7 }, answer]));
  await expect(refreshEventLinks(anna.id, [ride])).rejects.toThrow('Некорректная привязка');
  expect(await link()).toMatchObject({ revision: 1 });
});

it('writes and sends nothing for an account that is not the current one', async () => {
  const boris = await backend.createRider('Борис');
  const event = await newEvent('Лесной круг');
  await setEventLink(anna.id, ride, event);
  await signIn(boris);
  // Direct changes fail loudly for another account, whereas `syncEventLinks` below simply returns
  // without sending.
  await expect(setEventLink(anna.id, ride, null)).rejects.toThrow('account_changed');
  await expect(resolveEventConflict(anna.id, ride, true)).rejects.toThrow('account_changed');
  await syncEventLinks(anna.id);
  expect(await link()).toMatchObject({ target: event, dirty: true });
  // Anna's own client still reads her data while Boris is signed in on the device.
  expect((await onServer()).revision).toBe(0);
});

it('reads targets strictly', () => {
  const event = { kind: 'event', id: 'e', title: '', date: null };
  expect(parseEventTarget(undefined)).toBeNull();
  // Unknown fields are dropped, and an empty title is allowed, unlike an empty id. An undefined
  // date is malformed, because only null stands for no date.
  expect(parseEventTarget({ ...event, extra: 1 })).toEqual(event);
  for (const broken of [{ ...event, id: '' }, { ...event, date: undefined }, { kind: 'group' }]) {
    expect(() => parseEventTarget(broken)).toThrow('Некорректное событие');
  }
  expect(eventTarget(event)).toEqual(event);
  expect(eventTarget({ ...event, kind: 'quick_group' })).toBeNull();
});

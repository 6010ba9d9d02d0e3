/*
 * Drives the search form against a test backend and a simulated device whose position, permission
 * and services each test can set. Anna owns the form and is the one signed in; Boris looks at the
 * result through his own client. Some tests call the backend directly beside the form, to stand
 * for a second phone or to arrange who may see what.
 */
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { setWallTime } from '@/test/platform/clock';
import { emitFix, locationPermission, setLocation } from '@/test/platform/location';
import { signIn } from '@/test/signIn';

import { changeConnection } from './connections';
import { listRideSearches, mutateRideSearch, type RideSearchInput } from './rideSearches';
import { createRideSearchForm, nextStep, type RideSearchForm } from './rideSearchForm';

const FOREST = { latitude: 60.2, longitude: 30.1 };

let backend: TestBackend;
let anna: TestRider;
let boris: TestRider;
let form: RideSearchForm;
let stop = () => {};

beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  resetDevice();
  setWallTime(Date.now());
  anna = await backend.createRider('Анна');
  boris = await backend.createRider('Борис');
  await signIn(anna);
});
afterEach(() => {
  stop();
  backend.trouble.clear();
});

const state = () => form.store.getState();

/**
 * Ends the form opened before and waits until the new one has settled. Waiting for both flags is
 * enough: the load sets loaded and, when there is no search yet, turns locating on in the same
 * step, so no gap shows between them.
 */
async function open() {
  stop();
  form = createRideSearchForm(anna.id);
  stop = form.start();
  await eventually(() => expect(state()).toMatchObject({ loaded: true, locating: false }));
}

/**
 * Asks as the given rider, so the backend decides what is visible; only the comments of Anna's
 * searches are kept.
 */
async function visibleTo(rider: TestRider): Promise<string[]> {
  const { data } = await rider.client.rpc('ride_search_list', { p_offset: 0 });
  return (data as { owner_id: string; comment: string }[])
    .filter(({ owner_id: owner }) => owner === anna.id)
    .map(({ comment }) => comment);
}

const revision = async () => {
  const { data } = await anna.client.from('ride_searches').select('revision').single();
  return data?.revision as number;
};

test('a search begins where the rider stands and lives for two hours at a time', async () => {
  emitFix(FOREST);
  await open();
  expect(state()).toMatchObject({ point: FOREST, own: null });
  form.edit({ comment: ' До вечера ' });
  await form.run('start');
  // The stored search has been copied back into the form, trimmed comment included, so nothing
  // differs from it and the step is 'leave'.
  expect(nextStep(state())).toBe('leave');
  const began = Date.parse(state().own!.expires_at);
  expect(Math.round((began - Date.now()) / 60_000)).toBe(120);
  await expect(visibleTo(boris)).resolves.toEqual(['До вечера']);

  // Extending sends the stored search, not the form. The new audience therefore stays an unsaved
  // edit, and the next step is 'edit'.
  form.edit({ audience: 'friends' });
  await form.run('extend');
  // Two hours are added to the former end, not counted from the moment of the command.
  expect(Date.parse(state().own!.expires_at) - began).toBe(7_200_000);
  expect([state().audience, nextStep(state())]).toEqual(['friends', 'edit']);
  await form.run('edit');
  await expect(visibleTo(boris)).resolves.toEqual([]);

  await form.run('stop');
  expect(nextStep(state())).toBe('start');
  await expect(listRideSearches()).resolves.toEqual([]);
});

// Here the system has not yet been asked for the permission, and the position must still reach the
// form, without the notice about choosing by hand.
test('a search begins where the rider stands also when the phone asks for the position first', async () => {
  emitFix(FOREST);
  setLocation({ foreground: locationPermission('undetermined') });
  await open();
  expect(state()).toMatchObject({ point: FOREST, notice: '' });
});

test('friends see what is for friends, and a block hides all of it', async () => {
  const input: RideSearchInput = { ...FOREST, audience: 'friends', comment: 'Своим' };
  // The first argument is the id of the command, not its owner. A rider's id serves here just as a
  // ready UUID; the search is that of Anna, who is signed in.
  await mutateRideSearch(anna.id, 'start', input, null);
  await changeConnection(boris.id, 'request');
  const accept = { p_peer: anna.id, p_action: 'accept', p_expected_owner: boris.id };
  // Boris accepts through his own client, because the app's session stays with Anna.
  await boris.client.rpc('rider_connection', accept);
  await expect(visibleTo(boris)).resolves.toEqual(['Своим']);
  // Opened to everyone first, so that the empty list below is due to the block and not to the
  // audience.
  await mutateRideSearch(boris.id, 'edit', { ...input, audience: 'everyone' }, 1);
  await changeConnection(boris.id, 'block');
  await expect(visibleTo(boris)).resolves.toEqual([]);
});

test('a command whose answer is lost is sent again and acts once', async () => {
  emitFix(FOREST);
  await open();
  await form.run('start');
  const before = state().own!.expires_at;
  // The backend carries out the command, but its answer doesn't arrive, so the form can't tell
  // whether it acted.
  backend.trouble.add('lost', 1, 'ride_search_mutate');
  await form.run('extend');
  expect(state()).toMatchObject({ unconfirmed: true, busy: false });
  expect(nextStep(state())).toBe('repeat');

  await form.repeat();
  expect(state()).toMatchObject({ unconfirmed: false, notice: 'Поиск продлён на 2 часа.' });
  expect(Date.parse(state().own!.expires_at) - Date.parse(before)).toBe(7_200_000);
  // The start made revision 1 and the extension 2. Had the repeat acted a second time, it would be
  // 3 and the end two hours later still.
  await expect(revision()).resolves.toBe(2);
});

test.each([
  ['я'.repeat(501), 'Сократите комментарий до 500 символов.'],
  ['Ищу компанию, блядь', 'В тексте есть недопустимое выражение.'],
])(
  'what is refused for good says why and leaves the form to the rider (%#)',
  async (comment, why) => {
    emitFix(FOREST);
    await open();
    form.edit({ comment });
    await form.run('start');
    expect(state()).toMatchObject({ comment, unconfirmed: false, busy: false });
    expect(state().error).toContain(why);
    form.edit({ comment: 'Ищу компанию' });
    // A refusal drops the pending command, so this run sends the corrected comment instead of
    // repeating the old one.
    await form.run('start');
    expect(state()).toMatchObject({ error: '', own: { comment: 'Ищу компанию' } });
  },
);

test('a search that another phone has changed is read anew, and edits stay', async () => {
  emitFix(FOREST);
  await open();
  await form.run('start');
  // Plays the other phone: it raises the revision from 1 to 2 while the form still holds 1. The
  // form's edit then conflicts, the search is read anew, and the second edit goes out with 2 and
  // makes 3.
  await mutateRideSearch(boris.id, 'edit', { ...FOREST, audience: 'friends', comment: 'Там' }, 1);
  form.edit({ comment: 'Здесь' });
  await form.run('edit');
  expect(state()).toMatchObject({ comment: 'Здесь', loaded: true, own: { comment: 'Там' } });
  expect(nextStep(state())).toBe('edit');
  await form.run('edit');
  expect(state().own).toMatchObject({ comment: 'Здесь', revision: 3 });
});

test('without a position the rider chooses the place', async () => {
  setLocation({ servicesEnabled: false });
  await open();
  expect(state()).toMatchObject({
    point: null,
    notice: 'Выберите место вручную — геопозиция недоступна.',
  });
  // Without a point the run returns before anything is sent.
  await form.run('start');
  await expect(visibleTo(boris)).resolves.toEqual([]);
});

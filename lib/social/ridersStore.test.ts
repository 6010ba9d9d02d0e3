/*
 * Checks the riders store against a test backend, with a simulated phone book, clock and key-value
 * storage. Before each test the device and the store are reset, three new riders are created and
 * Anna signs in, so what is found and stored belongs to her unless a test changes the account.
 * Most tests run a contact check and compare three things: the matches in the store, its status
 * fields and the text kept on the device. The last one covers the search by name and following.
 */
import { changeConnection } from '@/lib/social/connections';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { passTime, wallTime } from '@/test/platform/clock';
import { phoneBookReads, setContacts } from '@/test/platform/contacts';
import { keyValue } from '@/test/platform/keyValue';
import { signIn } from '@/test/signIn';

import { readContactCache } from './contactCache';
import { useRidersStore } from './ridersStore';

const MINUTE = 60_000;

let backend: TestBackend;
let anna: TestRider;
let boris: TestRider;
let vera: TestRider;

const state = () => useRidersStore.getState();
const found = () => state().contacts.map(({ name, contactName }) => `${contactName}: ${name}`);
/**
 * The raw text under Anna's key, also after another account has signed in; null means that nothing
 * is kept.
 */
const stored = () => keyValue.getItemSync(`rider-contacts-v1:${anna.id}`);
/** Numbers that nobody has. */
const strangers = (count: number, first = 0) =>
  Array.from({ length: count }, (_, index) => ({
    name: 'Кто-то',
    phones: [`8 (912) ${String(first + index).padStart(7, '0')}`],
  }));

beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  resetDevice();
  state().reset();
  anna = await backend.createRider('Анна');
  boris = await backend.createRider('Борис', { start_number: '07' });
  vera = await backend.createRider('Вера');
  await signIn(anna);
  // Boris's number is written with 8 in place of +7, Anna's own is in the book too, and Vera's
  // stands beside a text that is no number and a number that nobody has.
  setContacts({
    contacts: [
      { name: 'Юрист', phones: [boris.phone.replace('+7', '8 ')] },
      { name: 'Я', phones: [anna.phone] },
      { name: 'Дача', phones: [vera.phone, 'спросить', '+7 912 000-00-00'] },
    ],
  });
});
afterEach(() => backend.trouble.clear());

async function hide(rider: TestRider, isHidden: boolean) {
  // The backend answers with the new setting, which is the opposite of `isHidden`.
  const answer = await rider.client.rpc('set_my_phone_discovery', { discoverable: !isHidden });
  expect(answer.data).toBe(!isHidden);
}

test('finds the riders of the phone book, whose names stay on the phone', async () => {
  await state().syncContacts();
  // The order follows the names in the phone book: by the riders' names Борис would come before
  // Вера. Anna's own entry is left out.
  expect(found()).toEqual(['Дача: Вера', 'Юрист: Борис']);
  expect(state()).toMatchObject({ contactsStatus: 'ready', contactsSyncing: false });
  expect(state().contacts[1]).toMatchObject({ start_number: '07', is_following: false });
  expect(stored()).not.toMatch(/Дача|Юрист/);

  // Searches each row of every table in both schemas, as text, for the number in Дача that nobody
  // has. A `<row` in the result would mean that the backend had kept it.
  const { rows } = await backend.db.query<{ found: string }>(`
    select query_to_xml(format('select 1 from %s t where t::text like ''%%79120000000%%''',
      c.oid::regclass), false, false, '')::text as found
    from pg_class c where relkind = 'r' and relnamespace in ('public'::regnamespace, 'private'::regnamespace)`);
  expect(rows.filter(({ found: text }) => text.includes('<row'))).toEqual([]);
});

test('who no longer wants to be found is gone ten minutes later', async () => {
  await state().syncContacts();
  await hide(vera, true);
  passTime(9 * MINUTE);
  await state().syncContacts();
  // Nine minutes after the first check its result still holds, so Vera is shown although she is
  // hidden by now.
  expect(found()).toHaveLength(2);
  passTime(MINUTE);
  await state().syncContacts();
  expect(found()).toEqual(['Юрист: Борис']);

  await hide(vera, false);
  await changeConnection(boris.id, 'block');
  // With true as the second argument the check asks anew without waiting for the ten minutes.
  await state().syncContacts(false, true);
  expect(found()).toEqual(['Дача: Вера']);
});

test('a full phone book passes at once, a scan of the country does not', async () => {
  setContacts({ contacts: [...strangers(1999), { name: 'Вера', phones: [vera.phone] }] });
  await state().syncContacts();
  await state().syncContacts(false, true);
  expect(state()).toMatchObject({ contactsSyncError: null, contacts: [{ name: 'Вера' }] });

  let problem = null;
  // Each round brings 1999 numbers not seen before, as the step of 2000 leaves no overlap. The
  // loop ends at the first refusal, after 15 rounds at most.
  for (let first = 10_000; !problem && first < 40_000; first += 2000) {
    setContacts({ contacts: [{ name: 'Вера', phones: [vera.phone] }, ...strangers(1999, first)] });
    await state().syncContacts(false, true);
    problem = state().contactsSyncError;
  }
  expect(problem).toBe('rate_limited');
  // The refusal doesn't take away the match that was already known.
  expect(state()).toMatchObject({ contactsStatus: 'ready', contacts: [{ name: 'Вера' }] });
  const { entries, retryAt } = readContactCache(anna.id)!;
  expect(entries.size).toBeLessThan(2000);
  expect(retryAt).toBeGreaterThan(wallTime());
});

test('a permission taken away during a check takes all matches with it', async () => {
  await state().syncContacts();
  expect(stored()).not.toBeNull();
  // Not awaited, so that the permission goes while the check is under way.
  const check = state().syncContacts(false, true);
  setContacts({ permission: { access: 'none', canAskAgain: false } });
  await check;
  expect(state()).toMatchObject({ contacts: [], contactAccess: 'denied', contactsSyncing: false });
  expect(stored()).toBeNull();
});

test('an outage keeps what is known and waits five minutes', async () => {
  await state().syncContacts();
  backend.trouble.add('offline', 1, 'match_rider_contacts_v2');
  await state().syncContacts(false, true);
  expect(state()).toMatchObject({ contactsStatus: 'ready', contactsSyncError: 'offline' });
  expect(found()).toHaveLength(2);
  // The one failure is used up and the backend would answer again, but within the five minutes
  // even a forced check leaves the error standing.
  await state().syncContacts(false, true);
  expect(state().contactsSyncError).toBe('offline');
  passTime(5 * MINUTE);
  await state().syncContacts();
  expect(state().contactsSyncError).toBeNull();
});

test('another account finds nothing of the former one', async () => {
  // Begun for Anna and ended under Boris: its matches may reach neither his list nor her storage.
  const check = state().syncContacts();
  await signIn(boris);
  await check;
  expect(state()).toMatchObject({ ownerId: boris.id, contacts: [], contactsStatus: 'idle' });
  expect(stored()).toBeNull();
  await state().syncContacts();
  // The same phone book now yields Anna, while Boris's own entry is left out.
  expect(found()).toEqual(['Дача: Вера', 'Я: Анна']);
});

test('a sign-out takes what was found off the phone, whatever screen is open', async () => {
  await state().syncContacts();
  expect(stored()).toContain(vera.id);
  // The sign-out alone has to clear both; no method of the store is called here.
  await signIn(null);
  expect([found(), stored()]).toEqual([[], null]);
});

test('a stopped check leaves no trace, and the next one begins at once', async () => {
  const check = state().syncContacts();
  state().pauseContacts();
  // Begins before the stopped check has ended and still has to find both riders.
  await state().syncContacts();
  await check;
  expect(found()).toHaveLength(2);
  // One read of the phone book for each of the two checks at most.
  expect(phoneBookReads()).toBeLessThanOrEqual(2);
});

test('searches by name and follows', async () => {
  // Spaces around the text, the case of its letters and the missing end of the name don't matter.
  await state().search(' вер ');
  const [first] = state().riders;
  expect(first).toMatchObject({ name: 'Вера', is_following: false });
  await state().toggleFollow(first!);
  expect(state().riders[0]).toMatchObject({ is_following: true });
});

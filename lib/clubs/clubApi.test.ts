/*
 * Sends club commands as different riders to a test backend and checks what each of them may read
 * afterwards. The backend is shared, but each test gets a new olga, misha and club, so clubs of
 * the same name pile up. `clubCommand` and `getClub` act for the rider who signed in last, while
 * `inbox` reads through the client of the rider it is given.
 */
import { randomUUID } from 'node:crypto';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { passTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import { clubCommand, getClub, searchClubs, type ClubAction } from './clubApi';
import { loadBatchedBadges } from './clubBadges';
import { clubError } from './clubErrors';

let backend: TestBackend;
let olga: TestRider;
let misha: TestRider;
let club: string;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  olga = await backend.createRider('Ольга');
  misha = await backend.createRider('Миша');
  club = await createClub('Лесная команда', olga);
});

async function createClub(name: string, owner: TestRider): Promise<string> {
  const id = randomUUID();
  await backend.db.query(
    `insert into private.clubs (id, name, discipline, admission) values ($1, $2, 'both', 'request')`,
    [id, name],
  );
  // Names no time of joining, which is left to the table; the test of succession sets it by hand.
  await backend.db.query(`insert into private.club_members values ($1, $2, 'owner')`, [
    id,
    owner.id,
  ]);
  return id;
}

/**
 * Leaves the rider signed in for whatever follows. Each call has a new id, so it counts as a
 * command of its own.
 */
async function as(rider: TestRider, action: ClubAction, input = {}): Promise<void> {
  await signIn(rider);
  await clubCommand(randomUUID(), club, action, input);
}

async function inbox(rider: TestRider): Promise<string[]> {
  const { data } = await rider.client.rpc('social_notification_inbox');
  return (data as { title: string; body: string; read_at: string | null }[]).map(
    ({ title, body, read_at: read }) => `${title}: ${body}${read ? ' (прочитано)' : ''}`,
  );
}

test('a rider asks to join and is accepted, and both hear of it', async () => {
  await as(misha, 'request');
  const outside = await getClub(club);
  expect(outside).toMatchObject({
    role: null,
    request: { status: 'pending', kind: 'request' },
    owner: { name: 'Ольга' },
  });
  // Who belongs to a club is the business of its members.
  expect([outside.members, outside.requests]).toEqual([[], []]);
  await expect(inbox(olga)).resolves.toEqual(['Лесная команда: Миша хочет вступить в клуб']);

  await signIn(olga);
  const { requests } = await getClub(club);
  expect(requests).toMatchObject([{ name: 'Миша', kind: 'request' }]);
  // The revision comes from the request as olga has just read it.
  await as(olga, 'accept', { peer: misha.id, revision: requests[0]!.revision });
  // Accepting also marks her notification as read, without her opening it.
  await expect(inbox(olga)).resolves.toEqual([
    'Лесная команда: Миша хочет вступить в клуб (прочитано)',
  ]);
  await expect(inbox(misha)).resolves.toEqual(['Лесная команда: Вас приняли в клуб']);
});

test('a command counts once, and only with the same data', async () => {
  await signIn(misha);
  const id = randomUUID();
  await clubCommand(id, club, 'request');
  // The same id with the same data succeeds quietly, and olga is told only once.
  await clubCommand(id, club, 'request');
  await expect(inbox(olga)).resolves.toHaveLength(1);
  await expect(clubCommand(id, club, 'leave').catch(clubError)).resolves.toBe(
    'Данные повторной команды отличаются. Обновите экран.',
  );
  // A new id makes it a new command, which then meets the request that is still pending.
  await expect(clubCommand(randomUUID(), club, 'request').catch(clubError)).resolves.toBe(
    'Заявка или приглашение уже ожидает ответа.',
  );
});

test('a club is read for the account of the session alone', async () => {
  await signIn(misha);
  // Not awaited, so that the account changes before the answer is in.
  const change = getClub(club);
  setSocialAuthIdentity(olga.id);
  await expect(change).rejects.toThrow('account_changed');
  // Now the session is misha's and the identity olga's from the start, which is refused in other
  // words.
  await expect(getClub(club)).rejects.toThrow('unauthorized');
  expect(clubError('forbidden')).toBe('Это действие вам недоступно.');
});

test('a block ends what one has asked of the other, and hides the club', async () => {
  await as(misha, 'request');
  const block = { p_peer: misha.id, p_action: 'block', p_expected_owner: olga.id };
  // Sent through olga's own client, so misha stays signed in for the checks that follow.
  expect((await olga.client.rpc('rider_connection', block)).error).toBeNull();

  await expect(getClub(club).catch(clubError)).resolves.toBe('Это действие вам недоступно.');
  await expect(as(misha, 'request').catch(clubError)).resolves.toBe(
    'Действие недоступно из-за блокировки.',
  );
  const names = (await searchClubs('лесная')).map(({ id }) => id);
  // Compares ids, because clubs from the earlier tests have the same name and may well be found.
  expect(names).not.toContain(club);
  await signIn(olga);
  await expect(getClub(club)).resolves.toMatchObject({ requests: [] });
});

test('a club outlives the account of its owner, but not that of its last member', async () => {
  await backend.db.query(
    `insert into private.club_members values ($1, $2, 'member', now() - interval '1 day'), ($1, $3, 'admin', now())`,
    [club, (await backend.createRider('Антон')).id, misha.id],
  );
  await backend.db.query('delete from auth.users where id = $1', [olga.id]);
  await signIn(misha);
  // Misha joined a day after the plain member, but as an admin comes first to take over the club.
  await expect(getClub(club)).resolves.toMatchObject({ role: 'owner', member_count: 2 });

  await backend.db.query(
    `delete from auth.users where id in (select profile_id from private.club_members where club_id = $1)`,
    [club],
  );
  const { rows } = await backend.db.query('select from private.clubs where id = $1', [club]);
  expect(rows).toEqual([]);
});

test('badges of many riders come with one request, until a command may have changed them', async () => {
  await signIn(misha);
  const requests = jest.spyOn(globalThis, 'fetch');
  // Signing in and commands use `fetch` too, so only the requests for badges are counted.
  const asked = () => requests.mock.calls.filter(([url]) => String(url).includes('club_badges'));
  const load = () => {
    const badges = Promise.all([olga.id, misha.id, olga.id].map(loadBatchedBadges));
    // Moves the test clock on before anything is awaited, so that the three calls go out together.
    passTime(0);
    return badges;
  };

  const [ofOlga, ofMisha] = await load();
  expect(ofOlga).toMatchObject([{ id: club, name: 'Лесная команда' }]);
  expect(ofMisha).toEqual([]);
  // After 59 seconds the badges are still held, and the second load asks for nothing.
  passTime(59_000);
  await load();
  expect(asked()).toHaveLength(1);
  // This request changes nobody's badges, yet a command is enough to have them read again.
  await as(misha, 'request');
  await load();
  expect(asked()).toHaveLength(2);
});

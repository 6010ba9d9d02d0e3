/*
 * Runs the connection functions against a test backend, with two new riders for each test. Olga is
 * signed in on the phone under test, while Misha acts through a client of his own or takes the
 * phone over by signing in. The tests compare the answers of the calls with the lists and inboxes
 * of both sides, and each step builds on the state left by the one before.
 */
import { randomUUID } from 'node:crypto';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { signIn } from '@/test/signIn';

import {
  changeConnection,
  changeShownConnection,
  connectionError,
  getConnection,
  listConnections,
  type ConnectionAction,
} from './connections';
import { requireAccount } from './requireAccount';

let backend: TestBackend;
let olga: TestRider;
let misha: TestRider;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  olga = await backend.createRider('Ольга', { city: 'Выборг', start_number: '05' });
  misha = await backend.createRider('Миша');
  await signIn(olga);
});
// Trouble that a test didn't use up would otherwise hit the next one.
afterEach(() => backend.trouble.clear());

/** What the other rider does meanwhile, on a phone of their own. */
async function meanwhile(rider: TestRider, action: ConnectionAction, peer: TestRider) {
  const args = { p_peer: peer.id, p_action: action, p_expected_owner: rider.id };
  const { data, error } = await rider.client.rpc('rider_connection', args);
  // A refusal comes back as its text instead of being thrown, so a test can compare it directly
  // with 'blocked'.
  return (error?.message ?? data) as unknown;
}

async function inbox(rider: TestRider): Promise<string[]> {
  const { data } = await rider.client.rpc('social_notification_inbox');
  return (data as { kind: string; title: string }[]).map(({ kind, title }) => `${kind} ${title}`);
}

test('a request becomes a friendship, and both hear of it', async () => {
  await expect(changeConnection(misha.id, 'request')).resolves.toMatchObject({
    friendship: 'pending',
    requester_id: olga.id,
  });
  // Whoever asked can't accept for the other: the call succeeds, but the request stays pending.
  await expect(changeConnection(misha.id, 'accept')).resolves.toMatchObject({
    friendship: 'pending',
  });
  await expect(inbox(misha)).resolves.toEqual(['friend_request Ольга']);

  await signIn(misha);
  // Seen from Misha's side the request is incoming, because its requester isn't the signed-in
  // account.
  await expect(listConnections()).resolves.toEqual([
    {
      peer: olga.id,
      name: 'Ольга',
      status: 'pending',
      incoming: true,
      avatar_url: null,
      city: 'Выборг',
      start_number: '05',
    },
  ]);
  await expect(changeConnection(olga.id, 'accept')).resolves.toMatchObject({
    friendship: 'accepted',
  });
  await expect(inbox(olga)).resolves.toEqual(['friend_accepted Миша']);
  await changeConnection(olga.id, 'remove');
  await expect(listConnections()).resolves.toEqual([]);
});

test('two riders who ask each other are friends', async () => {
  await meanwhile(misha, 'request', olga);
  // The second request counts as the answer to the first, with no accept in between.
  await expect(changeConnection(misha.id, 'request')).resolves.toMatchObject({
    friendship: 'accepted',
  });
});

test('who takes a request back on an old page keeps the friendship that came of it', async () => {
  await changeConnection(misha.id, 'request');
  await meanwhile(misha, 'accept', olga);
  // False stands for a page that still shows the open request. The function looks up the state
  // first, finds the friendship and returns it without removing anything. With true, below, it
  // skips that look and removes.
  await expect(changeShownConnection(misha.id, 'remove', false)).resolves.toMatchObject({
    friendship: 'accepted',
  });
  await expect(changeShownConnection(misha.id, 'remove', true)).resolves.toMatchObject({
    friendship: 'none',
  });
});

test('a request whose answer is lost can be sent again, and is one request', async () => {
  backend.trouble.add('lost', 1, 'rider_connection');
  await expect(changeConnection(misha.id, 'request')).rejects.toMatchObject({
    message: expect.stringContaining('fetch failed') as string,
  });
  // The phone can't tell whether the lost call was carried out, so it repeats it. The single
  // notice below shows that the repetition added nothing.
  await changeConnection(misha.id, 'request');
  await expect(inbox(misha)).resolves.toEqual(['friend_request Ольга']);
});

test('a block takes all traces of a friendship with it, and unblocking brings none back', async () => {
  // Builds a friendship and a follow in each direction, so that the block has something to remove
  // on both sides.
  await meanwhile(misha, 'request', olga);
  await meanwhile(misha, 'follow', olga);
  await changeConnection(misha.id, 'accept');
  await changeConnection(misha.id, 'follow');

  await expect(changeConnection(misha.id, 'block')).resolves.toEqual({
    friendship: 'none',
    requester_id: null,
    following: false,
    blocked: true,
    blocked_by_me: true,
  });
  await expect(listConnections()).resolves.toMatchObject([
    { peer: misha.id, name: 'Миша', status: 'blocked', incoming: false },
  ]);
  // The notices of the request and its acceptance are gone as well, for both riders.
  await expect(Promise.all([inbox(olga), inbox(misha)])).resolves.toEqual([[], []]);
  await expect(meanwhile(misha, 'request', olga)).resolves.toBe('blocked');

  await signIn(misha);
  // The list reads only blocks that the account has set itself, so the blocked rider finds none
  // here, although the state of the pair does report one.
  await expect(listConnections()).resolves.toEqual([]);
  await expect(getConnection(olga.id)).resolves.toMatchObject({
    blocked: true,
    blocked_by_me: false,
    following: false,
  });
  // Only the side that blocked can lift it; from the other side the call changes nothing.
  await expect(changeConnection(olga.id, 'unblock')).resolves.toMatchObject({ blocked: true });

  await meanwhile(olga, 'unblock', misha);
  await expect(getConnection(olga.id)).resolves.toMatchObject({
    friendship: 'none',
    blocked: false,
  });
});

test('lists more connections than fit into one answer, with their names', async () => {
  // With pages of 200 rows, 250 friendships take two reads: 200 rows, then 50. Each pair is stored
  // with the smaller id first, so Olga may stand on either side.
  await backend.db.query(
    `with riders as (
      insert into auth.users (id, phone, phone_confirmed_at)
        select gen_random_uuid(), (79120000000 + n)::text, now() from generate_series(1, 250) n
        returning id)
    insert into public.friendships (user_low, user_high, requester_id, status)
      select least(id, $1), greatest(id, $1), id, 'accepted' from riders`,
    [olga.id],
  );
  await backend.db.query(`update public.profiles set name = 'Друг' where id <> $1`, [olga.id]);
  const friends = await listConnections();
  expect(new Set(friends.map(({ peer }) => peer)).size).toBe(250);
  // A rider whose name wasn't found would be listed as 'Райдер', so a single name in the set
  // proves that the lookup covered them all.
  expect(new Set(friends.map(({ name }) => name))).toEqual(new Set(['Друг']));
});

test('nothing of an account reaches the next one', async () => {
  await meanwhile(misha, 'request', olga);
  const list = listConnections();
  // The list was started for Olga and is still under way when the identity changes, so it must
  // fail rather than hand her riders to Misha.
  setSocialAuthIdentity(misha.id);
  await expect(list).rejects.toThrow('unauthorized');
  setSocialAuthIdentity(null);
  await expect(changeConnection(misha.id, 'accept')).rejects.toThrow('unauthorized');
});

test('what the server has refused is told also after a change of the account', async () => {
  const requests = jest.spyOn(globalThis, 'fetch');
  // Catching at once turns the rejection into a value, so it can't go unhandled while the test
  // waits.
  const request = changeConnection(olga.id, 'request').catch((error: unknown) => error);
  // The identity may change only after the request has left. Earlier, the call could fail for the
  // account instead of reaching the server's refusal.
  await eventually(() => expect(requests).toHaveBeenCalled());
  setSocialAuthIdentity(null);
  await expect(request).resolves.toMatchObject({ message: 'invalid_peer' });
});

// The peers are functions because the table is built before beforeEach creates Olga. The last case
// isn't a valid id; its error matches no listed code and gets the general text.
test.each<[() => string, ConnectionAction, string]>([
  [() => olga.id, 'request', 'Этот райдер недоступен.'],
  [() => randomUUID(), 'block', 'Этот райдер недоступен.'],
  [() => 'no id', 'request', 'Не удалось обновить связь. Проверьте сеть и повторите.'],
])('refuses what makes no sense (%#)', async (peer, action, text) => {
  const failure = await changeConnection(peer(), action).catch((error: unknown) => error);
  expect(connectionError(failure)).toBe(text);
});

test('who has asked too many riders reads so, and nothing of the network', async () => {
  // Gives Olga 300 requests of her own, enough for the server to refuse the next one with the code
  // that has its own text.
  await backend.db.query(
    `with riders as (insert into auth.users (id) select gen_random_uuid() from generate_series(1, 300) returning id)
     insert into public.friendships (user_low, user_high, requester_id)
       select least(id, $1::uuid), greatest(id, $1::uuid), $1 from riders`,
    [olga.id],
  );
  const failure = await changeConnection(misha.id, 'request').catch((error: unknown) => error);
  expect(connectionError(failure)).toMatch('Слишком много ваших заявок');
});

test('an account is confirmed by its own session alone', async () => {
  await expect(requireAccount()).resolves.toBe(olga.id);
  await expect(requireAccount(misha.id)).rejects.toThrow('unauthorized');
  // The identity now names Misha while the session is still Olga's; the two must agree.
  setSocialAuthIdentity(misha.id);
  await expect(requireAccount()).rejects.toThrow('unauthorized');
  setSocialAuthIdentity(null);
  await expect(requireAccount()).rejects.toThrow('unauthorized');
});

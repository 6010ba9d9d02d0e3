/*
 * Opens real client connections to a test backend started once for all tests, writes rows straight
 * into the database, and checks which riders hear of them. A change runs from the insert through
 * the table's trigger and the server's channels to the `heard` list of a client. The riders, their
 * conversation and the message counter are shared, and clients stay connected until the end. So a
 * test starts listening before it writes, and looks only at its own lists.
 */
import { createClient, type RealtimeChannel, type SupabaseClient } from '@supabase/supabase-js';
import WebSocket from 'ws';

import { eventually } from '@/test/eventually';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

let backend: TestBackend;
let olga: TestRider;
let misha: TestRider;
let petr: TestRider;
let conversation: string;
/**
 * Every client that `listen` opens, kept so that `afterAll` can disconnect it before the backend
 * goes away.
 */
const clients: SupabaseClient[] = [];

beforeAll(async () => {
  backend = await startTestBackend({ port: 0 });
  olga = await backend.createRider('Ольга');
  misha = await backend.createRider('Миша');
  petr = await backend.createRider('Пётр');
  conversation = await converse(olga, misha);
});
afterAll(async () => {
  await Promise.all(clients.map((client) => client.removeAllChannels()));
  for (const client of clients) await client.realtime.disconnect();
  await backend.close();
});

/**
 * Makes an accepted conversation. Sorting the ids puts the same rider in `user_low` whichever is
 * named first, and that rider also counts as the requester.
 */
async function converse(one: TestRider, other: TestRider): Promise<string> {
  const [low, high] = [one.id, other.id].sort();
  const { rows } = await backend.db.query<{ id: string }>(
    `insert into public.dm_conversations (user_low, user_high, requester_id, status)
     values ($1, $2, $1, 'accepted') returning id`,
    [low, high],
  );
  return rows[0]!.id;
}

/**
 * One counter for all conversations: the first message gets 1, and no number comes twice, whatever
 * the chat.
 */
let seq = 0;
async function write(chat: string, body: string, rider = olga): Promise<void> {
  await backend.db.query(
    `insert into public.dm_messages (id, conversation_id, seq, profile_id, body, content)
     values (gen_random_uuid(), $1, $2, $3, $4, '{}')`,
    [chat, (seq += 1), rider.id, body],
  );
}

/** The app's own client library, listening as the app does. */
async function listen(rider: TestRider, filter?: string, table = 'dm_messages') {
  // Each call gets a connection of its own, so one rider can listen several times without sharing
  // a socket.
  const client = createClient(backend.serverUrl, backend.key, {
    auth: { persistSession: false, autoRefreshToken: false },
    global: { fetch: backend.fetch },
    realtime: { transport: WebSocket as never },
  });
  clients.push(client);
  // Must come before `subscribe`: the join carries this token, and the server reads rows with its
  // rights.
  await client.realtime.setAuth(rider.session.access_token);
  const heard: string[] = [];
  const states: string[] = [];
  const channel: RealtimeChannel = client
    .channel(`of ${rider.id}`)
    .on(
      'postgres_changes',
      { event: '*', schema: 'public', table, ...(filter && { filter }) },
      ({ eventType, new: row }) => heard.push(`${eventType} ${(row as { body: string }).body}`),
    )
    .on('system', {}, ({ status }: { status: string }) => states.push(status));
  channel.subscribe();
  // The system message comes once the server has stored the channel, so later writes can't be
  // missed. It may also be an error, which is why callers get `states`.
  await eventually(() => expect(states).not.toEqual([]));
  return { heard, states, client, channel };
}

test('both riders hear of a message at once, and a stranger hears nothing', async () => {
  const [hers, his, strangers] = await Promise.all(
    [olga, misha, petr].map((rider) => listen(rider)),
  );
  await write(conversation, 'Выезжаем');
  // The trigger sends only the key, and the row is read at delivery. An update before this point
  // could make the INSERT arrive with the new text.
  await eventually(() => expect([hers!.heard.length, his!.heard.length]).toEqual([1, 1]));
  await backend.db.query(`update public.dm_messages set body = 'Выехали' where body = 'Выезжаем'`);
  await backend.db
    .transaction(async (tx) => {
      await tx.query(`update public.dm_messages set body = 'Нет'`);
      // Undoes the transaction. PostgreSQL sends notifications only on commit, so nobody may hear
      // 'Нет'.
      throw new Error('undone');
    })
    .catch(() => {});
  // Also serves as an end mark: changes arrive in order, so anything Petr should not have heard
  // would stand before it in his list.
  await write(await converse(olga, petr), 'Привет');
  await eventually(() => expect(strangers!.heard).toEqual(['INSERT Привет']));
  await eventually(() =>
    expect(hers!.heard).toEqual(['INSERT Выезжаем', 'UPDATE Выехали', 'INSERT Привет']),
  );
  expect(his!.heard).toEqual(['INSERT Выезжаем', 'UPDATE Выехали']);
});

test('a filter lets one conversation through', async () => {
  const { heard } = await listen(misha, `conversation_id=eq.${conversation}`);
  // Misha may read this conversation too, so only the filter keeps it out. It is written first, so
  // a leak would show before 'Сюда'.
  await write(await converse(misha, petr), 'Не сюда', misha);
  await write(conversation, 'Сюда');
  await eventually(() => expect(heard).toEqual(['INSERT Сюда']));
});

test('a table that nobody publishes is refused in words, and others go on', async () => {
  const { states } = await listen(misha, undefined, 'profiles');
  // The join itself is answered with ok; the refusal comes in the system message.
  expect(states).toEqual(['error']);
  const { heard } = await listen(misha);
  await write(conversation, 'Дальше');
  await eventually(() => expect(heard).toEqual(['INSERT Дальше']));
});

test('odd wishes of a stranger are refused, and nobody else misses a change', async () => {
  const { heard } = await listen(misha);
  const stranger = new WebSocket(
    `${backend.serverUrl}/realtime/v1/websocket?apikey=${backend.key}`.replace('http', 'ws'),
  );
  const answers: string[] = [];
  stranger.on('message', (text) => answers.push(String(text)));
  await new Promise((resolve) => stranger.on('open', resolve));
  // Turning this object into text throws, because its `toString` is no function.
  const odd = { toString: 1 };
  const join = (topic: unknown, wish: unknown) =>
    JSON.stringify([null, '1', topic, 'phx_join', { config: { postgres_changes: [wish] } }]);
  stranger.send(join(odd, { event: '*', table: 'dm_messages' }));
  for (const wish of [{ event: '*', table: 'dm_messages', filter: odd }, { table: odd }, null]) {
    stranger.send(join('realtime:x', wish));
  }
  // Four joins went out, but the one whose topic is no text is dropped by `readMessage` without an
  // answer.
  await eventually(() => expect(answers).toHaveLength(3));
  expect(answers.join()).not.toContain('"ok"');
  await write(conversation, 'Едем дальше');
  await eventually(() => expect(heard).toEqual(['INSERT Едем дальше']));
  stranger.close();
});

test('a channel ends with its token and goes on with a new one', async () => {
  const { heard, states, client } = await listen(misha);
  await client.realtime.setAuth('nonsense');
  await eventually(() => expect(states).toContain('error'));
  // Written while Misha has no open channel: neither the old list nor the new one may show it.
  await write(conversation, 'Мимо');
  const again = await listen(misha);
  await write(conversation, 'Снова здесь');
  await eventually(() => expect(again.heard).toEqual(['INSERT Снова здесь']));
  expect(heard).toEqual([]);
});

/*
 * Checks against a test backend with a real database that changes on the server reach the
 * messenger. Misha writes through his own client, while the app's client is signed in as Olga and
 * listens. Both tests share the backend and the conversation, and the second counts on the
 * messages which the first left unread, so their order matters.
 */
import { connectSockets } from '@/test/webSocket';
import { supabase } from '@/lib/backend/client';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { eventually } from '@/test/eventually';
import { setAppActivity } from '@/test/platform/appState';
import { passTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import type { MessengerContext } from './messagePayload';
import { startMessengerUnread } from './messengerUnread';
import { subscribeMessages } from './subscribeMessages';
import { useMessengerUnread } from './unreadState';
import { watchMessenger } from './watchMessenger';

let backend: TestBackend;
let olga: TestRider;
let misha: TestRider;
let chat: MessengerContext;

beforeAll(async () => {
  backend = await startTestBackend({ port: 0 });
  connectSockets(backend);
  olga = await backend.createRider('Ольга');
  misha = await backend.createRider('Миша');
  // The table keeps a pair of riders once, the smaller id first, hence the sorting.
  const [low, high] = [olga.id, misha.id].sort();
  const { rows } = await backend.db.query<{ id: string }>(
    `insert into public.dm_conversations (user_low, user_high, requester_id, status)
     values ($1, $2, $1, 'accepted') returning id`,
    [low, high],
  );
  chat = { kind: 'direct', id: rows[0]!.id };
  // Only Misha sends in these tests, so only he accepts the terms.
  await misha.client.rpc('chat_accept_terms', { p_version: '2026-09-06' });
  await signIn(olga);
});
afterAll(async () => {
  await supabase.removeAllChannels();
  await supabase.realtime.disconnect();
  // Coming back to the app starts it.
  await supabase.auth.stopAutoRefresh();
  await backend.close();
});

async function write(): Promise<void> {
  const { error } = await misha.client.rpc('messenger_send', {
    p_kind: chat.kind,
    p_id: chat.id,
    p_message_id: crypto.randomUUID(),
    p_payload: { v: 2, kind: 'text', text: 'Ау' },
    p_expected_owner: misha.id,
  });
  // The client returns a database error instead of throwing it; unnoticed, it would show up only
  // as a message that never comes.
  if (error) throw new Error(error.message);
}

test('an open chat learns of a message, also after the phone slept', async () => {
  const changed = jest.fn();
  const states: string[] = [];
  const stop = watchMessenger(olga.id, chat, changed);
  const stopInbox = subscribeMessages(
    null,
    () => {},
    (status) => states.push(status),
  );
  await eventually(() => expect(states).toContain('live'));
  // Joining is news as well: nothing is told again that came before.
  await eventually(() => expect(changed).toHaveBeenCalledTimes(2));
  // Written only after the joining has been counted, so the third call can come from this message
  // alone.
  await write();
  await eventually(() => expect(changed).toHaveBeenCalledTimes(3));

  setAppActivity('background');
  await eventually(() => expect(states.at(-1)).toBe('offline'));
  setAppActivity('active');
  await eventually(() => expect(states.at(-1)).toBe('live'));
  // Coming back joins again and adds two calls, as the first joining did: 3 + 2 = 5. The next
  // message makes it 6.
  await eventually(() => expect(changed).toHaveBeenCalledTimes(5));
  await write();
  await eventually(() => expect(changed).toHaveBeenCalledTimes(6));
  stop();
  stopInbox();
});

test('the header counts what is unread, and starts anew for another account', async () => {
  const stop = startMessengerUnread(olga.id);
  const count = () => useMessengerUnread.getState().count;
  // The two messages of the test before, which Olga hasn't read.
  await eventually(() => expect(count()).toBe(2));
  await eventually(async () => {
    // Work put off by a timer waits for the simulated clock, so each try moves it on a little.
    passTime(150);
    expect(supabase.getChannels()).toMatchObject([{ state: 'joined' }]);
  });
  await write();
  await eventually(() => {
    passTime(150);
    expect(count()).toBe(3);
  });
  await signIn(misha);
  // Expected before stop is called: the change of account alone has to empty the count.
  expect(useMessengerUnread.getState()).toEqual({ owner: null, count: 0 });
  stop();
});

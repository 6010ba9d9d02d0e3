/*
 * Measures a direct chat against a test backend: opening it from a large local cache, sending
 * messages one by one, and emptying the outbox after a time offline. One signed-in account sends
 * all messages, and the tests share its chat and outbox. The first test waits for the outbox to
 * empty after each message, and the second relies on that when it starts counting from 40.
 */
import { connectSockets } from '@/test/webSocket';
import { supabase } from '@/lib/backend/client';
import {
  cachedConfirmedHistory,
  cachedHistory,
  storeHistoryPage,
} from '@/lib/messaging/historyCache';
import type { MessengerContext } from '@/lib/messaging/messagePayload';
import {
  flushMessenger,
  sendMessenger,
  setMessengerAccount,
  subscribeMessenger,
} from '@/lib/messaging/messenger';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';
import { messengerStorage } from '@/lib/messaging/outbox';
import { watchMessenger } from '@/lib/messaging/watchMessenger';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { passTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import { report, rounded } from './report';

/* Chats, from the press on "send" to the other rider. Both riders and the backend are one process. */

const CACHED = 10_000;
const QUEUED = 40;
const SENT = 50;

jest.setTimeout(5 * 60_000);

let backend: TestBackend;
let olga: TestRider;
let chat: MessengerContext;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend({ port: 0 });
  connectSockets(backend);
  olga = await backend.createRider('Ольга');
  const misha = await backend.createRider('Миша');
  await olga.client.rpc('chat_accept_terms', { p_version: '2026-09-06' });
  // The pair is stored with the smaller id first, hence least and greatest. The conversation is
  // inserted as accepted, so no request has to be answered before the first message.
  const { rows } = await backend.db.query<{ id: string }>(
    `insert into public.dm_conversations (user_low, user_high, requester_id, status)
     values (least($1::uuid, $2::uuid), greatest($1::uuid, $2::uuid), $1, 'accepted') returning id`,
    [olga.id, misha.id],
  );
  chat = { kind: 'direct', id: rows[0]!.id };
  await signIn(olga);
  setMessengerAccount(olga.id);
  await flushMessenger();
});
afterAll(async () => {
  // The account, the channels and the token refresh are stopped before the backend closes, so that
  // none of them calls a server that is gone.
  setMessengerAccount(null);
  await supabase.removeAllChannels();
  await supabase.realtime.disconnect();
  await supabase.auth.stopAutoRefresh();
  await backend.close();
});

async function time(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/**
 * Sorts the given array in place and takes the upper middle: index 25 of 50 times.
 */
const middle = (times: number[]) => times.sort((one, other) => one - other)[times.length >> 1]!;

const text = (words: string) => ({ v: 2, kind: 'text', text: words }) as const;
const waiting = () => messengerStorage.list(olga.id);

/** What a chat reads before it shows anything. */
const open = () =>
  Promise.all([cachedHistory(olga.id, chat), cachedConfirmedHistory(olga.id, chat), waiting()]);

async function fillCache(): Promise<void> {
  // Pages go in from the newest to the oldest, as scrolling back would load them. The first holds
  // 10,000 down to 9,961 and has no upper bound; the next begins at 9,960 and passes 9,961 as its
  // bound.
  for (let last = CACHED; last > 0; last -= 40) {
    const page = Array.from({ length: 40 }, (_, index) => ({
      id: `cached-${last - index}`,
      seq: last - index,
      context: chat,
      payload: text('Едем в субботу? Песок подсох, гати стоят.'),
    })) as unknown as MessengerMessage[];
    await storeHistoryPage(olga.id, chat, last === CACHED ? undefined : last + 1, page);
  }
}

it('measures a chat', async () => {
  await fillCache();
  const opening = await time(open);
  // The bound of 5,001 lies in the middle of the cached messages.
  const scrolling = await time(() => cachedHistory(olga.id, chat, CACHED / 2 + 1));

  const bubbles: number[] = [];
  const arrivals: number[] = [];
  // The watcher keeps one callback for the whole test, which looks up this variable at each call.
  // Every round puts its own resolve here; until then a change does nothing.
  let changed = () => {};
  const stop = watchMessenger(olga.id, chat, () => changed());
  await eventually(() => expect(supabase.getChannels()).toMatchObject([{ state: 'joined' }]));
  await new Promise((resolve) => setTimeout(resolve, 200));
  for (let index = 0; index < SENT; index += 1) {
    const start = performance.now();
    // Both promises are set up before the message is sent, or a quick notification could be
    // missed.
    const arrived = new Promise<void>((resolve) => (changed = resolve));
    const shown = new Promise<void>((resolve) => {
      // The listener uses the constant that this call assigns, so it must not run before
      // subscribeMessenger has returned. It serves one notification, and the bubble counts as
      // shown once the outbox has been read again.
      const unsubscribe = subscribeMessenger(() => {
        unsubscribe();
        void waiting().then(() => resolve());
      });
    });
    await sendMessenger(olga.id, chat, text(`Сообщение ${index}`));
    await shown;
    bubbles.push(performance.now() - start);
    // Awaited after the bubble, so an arrival is never recorded as earlier than the bubble of the
    // same message.
    await arrived;
    arrivals.push(performance.now() - start);
    // The next message starts from an empty outbox and does not wait behind this one.
    await eventually(async () => expect(await waiting()).toEqual([]));
  }
  stop();
  report('Chats', [
    { what: `opening one with ${CACHED} messages, ms`, value: rounded(opening) },
    { what: 'an older page of it, ms', value: rounded(scrolling) },
    { what: 'from "send" to the bubble, ms', value: rounded(middle(bubbles)) },
    { what: 'to the other rider, ms', value: rounded(middle(arrivals)) },
    { what: 'to the other rider, slowest, ms', value: rounded(Math.max(...arrivals)) },
  ]);
});

it('measures a day without a network', async () => {
  // Riders write slower than the server's limit allows.
  await backend.db.query('delete from private.commands');
  backend.trouble.add('offline', Infinity);
  for (let index = 0; index < QUEUED; index += 1) {
    await sendMessenger(olga.id, chat, text(`Из леса ${index}`));
  }
  // One attempt is made while still offline, so the queue has met a failure before the network
  // returns.
  await flushMessenger();
  backend.trouble.clear();
  let flushes = 0;
  // Each round moves the clock on by 15 s and waits until fewer messages are left than before.
  // Were ten to go each time, 40 would shrink to 30, 20, 10 and 0, which makes 4 flushes. Nothing
  // calls flushMessenger here: the passing time has to set off the sending.
  for (let left = QUEUED; left > 0; flushes += 1) {
    passTime(15_000);
    await eventually(async () => expect((await waiting()).length).toBeLessThan(left));
    // The others of this flush have no further to go.
    await new Promise((resolve) => setTimeout(resolve, 200));
    left = (await waiting()).length;
  }
  report('After a day without a network', [
    { what: `flushes for ${QUEUED} messages, one every 15 s`, value: flushes },
  ]);
});

import { randomUUID } from 'node:crypto';

import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import * as files from '@/test/platform/files';
import { signIn } from '@/test/signIn';

import { ChatOutbox, type EventChatMessage } from './chatOutbox';
import { queueStorage } from './directMessageStorage';
import {
  deleteMessage,
  editMessage,
  findConversation,
  getConversationReadState,
  getMuted,
  decideConversation,
  listConversations,
  listMessages,
  markConversationRead,
  refreshVisibleMessages,
} from './directMessages';
import {
  getEventMessages,
  readCachedEventMessages,
  refreshVisibleEventMessages,
} from './eventChatHistory';
import { setSocialChatAccount, socialChatOutbox } from './eventChatOutbox';
import { flushMessenger, setMessengerAccount } from './messenger';
import { getDraft } from './messagesCache';
import { messengerStorage } from './outbox';

let backend: TestBackend;
let olga: TestRider;
let misha: TestRider;
let event: string;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  [olga, misha] = [await createChatter('Ольга'), await createChatter('Миша')];
  event = randomUUID();
  await backend.db.query(
    `insert into public.social_events (id, author_id, kind, audience, title, region, city, meeting_area,
       starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain)
     values ($1, $2, 'ride', 'everyone', 'Гати', 'Карелия', 'Сортавала', 'Берег',
       now() + interval '1 day', 300, 'Europe/Moscow', 'enduro', '{beginner}', 'Тихо', 'Песок')`,
    [event, olga.id],
  );
  await signIn(olga);
});
afterEach(() => {
  setMessengerAccount(null);
  setSocialChatAccount(null);
});

async function createChatter(name: string): Promise<TestRider> {
  const rider = await backend.createRider(name);
  await rider.client.rpc('chat_accept_terms', { p_version: '2026-09-06' });
  return rider;
}

const eventMessage = (body: string): EventChatMessage => ({
  id: randomUUID(),
  event_id: event,
  profile_id: olga.id,
  body,
  created_at: '2026-05-01T10:00:00Z',
});

test('what earlier versions had not sent goes on in the messenger', async () => {
  const [direct, oldest] = [randomUUID(), eventMessage('Из файла')];
  await queueStorage.enqueue({
    id: direct,
    owner: olga.id,
    peer: misha.id,
    body: 'Привет из прошлого',
    created: 1,
    state: 'pending',
  });
  await files.writeText(
    `${files.documentDirectory}velq-chat-outbox.json`,
    JSON.stringify({ userId: olga.id, messages: [oldest], drafts: {} }),
  );
  setSocialChatAccount(olga.id);
  socialChatOutbox.enqueue(eventMessage('Возьму трос'));
  socialChatOutbox.setDraft(event, olga.id, 'И ещё');

  setMessengerAccount(olga.id);
  await flushMessenger();
  await eventually(async () => expect(await messengerStorage.list(olga.id)).toHaveLength(2));
  expect(await messengerStorage.list(olga.id)).toMatchObject([
    { id: oldest.id, state: 'failed', error: 'Отправка не подтверждена. Можно повторить.' },
    { context: { kind: 'event', id: event }, payload: { text: 'Возьму трос' }, state: 'failed' },
  ]);
  expect(await getDraft(olga.id, `event:${event}`)).toBe('И ещё');
  const { id } = (await findConversation(misha.id))!;
  expect(await listMessages(id)).toMatchObject([{ id: direct, body: 'Привет из прошлого' }]);
});

test('the older outbox sends in order and stops at the first doubt', async () => {
  let stored: string | null = null;
  const sent: string[] = [];
  let isOffline = true;
  const persistence = {
    selectAccount() {},
    read: () => stored,
    write: (text: string) => void (stored = text),
    clear: () => void (stored = null),
  };
  const outbox = new ChatOutbox(persistence, async (message) => {
    if (isOffline && sent.length === 1) throw new Error('fetch failed');
    sent.push(message.body);
    return message;
  });
  outbox.setAccount(olga.id);
  for (const body of ['Раз', ' Два ', 'Три']) outbox.enqueue(eventMessage(body));
  expect(() => outbox.enqueue(eventMessage('🏍'.repeat(1001)))).toThrow('от 1 до 2000');
  expect(await outbox.retry(event, olga.id)).toHaveLength(1);
  expect(outbox.getMessages(event, olga.id)).toMatchObject([
    { body: 'Два', error: 'Нет подтверждения. Повтор безопасен.' },
    { body: 'Три', error: 'Ожидает отправки' },
  ]);
  isOffline = false;
  outbox.setAccount(null);
  outbox.setAccount(olga.id);
  await outbox.retry(event, olga.id);
  expect([sent, outbox.getMessages(event, olga.id)]).toEqual([['Раз', 'Два', 'Три'], []]);
});

/** Writes many messages at once, as if riders had talked for a while. */
async function talk(table: string, key: string, chat: string, from: number, to: number) {
  await backend.db.query(
    `insert into public.${table} (id, ${key}, seq, profile_id, body, content, created_at)
     select gen_random_uuid(), $1, seq, $2, 'Сообщение ' || seq, '{}', now() + seq * interval '1 second'
     from generate_series($3::integer, $4::integer) seq`,
    [chat, misha.id, from, to],
  );
}

test('the chat of an event is read without a gap, by those who belong to it', async () => {
  await talk('social_messages', 'event_id', event, 1, 10);
  expect(await getEventMessages(event)).toHaveLength(10);
  await talk('social_messages', 'event_id', event, 11, 260);
  const fresh = await getEventMessages(event);
  expect(fresh.at(-1)!.body).toBe('Сообщение 260');
  expect(await readCachedEventMessages(olga.id, event)).toHaveLength(260);
  expect(await getEventMessages(event, fresh.at(-1))).toHaveLength(100);
  expect(await refreshVisibleEventMessages(event, [fresh[0]!.id])).toEqual([fresh[0]]);
  await expect(getEventMessages(event, { id: 'x', created_at: '' })).rejects.toThrow(
    'Некорректная позиция истории.',
  );

  await signIn(misha);
  await expect(getEventMessages(event)).rejects.toMatchObject({ message: 'forbidden' });
});

test('the tables of direct chats are read, marked and changed', async () => {
  const { data } = await olga.client.rpc('dm_send', {
    p_peer: misha.id,
    p_id: randomUUID(),
    p_body: 'Привет',
    p_expected_owner: olga.id,
  });
  const id = (data as { conversation_id: string }).conversation_id;
  expect(await listMessages(id)).toHaveLength(1);
  await talk('dm_messages', 'conversation_id', id, 2, 100);
  const messages = await listMessages(id);
  expect(messages.map(({ seq }) => seq)).toEqual(
    Array.from({ length: messages.length }, (_, index) => 101 - messages.length + index),
  );
  expect(messages[0]!.seq).toBeLessThanOrEqual(2);
  expect(await listConversations()).toMatchObject([{ id, peer: misha.id, name: 'Миша' }]);
  await markConversationRead(id, 50);
  expect(await getConversationReadState(id)).toEqual({ last_read_seq: 50, peer_read_seq: 0 });
  await decideConversation(id, 'mute');
  expect(await getMuted(id)).toBe(true);

  await misha.client.rpc('dm_decide', {
    p_conversation_id: id,
    p_action: 'accept',
    p_expected_owner: misha.id,
  });
  const own = (await listMessages(id, { seq: 2 }))[0]!;
  expect(await editMessage(own.id, 'Здравствуй')).toMatchObject({ body: 'Здравствуй' });
  expect(await deleteMessage(own.id)).toMatchObject({ body: '', deleted_at: expect.any(String) });
  expect(await refreshVisibleMessages(id, [own.id])).toMatchObject([{ body: '' }]);
});

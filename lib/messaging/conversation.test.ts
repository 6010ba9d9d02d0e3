/*
 * Runs the real conversation object against a test backend and checks the state its screen would
 * show. Olga is signed in on this device, while Misha acts through his own client or through rows
 * put straight into the database. Most scenarios break the network or change the server behind the
 * screen's back, call load and then compare the store with exact sequence numbers. The backend is
 * shared by the whole run, but riders are new for each test, so chats don't mix. Screens opened in
 * a test register their stop functions in one list, which must be emptied before the account is
 * taken away.
 */
import { randomUUID } from 'node:crypto';

import { supabase } from '@/lib/backend/client';
import { coverPages } from '@/lib/platform/openWindows';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { passTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import { createConversation, type Conversation } from './conversation';
import { deleteMessage, toggleReaction } from './messageCommands';
import type { MessengerContext } from './messagePayload';
import { fetchContext } from './messengerApi';
import {
  loadMessengerDraft,
  saveMessengerDraft,
  sendMessenger,
  setMessengerAccount,
} from './messenger';
import { messengerStorage } from './outbox';

let backend: TestBackend;
let olga: TestRider;
let misha: TestRider;
/**
 * Filled by open and emptied by leave, so a test can close its screens midway and the hook after
 * it finds nothing left to stop twice.
 */
let stops: (() => void)[] = [];

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  olga = await backend.createRider('Ольга');
  misha = await backend.createRider('Миша');
  for (const { client } of [olga, misha]) {
    await client.rpc('chat_accept_terms', { p_version: '2026-09-06' });
  }
  await signIn(olga);
  setMessengerAccount(olga.id);
});
// Screens stop first, while the account is still set: stopping raises the look number, so an
// answer that arrives late is dropped. Trouble is cleared so that the next test can create its
// riders and sign in.
afterEach(() => {
  leave();
  backend.trouble.clear();
  setMessengerAccount(null);
});

/** Misha writes first, and Olga has accepted. */
async function talk(): Promise<MessengerContext> {
  // Leaves the chat with one message, 'Привет', at seq 1. The counts in the tests build on it:
  // fill(context, 60) afterwards adds seq 2 to 61.
  const { data } = await misha.client.rpc('dm_send', {
    p_peer: olga.id,
    p_id: randomUUID(),
    p_body: 'Привет',
    p_expected_owner: misha.id,
  });
  const { conversation_id: id } = data as { conversation_id: string };
  await olga.client.rpc('dm_decide', {
    p_conversation_id: id,
    p_action: 'accept',
    p_expected_owner: olga.id,
  });
  return { kind: 'direct', id };
}

/** Misha's club, with Olga in it. */
async function openClub(): Promise<MessengerContext> {
  // Starts without messages, unlike talk, so fill(context, 45) gives seq 1 to 45 here.
  const id = randomUUID();
  await backend.db.query(
    `insert into private.clubs (id, name, discipline, admission) values ($1, 'Лесные', 'enduro', 'invite')`,
    [id],
  );
  await backend.db.query(
    `insert into private.club_members (club_id, profile_id, role) values ($1, $2, 'owner'), ($1, $3, 'member')`,
    [id, misha.id, olga.id],
  );
  return { kind: 'team', id };
}

async function mishaWrites({ kind, id }: MessengerContext, ...texts: string[]): Promise<void> {
  // One at a time, so that the server numbers the texts in the order given. The client returns
  // errors instead of throwing them, hence the explicit throw.
  for (const text of texts) {
    const { error } = await misha.client.rpc('messenger_send', {
      p_kind: kind,
      p_id: id,
      p_message_id: randomUUID(),
      p_payload: { v: 2, kind: 'text', text },
      p_expected_owner: misha.id,
    });
    if (error) throw error;
  }
}

/** As many messages as nobody writes within the server's limits. */
async function fill({ kind, id }: MessengerContext, count: number): Promise<void> {
  // Continues from the highest seq in the chat, or from 0 when it is empty. Each body carries its
  // own seq, so 'Сообщение 20' is the message with seq 20. The rows share one created_at, because
  // now() is fixed within a transaction: only seq tells their order.
  await backend.db.query(
    `insert into private.messages
       (kind, chat_id, id, seq, profile_id, body, content, reactions, created_at)
     select $1, $2, gen_random_uuid(), last.seq + n, $3, 'Сообщение ' || last.seq + n,
       '{"v": 2, "kind": "text"}', '[]', now()
     from generate_series(1, $4) n,
       (select coalesce(max(seq), 0) as seq from private.messages where kind = $1 and chat_id = $2) last`,
    [kind, id, misha.id, count],
  );
}

/**
 * Does what a mounted and visible screen does: start listens for outbox events, look begins
 * loading. leave runs the stops in reverse, so looking ends before listening does.
 */
function open(context: MessengerContext, peer?: string): Conversation {
  const conversation = createConversation(olga.id, context, peer);
  stops.push(conversation.start(), conversation.look());
  return conversation;
}

/**
 * Texts in reading order, with the newest last, including what still waits in the outbox. The
 * reversal works on the mapped copy, not on the array in the store.
 */
const shown = ({ store }: Conversation) =>
  store
    .getState()
    .timeline.map(({ message, queued }) => (message ?? queued)!.payload.text)
    .reverse();

/**
 * Newest first, the opposite of shown. A queued entry has no message and gives undefined, so it
 * can't pass for a numbered one.
 */
const seqs = ({ store }: Conversation) =>
  store.getState().timeline.map(({ message }) => message?.seq);

/** Closes all screens. */
const leave = () =>
  stops
    .splice(0)
    .reverse()
    .forEach((stop) => stop());

/**
 * Both flags are needed: a cached page also ends loading, but sets offline, and a fresh state
 * isn't offline, but is loading. Together they mean that the server has answered.
 */
const loaded = (conversation: Conversation) =>
  eventually(() =>
    expect(conversation.store.getState()).toMatchObject({ loading: false, offline: false }),
  );

test('shows what was there without a network, and says so until the server answers', async () => {
  const context = await talk();
  await loaded(open(context));
  leave();

  // The context call alone is enough to fail a load: askServer throws its reason even if the
  // history has arrived.
  backend.trouble.add('offline', 2, 'messenger_context');
  const again = open(context);
  await eventually(() => expect(again.store.getState().error).toMatch(/^Не удалось обновить чат/));
  expect(shown(again)).toEqual(['Привет']);
  expect(again.store.getState()).toMatchObject({ offline: true, closed: false });
  backend.trouble.clear();
  await again.load();
  expect(again.store.getState()).toMatchObject({ offline: false, error: '' });
});

test('an own message keeps its place while others write, and shows once', async () => {
  const context = await talk();
  const conversation = open(context);
  await loaded(conversation);
  // Keeps 'Еду' in the outbox while Misha's message reaches the server.
  backend.trouble.add('offline', 1, 'messenger_send');
  await sendMessenger(olga.id, context, { v: 2, kind: 'text', text: 'Еду' });
  await eventually(() => expect(shown(conversation)).toEqual(['Привет', 'Еду']));
  await mishaWrites(context, 'Ты где?');
  await conversation.load();
  await passTime(15_000);
  await eventually(async () => expect(await messengerStorage.list(olga.id)).toEqual([]));
  await conversation.load();
  // On the server 'Ты где?' comes before 'Еду', which was sent later. The screen keeps the order
  // in which Olga saw them appear, and the confirmed message replaces the queued one instead of
  // joining it.
  expect(shown(conversation)).toEqual(['Привет', 'Еду', 'Ты где?']);
});

test('what comes beneath a photo is read once that has closed', async () => {
  const context = await talk();
  const conversation = open(context);
  await loaded(conversation);
  const lastRead = async () => (await fetchContext(olga.id, context)).last_read_seq;
  await eventually(async () => expect(await lastRead()).toBe(1));
  // While covered, markRead returns before it raises readSeq. Otherwise seq 2 would count as read
  // already and the later call would do nothing.
  const uncover = coverPages();
  await mishaWrites(context, 'Ты где?');
  await conversation.load();
  expect(shown(conversation)).toEqual(['Привет', 'Ты где?']);
  expect(await lastRead()).toBe(1);
  uncover();
  // The conversation isn't told when the cover goes, so someone has to ask again; the next load
  // would do it too.
  conversation.markNewestRead();
  await eventually(async () => expect(await lastRead()).toBe(2));
});

test('new messages wait aside while the rider reads much older ones', async () => {
  const context = await talk();
  const conversation = open(context);
  await loaded(conversation);
  // Anything from 80 points up counts as away from the newest message.
  conversation.setDistance(500);
  await fill(context, 60);
  await conversation.load();
  expect(shown(conversation)).toEqual(['Привет']);
  // The newest page holds seq 22 to 61 and the screen only seq 1. With 2 to 21 missing between
  // them, the page can't be joined and is held.
  expect(conversation.store.getState().held?.messages).toHaveLength(40);

  conversation.showHeld();
  expect(shown(conversation)).toHaveLength(40);
  expect(shown(conversation).at(-1)).toBe('Сообщение 61');
  // The cursor is 22, the oldest seq shown. Only 21 messages lie before it, less than a page of
  // 40, so no cursor remains.
  await conversation.loadMore();
  expect(shown(conversation).slice(0, 2)).toEqual(['Привет', 'Сообщение 2']);
  expect(conversation.store.getState().nextCursor).toBeNull();
});

test('a chat scrolls back without a network, and the newest messages join it later', async () => {
  const context = await talk();
  await fill(context, 90);
  const first = open(context);
  await loaded(first);
  // The 91 messages come as 40, 40 and 11, and fetching them leaves them on the device for the
  // second opening.
  await first.loadMore();
  await first.loadMore();
  expect(seqs(first)).toHaveLength(91);
  leave();

  backend.trouble.add('offline', Infinity);
  const again = open(context);
  await eventually(() => expect(again.store.getState().error).toMatch(/^Не удалось обновить/));
  again.setDistance(900);
  await again.loadMore();
  await again.loadMore();
  expect(seqs(again)).toHaveLength(91);
  backend.trouble.clear();
  await mishaWrites(context, 'Вы где?');
  await again.load();
  // The newest page is now seq 53 to 92 and overlaps what shows, so it joins at once, though the
  // rider is 900 points away. Only a gap makes messages wait.
  expect(seqs(again)).toHaveLength(92);
  expect(again.store.getState().held).toBeNull();
});

test('an old own message isn’t shown among the newest ones', async () => {
  const context = await talk();
  await loaded(open(context));
  leave();
  await sendMessenger(olga.id, context, { v: 2, kind: 'text', text: 'Моё' });
  await eventually(async () => expect(await messengerStorage.list(olga.id)).toEqual([]));
  await fill(context, 60);
  // The second opening starts from what the first one left on the device. Olga's message has seq
  // 2, and the newest page runs from 62 down to 23, so it must stay out both times.
  for (let look = 0; look < 2; look += 1) {
    const conversation = open(context);
    await loaded(conversation);
    expect(seqs(conversation)).toEqual(Array.from({ length: 40 }, (_, at) => 62 - at));
    leave();
  }
});

test('a club chat comes back whole after a gap in the network, and what waited stands below', async () => {
  const context = await openClub();
  await fill(context, 45);
  const conversation = open(context);
  await loaded(conversation);
  await conversation.loadMore();
  expect(conversation.store.getState()).toMatchObject({ nextCursor: null });

  backend.trouble.add('offline', Infinity);
  const words = { v: 2, kind: 'text', text: 'Застряла в лесу' } as const;
  // The store gets the item directly, without waiting for the outbox to be read.
  conversation.showWritten(await sendMessenger(olga.id, context, words));
  await conversation.load();
  // A club chat is emptied on any failure, since membership may have ended meanwhile. The queue
  // isn't part of what is cleared, so the written words survive to show again below.
  expect(conversation.store.getState()).toMatchObject({
    closed: true,
    offline: true,
    messages: [],
  });
  backend.trouble.clear();
  await conversation.load();
  expect(shown(conversation).slice(-2)).toEqual(['Сообщение 45', 'Застряла в лесу']);
  await conversation.loadMore();
  expect(shown(conversation)).toHaveLength(46);

  // Also in a screen that opens while the message waits, and once it has arrived.
  const again = open(context);
  await loaded(again);
  expect(shown(again).at(-1)).toBe('Застряла в лесу');
  await passTime(15_000);
  await eventually(async () => expect(await messengerStorage.list(olga.id)).toEqual([]));
  for (const screen of [conversation, again]) {
    await screen.load();
    expect(shown(screen).slice(-2)).toEqual(['Сообщение 45', 'Застряла в лесу']);
  }
});

test('what its author has deleted goes from the other phone, and stays away without a network', async () => {
  const context = await talk();
  await fill(context, 199);
  const screen = open(context);
  await loaded(screen);
  // Loops until no cursor is left, as a last page that is exactly full can still leave one: 200
  // messages are five pages of 40.
  while (screen.store.getState().nextCursor) await screen.loadMore();
  const take = async (id: string) => {
    const { error } = await misha.client.rpc('messenger_edit', {
      p_kind: 'direct',
      p_id: context.id,
      p_message_id: id,
      p_text: '',
      p_delete: true,
      p_expected_owner: misha.id,
    });
    if (error) throw error;
  };
  // Taken before the screen closes, because the ids are needed later. The list is newest first, so
  // the last two are seq 2 and seq 1.
  const { messages } = screen.store.getState();
  const oldest = ({ store }: Conversation) => store.getState().messages.at(-1)!;
  await take(messages.at(-1)!.id);
  // Beyond the newest page lie 160 messages, and a load refreshes at most 100 of them, going on
  // where the last one stopped. Two loads cover both parts, whichever comes first.
  await screen.load();
  await screen.load();
  expect(oldest(screen)).toMatchObject({ seq: 1, payload: { text: '' } });
  leave();

  // Deleted while the chat was closed: the page that the device has is looked at again.
  await take(messages.at(-2)!.id);
  // The online round has to store the deletion on the device, because the offline round can read
  // it nowhere else.
  for (const isOffline of [false, true]) {
    if (isOffline) backend.trouble.add('offline', Infinity);
    const again = open(context);
    await eventually(() => expect(again.store.getState().messages).toHaveLength(40));
    await eventually(() => expect(again.store.getState().loading).toBe(false));
    while (again.store.getState().nextCursor) await again.loadMore();
    // loadMore shows the device's page first and refreshes it without being awaited, so the
    // deleted words may still stand there for a moment.
    await eventually(() =>
      expect(again.store.getState().messages.slice(-2)).toMatchObject([
        { seq: 2, payload: { text: '' } },
        { seq: 1, payload: { text: '' } },
      ]),
    );
    leave();
  }
});

test('an own message goes below the newest ones, also from among old messages', async () => {
  const context = await talk();
  await fill(context, 90);
  const conversation = open(context);
  await loaded(conversation);
  const { rows } = await backend.db.query<{ id: string }>(
    `select id from public.dm_messages where conversation_id = $1 and seq = 20`,
    [context.id],
  );
  // An id that the answer doesn't contain leaves the shown messages alone and sets only an error.
  expect(await conversation.jump(randomUUID())).toBe(false);
  expect(await conversation.jump(rows[0]!.id)).toBe(true);
  expect(shown(conversation)).toContain('Сообщение 20');
  // Comes from the load that jump starts but doesn't await. The newest page, seq 52 to 91, doesn't
  // touch the neighbours of seq 20 and is held.
  await eventually(() => expect(conversation.store.getState().held).not.toBeNull());

  const item = await sendMessenger(olga.id, context, { v: 2, kind: 'text', text: 'Нашла' });
  // Moves the screen to the held page, so the new words stand below message 91 and not below the
  // neighbours of message 20.
  conversation.showWritten(item);
  expect(shown(conversation).at(-1)).toBe('Нашла');
  await eventually(async () => expect(await messengerStorage.list(olga.id)).toEqual([]));
  await conversation.load();
  expect(shown(conversation).slice(-2)).toEqual(['Сообщение 91', 'Нашла']);
});

test('reactions and deletions of others reach messages far above', async () => {
  const context = await talk();
  const conversation = open(context);
  await loaded(conversation);
  const [first] = conversation.store.getState().messages;
  conversation.merge([await toggleReaction(olga.id, first!, '🔥')]);
  expect(conversation.store.getState().messages[0]!.reactions).toEqual([
    { emoji: '🔥', userIds: [olga.id] },
  ]);
  // Passes the message as it is after the merge, with the reaction on it; the second toggle takes
  // it off again.
  conversation.merge([
    await toggleReaction(olga.id, conversation.store.getState().messages[0]!, '🔥'),
  ]);
  expect(conversation.store.getState().messages[0]!.reactions).toEqual([]);
  await expect(deleteMessage(olga.id, first!)).rejects.toHaveProperty(
    'message',
    'message_not_yours',
  );

  // Seq 1 to 40 fill one page exactly. Ten more move the newest page to 11 to 50, so Misha's
  // deletion of seq 1 can arrive only through the refresh of older messages.
  await fill(context, 39);
  await conversation.load();
  await fill(context, 10);
  await misha.client.rpc('messenger_edit', {
    p_kind: 'direct',
    p_id: context.id,
    p_message_id: first!.id,
    p_text: '',
    p_delete: true,
    p_expected_owner: misha.id,
  });
  await conversation.load();
  const messages = conversation.store.getState().messages;
  expect(messages).toHaveLength(50);
  expect(messages.at(-1)!.deleted_at).not.toBeNull();
});

test('the first words to a stranger lead to the conversation that they begin', async () => {
  const conversation = open({ kind: 'direct', id: '' }, misha.id);
  await loaded(conversation);
  const words = { v: 2, kind: 'text', text: 'Поедем?' } as const;
  await sendMessenger(olga.id, { kind: 'direct', id: '' }, words, [], misha.id);
  // The confirmed message carries the id of the new conversation, and hear takes it from there.
  await eventually(() => expect(conversation.store.getState().found).toMatch(/^[0-9a-f-]{36}$/));

  const { found } = conversation.store.getState();
  // This screen opened after that event, so it has to find the conversation by asking the server
  // about the peer.
  const second = open({ kind: 'direct', id: '' }, misha.id);
  await eventually(() => expect(second.store.getState().found).toBe(found));
});

test('a chat closes for those who have lost it', async () => {
  const context = await talk();
  const conversation = open(context);
  await loaded(conversation);
  backend.trouble.add('offline', Infinity, 'messenger_send');
  await sendMessenger(olga.id, context, { v: 2, kind: 'text', text: 'Пока' });
  // Waits until the attempt has failed, so that no send is under way when the conversation
  // disappears.
  await eventually(async () =>
    expect(await messengerStorage.list(olga.id)).toMatchObject([{ isOffline: true }]),
  );
  await backend.db.query('delete from public.dm_conversations where id = $1', [context.id]);
  await conversation.load();
  // Sending is still broken, so the outbox can be empty only because the lost chat was forgotten
  // on this device.
  await eventually(async () => expect(await messengerStorage.list(olga.id)).toEqual([]));
  expect(conversation.store.getState()).toMatchObject({
    closed: true,
    timeline: [],
    error: 'Доступ к чату закрыт.',
  });
});

test('a session that can’t be read closes nothing and deletes nothing', async () => {
  const context = await talk();
  const conversation = open(context);
  await loaded(conversation);
  await saveMessengerDraft(olga.id, context, 'Начало');
  // Ends the session while the messenger account stays set. The failed load must count as being
  // offline, not as lost access, which would wipe the messages and the chat's data on the device.
  await supabase.auth.signOut({ scope: 'local' });
  await conversation.load();
  expect(conversation.store.getState()).toMatchObject({ closed: false, offline: true });
  expect(shown(conversation)).toEqual(['Привет']);
  expect(await loadMessengerDraft(olga.id, context)).toBe('Начало');
});

/*
 * Calls the messenger's database functions as signed-in riders on a test backend and compares what
 * each side of a chat gets back. One backend serves all tests, while `olga` and `misha` are new
 * accounts before each of them, so counts and inboxes start from nothing. A test takes a chat from
 * `talk` or `createClub` and spreads its `p_kind` and `p_id` into the arguments of `write`,
 * `history` and `call`. Clubs, an outing, deleted accounts and the moderator's flag are set
 * straight through `backend.db`, past the functions under test.
 */
import { randomUUID } from 'node:crypto';

import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

let backend: TestBackend;
/**
 * Replaced before each test. `talk` reads both when it is called, so it can't be used outside a
 * test.
 */
let olga: TestRider;
let misha: TestRider;

beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  olga = await createChatter('Ольга');
  misha = await createChatter('Миша');
});

async function createChatter(name: string): Promise<TestRider> {
  const rider = await backend.createRider(name);
  await call(rider, 'chat_accept_terms', { p_version: '2026-09-06' });
  return rider;
}

/**
 * The client hands errors back as a value instead of throwing. Rethrown here with message and
 * code, they let a test expect a refusal with `rejects`, and a failed call in the middle of a test
 * can't pass unnoticed.
 */
async function call(rider: TestRider, name: string, args: object) {
  const { data, error } = await rider.client.rpc(name, args);
  if (error) throw Object.assign(new Error(error.message), { code: error.code });
  return data;
}

const text = (words: string) => ({ v: 2, kind: 'text', text: words });

/**
 * A fresh id makes a new message. Passing an id that was used before stands for a phone that
 * repeats its command.
 */
async function write(rider: TestRider, chat: object, payload: object, id: string = randomUUID()) {
  return call(rider, 'messenger_send', {
    ...chat,
    p_message_id: id,
    p_payload: payload,
    p_expected_owner: rider.id,
  });
}

/** Olga asks, Misha accepts. */
async function talk(): Promise<{ p_kind: 'direct'; p_id: string }> {
  // The opening words become the message with number 1, so the first `write` after `talk` gets 2.
  const first = { p_peer: misha.id, p_id: randomUUID(), p_body: 'Едем в субботу?' };
  const { conversation_id: id } = await call(olga, 'dm_send', {
    ...first,
    p_expected_owner: olga.id,
  });
  // Until this answer `messenger_send` refuses both sides with `dm_accept_required`.
  await call(misha, 'dm_decide', {
    p_conversation_id: id,
    p_action: 'accept',
    p_expected_owner: misha.id,
  });
  // Named like the parameters of the messenger functions, so that the object can be spread into a
  // call as it is.
  return { p_kind: 'direct', p_id: id };
}

/**
 * Written directly into the tables, without requests or invitations. Unlike `talk`, it leaves the
 * chat empty, so the first `write` gets number 1.
 */
async function createClub(owner: TestRider, ...members: TestRider[]) {
  const id = randomUUID();
  await backend.db.query(
    `insert into private.clubs (id, name, discipline, admission) values ($1, 'Болотоход', 'both', 'request')`,
    [id],
  );
  // The owner stands first: index 0 counts as false and gives 'owner', each later index gives
  // 'member'.
  for (const [index, rider] of [owner, ...members].entries()) {
    await backend.db.query('insert into private.club_members values ($1, $2, $3)', [
      id,
      rider.id,
      index ? 'member' : 'owner',
    ]);
  }
  return { p_kind: 'team', p_id: id };
}

/**
 * The answer has the newest message first; `more` adds or overrides arguments.
 */
const history = (rider: TestRider, chat: object, more = {}) =>
  call(rider, 'messenger_history', { ...chat, ...more });

test('a stranger is asked once, and talks after the answer', async () => {
  const ask = {
    p_peer: misha.id,
    p_id: randomUUID(),
    p_body: 'Привет!',
    p_expected_owner: olga.id,
  };
  const { conversation_id: id } = await call(olga, 'dm_send', ask);
  // The same `p_id` again leads to the same conversation. That no second message was stored shows
  // below, where Misha's unread count is 1.
  await expect(call(olga, 'dm_send', ask)).resolves.toEqual({ conversation_id: id });
  const chat = { p_kind: 'direct', p_id: id };
  await expect(write(olga, chat, text('Ау'))).rejects.toThrow('dm_accept_required');
  // The one who was asked can't answer with a message either; a decision has to come first.
  await expect(write(misha, chat, text('Кто это?'))).rejects.toThrow('dm_accept_required');
  await expect(call(misha, 'messenger_inbox', {})).resolves.toMatchObject([
    { kind: 'direct', id, title: 'Ольга', preview: 'Привет!', unread_count: 1, status: 'pending' },
  ]);

  const decide = (rider: TestRider, action: string) =>
    call(rider, 'dm_decide', {
      p_conversation_id: id,
      p_action: action,
      p_expected_owner: rider.id,
    });
  // The decision belongs to the one who was asked. Otherwise Olga could let herself in.
  await expect(decide(olga, 'accept')).rejects.toThrow('forbidden');
  await expect(decide(misha, 'reject')).resolves.toMatchObject({ status: 'rejected' });
  await expect(write(olga, chat, text('Ау'))).rejects.toThrow('dm_rejected');
  // A refusal isn't final: whoever refused may still accept later.
  await decide(misha, 'accept');
  await write(olga, chat, text('Ура'));
  // 'Привет!' has number 1 and 'Ура' number 2. The three refused messages in between have used up
  // no number.
  expect((await history(misha, chat)).map((m: { seq: number }) => m.seq)).toEqual([2, 1]);
});

test('a message arrives once, whatever happened to the answer', async () => {
  const chat = await talk();
  const id = randomUUID();
  const sent = await write(olga, chat, text('Буду в семь'), id);
  expect(sent).toMatchObject({ id, seq: 2, author: { name: 'Ольга' }, attachments: [] });
  // Equal to the first answer in all its fields, number included, so a phone that lost the answer
  // can simply send again.
  await expect(write(olga, chat, text('Буду в семь'), id)).resolves.toEqual(sent);
  // The phone was off for so long that the command has been forgotten.
  await backend.db.query('delete from private.commands');
  // Now the answer can't be taken from the stored command, yet it must not differ from the first
  // one.
  await expect(write(olga, chat, text('Буду в семь'), id)).resolves.toEqual(sent);
  // An id stays bound to its text and its author. A repeat that differs in either is refused and
  // leaves the stored message as it was.
  await expect(write(olga, chat, text('Буду в восемь'), id)).rejects.toThrow('message_id_conflict');
  await expect(write(misha, chat, text('Буду в семь'), id)).rejects.toThrow('message_id_conflict');
  // The opening words and one message, after five attempts with the same id.
  expect(await history(olga, chat)).toHaveLength(2);
});

test('deleted messages keep their place, and numbers have no gaps', async () => {
  const club = await createClub(olga, misha);
  const first = await write(olga, club, text('Раз'));
  // The reply names just the id; quote and author come back from the backend. After the deletion
  // below the quote reads 'Сообщение удалено', so the old words don't live on in replies.
  const second = await write(misha, club, { ...text('Два'), replyToId: first.id });
  expect(second.reply).toEqual({ id: first.id, text: 'Раз', author: 'Ольга' });
  const change = { ...club, p_message_id: first.id, p_expected_owner: olga.id };
  await call(olga, 'messenger_edit', { ...change, p_text: 'Раз-два' });
  // Deleting is an edit with `p_delete`. The row stays with an empty text, which is why number 1
  // is still in the history at the end.
  await call(olga, 'messenger_edit', { ...change, p_text: '', p_delete: true });
  // `p_expected_owner` is replaced with Misha's own id, so that the refusal comes from the
  // authorship and not from a mismatch of accounts.
  await expect(
    call(misha, 'messenger_edit', { ...change, p_text: 'Моё', p_expected_owner: misha.id }),
  ).rejects.toThrow('message_not_yours');
  // The club outlives its owner's account, and its numbering goes on: the next message gets 3.
  await backend.db.query('delete from auth.users where id = $1', [olga.id]);
  await write(misha, club, text('Три'));
  expect(await history(misha, club)).toMatchObject([
    { seq: 3, payload: { text: 'Три' } },
    { seq: 2, payload: { text: 'Два' }, reply: { text: 'Сообщение удалено' } },
    { seq: 1, payload: { text: '' }, author: { name: 'Аккаунт удалён' } },
  ]);
});

test('who wrote to a deleted account keeps their own words, and nothing of the other', async () => {
  const chat = await talk();
  const { id } = await write(misha, chat, text('Да, у моста'));
  // A reaction carries the id of its rider, so it is one more place where a deleted account could
  // remain. The emoji itself is expected to stay.
  await call(olga, 'messenger_react', {
    ...chat,
    p_message_id: id,
    p_emoji: '🔥',
    p_selected: true,
    p_expected_owner: olga.id,
  });
  await backend.db.query('delete from auth.users where id = $1', [olga.id]);

  const left = await history(misha, chat);
  expect(left).toMatchObject([
    { payload: { text: 'Да, у моста' }, reactions: [{ emoji: '🔥' }] },
    { payload: { text: '' }, author: { name: 'Аккаунт удалён' } },
  ]);
  const inbox = await call(misha, 'messenger_inbox', {});
  expect(inbox).toMatchObject([{ title: 'Аккаунт удалён', preview: 'Да, у моста' }]);
  const context = await call(misha, 'messenger_context', chat);
  expect(context).toMatchObject({ title: 'Аккаунт удалён', can_send: false, peer_id: null });
  // `toMatchObject` overlooks fields it wasn't given, such as `userIds` of a reaction. Searching
  // the whole answers as text finds the id or the name wherever they stand.
  expect(JSON.stringify([left, inbox, context])).not.toMatch(new RegExp(`${olga.id}|Ольга`));
  await expect(write(misha, chat, text('Ау?'))).rejects.toThrow('blocked');

  await backend.db.query('delete from auth.users where id = $1', [misha.id]);
  // A `select` without columns still gives one empty row per match, so an empty list means that
  // the conversation went with its last rider.
  const { rows } = await backend.db.query('select from public.dm_conversations where id = $1', [
    chat.p_id,
  ]);
  expect(rows).toEqual([]);
});

test('who has sent a message writes no more', async () => {
  const chat = await talk();
  await call(olga, 'messenger_typing', { ...chat, p_active: true });
  // Without `p_active` the call is used to ask who is typing. Olga never takes her mark back
  // herself; sending has to do it.
  expect(await call(misha, 'messenger_typing', chat)).toEqual([{ name: 'Ольга' }]);
  await write(olga, chat, text('Выезжаю'));
  expect(await call(misha, 'messenger_typing', chat)).toEqual([]);
});

test('reactions of two riders add up and can be taken back', async () => {
  const chat = await talk();
  const { id } = await write(olga, chat, text('Доехали!'));
  const react = (rider: TestRider, emoji: string, selected: boolean) =>
    call(rider, 'messenger_react', {
      ...chat,
      p_message_id: id,
      p_emoji: emoji,
      p_selected: selected,
      p_expected_owner: rider.id,
    });
  await react(misha, '🔥', true);
  await react(olga, '👍', true);
  await react(olga, '🔥', true);
  // `p_selected` states the wanted result and doesn't toggle: the repeat neither removes Olga nor
  // lists her twice.
  await expect(react(olga, '🔥', true)).resolves.toMatchObject({
    reactions: [
      { emoji: '🔥', userIds: [misha.id, olga.id] },
      { emoji: '👍', userIds: [olga.id] },
    ],
  });
  await react(misha, '🔥', false);
  // An emoji that has lost its last rider leaves the list instead of staying with nobody.
  await expect(react(olga, '🔥', false)).resolves.toMatchObject({
    reactions: [{ emoji: '👍', userIds: [olga.id] }],
  });
  await expect(react(olga, '💩', true)).rejects.toThrow('invalid_reaction');
});

test('nobody else reads or writes, and blocked riders can only look back', async () => {
  const chat = await talk();
  const stranger = await createChatter('Пётр');
  // 42501 is PostgreSQL's code for insufficient privilege.
  for (const name of ['messenger_context', 'messenger_history', 'messenger_typing']) {
    await expect(call(stranger, name, chat)).rejects.toMatchObject({
      code: '42501',
      message: 'forbidden',
    });
  }
  // Reading the table past the functions gives no error, just no rows.
  await expect(stranger.client.from('dm_messages').select()).resolves.toMatchObject({ data: [] });
  await expect(write(stranger, chat, text('Я тут'))).rejects.toThrow('forbidden');
  const { id } = await write(olga, chat, text('Ну и ладно'));
  await call(misha, 'rider_connection', {
    p_peer: olga.id,
    p_action: 'block',
    p_expected_owner: misha.id,
  });
  await expect(write(olga, chat, text('Эй'))).rejects.toThrow('blocked');
  const old = { ...chat, p_message_id: id, p_expected_owner: olga.id };
  await expect(call(olga, 'messenger_edit', { ...old, p_text: 'Эй' })).rejects.toThrow('blocked');
  await expect(
    call(olga, 'messenger_react', { ...old, p_emoji: '👎', p_selected: true }),
  ).rejects.toThrow('blocked');
  // Taking back one's own words is the one change still open to a blocked rider; new text and
  // reactions are refused above.
  await call(olga, 'messenger_edit', { ...old, p_text: '', p_delete: true });
  // Seen by Olga, who was blocked and didn't block, hence `blocked_by_me` is false. `peer_id`
  // remains, unlike after a deleted account, where it is null.
  await expect(call(olga, 'messenger_context', chat)).resolves.toMatchObject({
    can_send: false,
    blocked: true,
    blocked_by_me: false,
    peer_id: misha.id,
  });
});

test('a read mark only rises and empties the count', async () => {
  const club = await createClub(olga, misha);
  for (const words of ['Раз', 'Два', 'Три']) await write(olga, club, text(words));
  // The filter leaves out chats without unread messages, so a count of zero shows as an empty list
  // and not as `[0]`.
  const unread = async () =>
    (await call(misha, 'messenger_inbox', { p_filter: 'unread' })).map(
      (row: { unread_count: number }) => row.unread_count,
    );
  const read = (seq: number, more = {}) =>
    call(misha, 'messenger_read', { ...club, p_seq: seq, p_expected_owner: misha.id, ...more });
  expect(await unread()).toEqual([3]);
  await read(2);
  // Muting sends a lower number along. The mark stays at 2, so one of three messages is still
  // unread.
  await read(0, { p_muted: true });
  expect(await unread()).toEqual([1]);
  // A number beyond the end counts as the last message: the mark becomes 3, not 1000. Otherwise
  // messages still to come would count as read.
  await read(1000);
  expect(await unread()).toEqual([]);
  await expect(call(misha, 'messenger_context', club)).resolves.toMatchObject({
    muted: true,
    last_read_seq: 3,
    title: 'Болотоход',
  });
  await write(olga, club, text('Четыре'));
  // The list must match in length too: three messages have made a single entry, which carries the
  // latest words.
  const { data: inbox } = await misha.client.rpc('social_notification_inbox');
  // Muted, he hears of no more, and has seen what came before.
  expect(inbox).toMatchObject([{ body: 'Ольга: Три', read_at: expect.any(String) }]);
});

test('an author who also rides along has read nothing by it', async () => {
  const event = randomUUID();
  await backend.db.query(
    `insert into public.social_events (id, author_id, kind, audience, title, region, city, meeting_area,
       starts_at, duration_minutes, timezone, discipline, experiences, pace, terrain)
     values ($1, $2, 'ride', 'everyone', 'К озеру', 'Карелия', 'Сортавала', 'Заправка',
       now() + interval '1 day', 60, 'Europe/Moscow', 'enduro', '{beginner}', 'Спокойный', 'Лес')`,
    [event, olga.id],
  );
  const go = (rider: TestRider) =>
    call(rider, 'calendar_set_going', { p_kind: 'event', p_id: event, p_going: true });
  const chat = { p_kind: 'event', p_id: event };
  await go(misha);
  for (const words of ['Где встречаемся?', 'Во сколько?']) await write(misha, chat, text(words));
  // Olga joins after both messages were written. If joining moved her read mark to the end, the
  // count would be 0 instead of 2.
  await go(olga);
  expect(await call(olga, 'messenger_inbox', {})).toMatchObject([{ id: event, unread_count: 2 }]);
});

test('a moderator takes a reported message away', async () => {
  const chat = await talk();
  const { id } = await write(olga, chat, text('Гадость'));
  // Misha both reports and decides, so one account is enough here.
  await backend.db.query(
    'update private.community_members set is_moderator = true where profile_id = $1',
    [misha.id],
  );
  const report = await call(misha, 'chat_report', {
    p_target_type: 'dm_message',
    p_target_id: id,
    p_reason: 'harassment',
  });
  const args = { p_report_id: report, p_action: 'remove_content', p_note: '' };
  await call(misha, 'chat_moderate', args);
  // The message keeps its place and loses its text, as when its author deletes it.
  expect((await history(olga, chat))[0]).toMatchObject({ id, payload: { text: '' } });
});

test('the inbox is read page by page, each chat once', async () => {
  for (let index = 0; index < 33; index += 1) await createClub(olga);
  const first = await call(olga, 'messenger_inbox', {});
  // Time, kind and id of the last row together mark where the next page begins, so chats of the
  // same time can still be told apart.
  const last = first.at(-1);
  const second = await call(olga, 'messenger_inbox', {
    p_before_at: last.updated_at,
    p_before_kind: last.kind,
    p_before_id: last.id,
  });
  const ids = [...first, ...second].map((row: { id: string }) => row.id);
  // 33 clubs give a full page of 30 and a rest of 3. The set has 33 ids only if no chat is
  // repeated or lost between the pages. Clubs without messages are listed too.
  expect([first.length, second.length, new Set(ids).size]).toEqual([30, 3, 33]);
});

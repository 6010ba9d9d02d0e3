/*
 * Runs the support chat end to end, from composer through queue, runtime and requests to a test
 * backend whose database the tests query directly. One backend serves the whole run, while each
 * test gets a new signed-in rider and a freshly written photo to pick. `openChat` starts a
 * conversation and a composer as a screen would; `startRuntime` stays separate, so that a test can
 * write messages before it. Trouble is set on the backend ahead of the step it should hit, and
 * results are polled with `eventually`, since loads and draft saves run unawaited.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { supabase } from '@/lib/backend/client';
import * as cache from '@/lib/messaging/messagesCache';
import { purgeMessagingAccount } from '@/lib/messaging/messagesDatabase';
import { deletePath, documentDirectory, listFiles, writeBase64 } from '@/lib/platform/files';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { eventually } from '@/test/eventually';
import { setImages } from '@/test/platform/images';

import { supportSummary } from './supportApi';
import { cachedSupport, cacheSupport } from './supportCache';
import { createSupportComposer } from './supportComposer';
import { createSupportConversation } from './supportConversation';
import { keepSupportPhoto } from './supportPhotos';
import { supportQueue } from './supportQueue';
import { refreshSupport, startSupportRuntime, useSupportState } from './supportRuntime';

const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const PICKED = 'file:///picked.png';

let backend: TestBackend;
let rider: TestRider;
/**
 * What the running test must still stop. It is emptied with `splice` as the functions are called,
 * so a test can close its chat halfway and `afterEach` won't stop it a second time.
 */
const stops: (() => void)[] = [];

beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
// The queue, the drafts and the photo folder are keyed by rider id, so a new rider keeps tests
// apart. The photo is written again because one test overwrites it with other bytes.
beforeEach(async () => {
  rider = await backend.createRider('Миша');
  await supabase.auth.setSession(rider.session);
  setSocialAuthIdentity(rider.id);
  await writeBase64(PICKED, PIXEL);
  setImages({ picked: { uri: PICKED, width: 1, height: 1, mime: 'image/png' } });
});
afterEach(() => {
  backend.trouble.clear();
  for (const stop of stops.splice(0)) stop();
});

/** The rider opens the chat. */
async function openChat() {
  const conversation = createSupportConversation(rider.id);
  const composer = createSupportComposer(rider.id);
  const close = [conversation.start(), composer.start(), conversation.focus()];
  stops.push(() => close.forEach((stop) => stop()));
  // `setText` and `pickPhoto` return silently while the composer is busy, and it starts out busy
  // reading the draft. Without this wait the first words of a test could be dropped.
  await eventually(() => expect(composer.store.getState().busy).toBeNull());
  const write = async (text: string) => {
    composer.setText(text);
    await composer.send(conversation);
  };
  return { conversation, composer, write, state: conversation.store.getState };
}
const startRuntime = () => void stops.push(startSupportRuntime(rider.id));

async function arrived(): Promise<string[]> {
  const { rows } = await backend.db.query<{ body: string }>(
    'select body from private.support_messages where profile_id = $1 order by created_at',
    [rider.id],
  );
  return rows.map(({ body }) => body);
}
const answer = (text: string) =>
  backend.db.query('select public.support_answer($1, $2)', [rider.id, text]);

test('what is written without a network arrives once, in order, with its photo', async () => {
  // Set before the chat opens, so that its very first load fails and leaves the error awaited
  // below.
  backend.trouble.add('offline', 100, 'app-support');
  const { composer, write, state } = await openChat();
  await eventually(() => expect(state().error).toMatch(/^Нет соединения с поддержкой/));
  startRuntime();
  await write('Первое');
  await composer.pickPhoto();
  await write('С фото');
  // A missing network gives status 0, which isn't a refusal: the messages stay queued with
  // `failed` false and may be tried again.
  expect(state().queued).toMatchObject([{ text: 'Первое' }, { text: 'С фото', failed: false }]);

  backend.trouble.clear();
  // The first message arrives, its answer doesn't.
  backend.trouble.add('lost', 1, 'app-support/messages');
  refreshSupport();
  await eventually(async () => expect(await arrived()).toEqual(['Первое']));
  await eventually(async () => {
    refreshSupport();
    expect(await supportQueue(rider.id)).toEqual([]);
  });
  // The first message was stored although its answer got lost, so it stayed queued and was sent
  // again. Both attempts carry the same `clientMessageId`, and the exact list proves that no
  // second row came of it.
  expect(await arrived()).toEqual(['Первое', 'С фото']);
  expect(state().confirmations).toMatchObject([
    { text: 'С фото', attachmentId: expect.any(String) },
    { text: 'Первое' },
  ]);
  expect(await listFiles(`${documentDirectory}support/${rider.id}`)).toEqual([]);
});

test('a message that is refused, or has lost its photo, stops none behind it', async () => {
  const { composer, write, conversation, state } = await openChat();
  await composer.pickPhoto();
  // The file goes while the draft still names it. The upload then finds a size of 0 and throws
  // status 410, which counts as a refusal: the item is kept as failed and the loop goes on to the
  // next one.
  await deletePath(composer.store.getState().photo!.uri);
  await write('Без фото');
  await write('Следом');
  startRuntime();
  await eventually(async () => expect(await arrived()).toEqual(['Следом']));
  await eventually(() => expect(state().queued).toHaveLength(1));
  expect(state().queued[0]).toMatchObject({
    failed: true,
    error: 'Фото пропало с устройства. Отправьте его ещё раз',
  });
  await conversation.discard(state().queued[0]!);
  expect(await supportQueue(rider.id)).toEqual([]);
});

test('the chat opens with what was saved, and all older pages follow without a network', async () => {
  for (let number = 1; number <= 35; number += 1) await answer(`Ответ ${number}`);
  const first = await openChat();
  await eventually(() => expect(first.state().messages).toHaveLength(30));
  first.conversation.loadEarlier();
  await eventually(() => expect(first.state().messages).toHaveLength(35));
  // Shifts the pages by one. The head held answers 35 to 6 and the older page 5 to 1; the new head
  // holds 36 to 7, which leaves 6 in neither. The bridge that `cacheSupportPage` stores under the
  // new cursor has to close that gap.
  await answer('Ответ 36');
  first.conversation.reload();
  await eventually(() => expect(first.state().messages).toHaveLength(36));
  stops.splice(0).forEach((stop) => stop());

  backend.trouble.add('offline', 100, 'app-support');
  const { conversation, state } = await openChat();
  await eventually(() => expect(state()).toMatchObject({ isSaved: true, loading: null }));
  expect(state().messages[0]!.text).toBe('Ответ 36');
  // Each older page must come from the cache, as requests fail by now. The wait for more messages
  // also keeps the next call from being dropped while a load is running.
  while (state().nextCursor) {
    const { length } = state().messages;
    conversation.loadEarlier();
    await eventually(() => expect(state().messages.length).toBeGreaterThan(length));
  }
  expect(state().messages).toHaveLength(36);
});

test('messages that belong to no page are kept, the newest 500 of them', async () => {
  const message = (number: number) => ({
    id: `m${number}`,
    clientMessageId: null,
    direction: 'outgoing' as const,
    text: `№ ${number}`,
    createdAt: new Date(number * 1000).toISOString(),
    attachmentId: null,
  });
  // Numbers 0 to 498 here and two more below make 501 messages, one above the limit. The oldest,
  // `m0`, has to go, which leaves `m501` first and `m1` last.
  await cacheSupport(
    rider.id,
    Array.from({ length: 499 }, (_, number) => message(number)),
  );
  await cacheSupport(rider.id, [message(500), message(501)]);
  const known = (await cachedSupport(rider.id))!.map(({ id }) => id);
  expect([known.length, known[0], known.at(-1)]).toEqual([500, 'm501', 'm1']);
});

test('more news than a page holds waits while the rider reads older messages', async () => {
  await answer('Старое');
  const { conversation, state } = await openChat();
  await eventually(() => expect(state().messages).toHaveLength(1));
  // Has to come before the reload, because `show` hands this flag to `joinNewest` when the page
  // arrives.
  conversation.setAtEnd(false);
  for (let number = 1; number <= 31; number += 1) await answer(`Новое ${number}`);
  conversation.reload();
  await eventually(() => expect(state().held).not.toBeNull());
  expect(state().messages).toHaveLength(1);
  conversation.showHeld();
  // Of 32 messages the held page has the newest 30, from 31 down to 2. Its cursor is therefore set
  // and leads to the two older ones.
  expect(state()).toMatchObject({ held: null, nextCursor: expect.any(String) });
  expect(state().messages[0]!.text).toBe('Новое 31');
});

test('what the rider has seen is read, and the header knows', async () => {
  await answer('Готово');
  startRuntime();
  await eventually(() => expect(useSupportState.getState().summary?.unreadCount).toBe(1));
  const { conversation, state } = await openChat();
  await eventually(() => expect(state().messages).toHaveLength(1));
  // An answer from the team has the direction "outgoing", the only one that `setSeen` reports.
  // Once the service has accepted it, `markSeen` refreshes the summary that the header reads.
  conversation.setSeen(state().messages);
  await eventually(() => expect(useSupportState.getState().summary?.unreadCount).toBe(0));
});

test('a draft comes back with its photo, and an old one as plain text', async () => {
  const { composer } = await openChat();
  await composer.pickPhoto();
  composer.setText('Не дописа');
  const { photo } = composer.store.getState();
  const again = await openChat();
  expect(again.composer.store.getState()).toMatchObject({ text: 'Не дописа', photo });
  // The new photo takes the place of the old one, file and all.
  await again.composer.pickPhoto();
  expect(await listFiles(`${documentDirectory}support/${rider.id}`)).toHaveLength(1);
  await again.write('Дописал');
  // `send` clears the fields without saving a draft itself, so this checks that queueing the
  // message has also emptied the stored one.
  expect(await cache.getDraft(rider.id, 'support')).toBe('');
  await cache.saveDraft(rider.id, 'support', 'Просто текст');
  expect((await openChat()).composer.store.getState()).toMatchObject({
    text: 'Просто текст',
    photo: null,
  });
});

test('a draft that the phone refuses is stored at the next attempt', async () => {
  const { composer } = await openChat();
  const problem = () => composer.store.getState().problem;
  jest.spyOn(cache, 'saveDraft').mockRejectedValueOnce(new Error('disk full'));
  composer.setText('Карта пропала');
  await eventually(() => expect(problem()).toMatch(/^Черновик не сохранён/));
  // Nothing is being read or picked, so `retry` saves the current text again. The mock rejects
  // only once; the save that succeeds clears the problem.
  composer.retry();
  await eventually(() => expect(problem()).toBe(''));
  expect(await cache.getDraft(rider.id, 'support')).toContain('Карта пропала');
});

test('nothing of an account is sent or shown after it has gone', async () => {
  backend.trouble.add('offline', 1, 'app-support');
  const { write, state } = await openChat();
  startRuntime();
  await write('Моё');
  // Started while the account is still there and awaited after it has gone: the account check
  // inside the request must turn it into a 401, whatever the backend answers.
  const late = supportSummary(rider.id);
  setSocialAuthIdentity(null);
  await expect(late).rejects.toMatchObject({ status: 401 });
  expect(useSupportState.getState()).toMatchObject({ owner: null, summary: null });
  refreshSupport();
  await purgeMessagingAccount(rider.id);
  expect([await supportQueue(rider.id), state().messages]).toEqual([[], []]);
});

// The size limit is inclusive: 5 × 1024 × 1024 = 5,242,880 bytes pass and one more is refused, as
// is an empty file. The last column is the expected refusal, or null when the photo is kept.
test.each([
  ['image/heic', 10, 'Выберите JPEG, PNG или WebP'],
  ['image/png', 0, 'Выберите фото до 5 МБ'],
  ['image/png', 5_242_881, 'Выберите фото до 5 МБ'],
  ['image/png', 5_242_880, null],
])('a photo of type %s with %i bytes: %s', async (mime, bytes, refusal) => {
  await writeBase64(PICKED, Buffer.alloc(bytes).toString('base64'));
  const kept = keepSupportPhoto(rider.id, PICKED, mime);
  if (refusal) await expect(kept).rejects.toThrow(refusal);
  else await expect(kept).resolves.toMatchObject({ mime });
});

test('an expired session is renewed once, and a page that is no answer counts as no network', async () => {
  const realFetch = globalThis.fetch;
  // Handed out first, one per support request; once the list is empty, requests reach the real
  // backend. Other calls, such as the session renewal, pass through uncounted.
  const answers = [new Response('{}', { status: 401 })];
  let asked = 0;
  globalThis.fetch = async (input, init) => {
    if (!String(input).includes('app-support')) return realFetch(input, init);
    asked += 1;
    return answers.shift() ?? realFetch(input, init);
  };
  await expect(supportSummary(rider.id)).resolves.toMatchObject({ unreadCount: 0 });
  // One request for the 401 and one with the renewed session.
  expect(asked).toBe(2);
  // HTML can't be parsed as JSON, so the 502 is reported as status 0, like a missing network, and
  // a queued message would be kept for later.
  answers.push(new Response('<h1>Bad gateway</h1>', { status: 502 }));
  await expect(supportSummary(rider.id)).rejects.toMatchObject({ status: 0 });
  // This one is valid JSON, so its status survives. Its `error` isn't a string, and the general
  // text takes its place.
  answers.push(new Response('{"error": 5}', { status: 403 }));
  await expect(supportSummary(rider.id)).rejects.toMatchObject({
    status: 403,
    message: 'Не удалось связаться с поддержкой',
  });
  globalThis.fetch = realFetch;
});

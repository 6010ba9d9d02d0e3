/*
 * Exercises the message editor together with the real draft cache, outbox and conversation store,
 * against a test backend. Most tests start a step without waiting for it, change the field
 * meanwhile, and then check both the editor's state and what the device has kept. Failures come
 * from spies that reject a single call, or from trouble set on a backend call. Each test gets a
 * new rider, so drafts and queued messages of one test don't show up in the next.
 */
import { randomUUID } from 'node:crypto';

import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { eventually } from '@/test/eventually';
import { fileExists, writeText } from '@/test/platform/files';
import { signIn } from '@/test/signIn';

import { createConversation } from './conversation';
import { persistMedia } from './localMedia';
import { deleteMessage } from './messageCommands';
import type { MessengerContext } from './messagePayload';
import * as cache from './messagesCache';
import { createMessageEditor, type MessageEditor } from './messageEditor';
import { messagingSendError } from './messagingErrors';
import {
  forgetChat,
  loadMessengerDraft,
  saveMessengerDraft,
  sendMessenger,
  setMessengerAccount,
} from './messenger';
import * as outbox from './outbox';
import { messengerStorage, type MediaFile } from './outbox';

const MISHA = '5eed0000-0000-4000-8000-000000000002';
const NOWHERE: MessengerContext = { kind: 'direct', id: '' };

let backend: TestBackend;
let olga: TestRider;
const stops: (() => void)[] = [];

beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  olga = await backend.createRider('Ольга');
  await olga.client.rpc('chat_accept_terms', { p_version: '2026-09-06' });
  await signIn(olga);
  setMessengerAccount(olga.id);
});
afterEach(() => {
  // Editors and conversations stop before the trouble is cleared and the account is taken away, so
  // they don't react to either.
  for (const stop of stops.splice(0)) stop();
  // Some tests add trouble with no end to it, which would otherwise last into the next one.
  backend.trouble.clear();
  setMessengerAccount(null);
});

const open = (context: MessengerContext): MessageEditor => {
  const editor = createMessageEditor(olga.id, context);
  stops.push(editor.start());
  return editor;
};
/**
 * Null until the draft has been read, then a string, which is empty when there is no draft.
 */
const text = (editor: MessageEditor) => editor.store.getState().text;
const somewhere = (): MessengerContext => ({ kind: 'direct', id: randomUUID() });

test('words for somebody new go on in the conversation that has begun', async () => {
  await saveMessengerDraft(olga.id, NOWHERE, 'И ещё: во сколько?', MISHA);
  const chat = somewhere();
  const editor = open(chat);
  // The chat's other rider isn't known yet, so the draft kept for Миша can't be matched to it and
  // the field opens empty.
  await eventually(() => expect(text(editor)).toBe(''));
  // The saved context names the peer, which is what lets the second read() find the words written
  // before the conversation existed.
  await cache.saveCache(olga.id, `messenger-context:direct:${chat.id}`, { peer_id: MISHA });
  editor.read();
  await eventually(() => expect(text(editor)).toBe('И ещё: во сколько?'));
});

test('what the device refuses is done again', async () => {
  const chat = somewhere();
  // Only the next call is refused, so retry() reaches the real cache.
  jest.spyOn(cache, 'getDraft').mockRejectedValueOnce(new Error('disk I/O error'));
  const editor = open(chat);
  const problem = () => editor.store.getState().problem;
  await eventually(() => expect(problem()).toBe('Не удалось прочитать черновик.'));
  // Null rather than an empty string keeps a draft that couldn't be read apart from one that isn't
  // there.
  expect(text(editor)).toBeNull();
  editor.retry();
  await eventually(() => expect([text(editor), problem()]).toEqual(['', '']));

  jest.spyOn(cache, 'saveDraft').mockRejectedValueOnce(new Error('disk full'));
  editor.write('Буду в семь');
  await eventually(() => expect(problem()).toMatch(/^Черновик не сохранён/));
  // The same retry() now repeats the save, since that is what failed last.
  editor.retry();
  await eventually(() => expect(problem()).toBe(''));
  expect(await loadMessengerDraft(olga.id, chat)).toBe('Буду в семь');

  jest.spyOn(cache, 'saveDraft').mockRejectedValueOnce(new Error('disk full'));
  editor.write('Буду в восемь');
  await eventually(() => expect(problem()).toMatch(/^Черновик не сохранён/));
  // Sending also settles a failed save: the problem goes without a retry.
  await editor.send(createConversation(olga.id, chat), null);
  expect(problem()).toBe('');
});

async function record(): Promise<MediaFile> {
  await writeText('file:///recorded.m4a', 'voice');
  // The result points to the copy in the account's own folder, so later checks on its uri tell
  // whether the editor or the outbox has deleted it.
  return persistMedia(olga.id, 'file:///recorded.m4a', 'audio', 'audio/mp4');
}

/** Olga's own club. */
async function openClub() {
  const context: MessengerContext = { kind: 'team', id: randomUUID() };
  await backend.db.query(
    `insert into private.clubs (id, name, discipline, admission) values ($1, 'Лесные', 'enduro', 'invite')`,
    [context.id],
  );
  await backend.db.query(
    `insert into private.club_members (club_id, profile_id, role) values ($1, $2, 'owner')`,
    [context.id, olga.id],
  );
  const conversation = createConversation(olga.id, context);
  stops.push(conversation.start());
  const editor = open(context);
  // Waits for the empty draft to be read, so that a test's first words aren't written into a field
  // that is still loading.
  await eventually(() => expect(text(editor)).toBe(''));
  const say = async (words: string) => {
    editor.write(words);
    await editor.send(conversation, null);
    const find = () => conversation.store.getState().confirmed[0];
    // The latest message stands first in confirmed, so waiting for these words at index 0 also
    // works when the club already has others.
    await eventually(() => expect(find()?.payload.text).toBe(words));
    return find()!;
  };
  return { context, conversation, editor, say };
}

test('a message takes along what stood in the field, and leaves what is typed meanwhile', async () => {
  const { context, conversation, editor } = await openClub();
  editor.write('Выезжаю');
  const late = loadMessengerDraft(olga.id, context);
  // The next read of the draft gets the answer of one begun before the send. It may still hold the
  // old words, and must not put them over what is typed later.
  jest.spyOn(cache, 'getDraft').mockReturnValueOnce(late);
  // Not awaited on purpose: the next words have to be typed while the send is under way.
  const sending = editor.send(conversation, null);
  editor.write('Ждите');
  editor.read();
  await sending;
  expect(text(editor)).toBe('Ждите');
  expect(conversation.store.getState().queued).toMatchObject([{ payload: { text: 'Выезжаю' } }]);
  expect(await loadMessengerDraft(olga.id, context)).toBe('Ждите');
});

test('the field gets back what the device can’t queue', async () => {
  const { context, conversation, editor } = await openClub();
  const voice = await record();
  await editor.attach({ files: [voice] });
  editor.write('Слушайте');
  jest.spyOn(outbox, 'enqueueMessenger').mockRejectedValueOnce(new Error('disk full'));
  const sending = editor.send(conversation, null);
  // The field was emptied when the send began, so this is typed into an empty one. The refused
  // words return in front of it: "Слушайте" and ", все" make "Слушайте, все".
  editor.write(', все');
  await expect(sending).rejects.toThrow('disk full');
  expect(editor.store.getState()).toMatchObject({
    text: 'Слушайте, все',
    attached: { files: [{ id: voice.id }] },
  });
  // The joined words are saved as the draft too, not just shown.
  expect(await loadMessengerDraft(olga.id, context)).toBe('Слушайте, все');
});

test('a photo that is taken off the field while its message is kept still goes', async () => {
  const { conversation, editor } = await openClub();
  const voice = await record();
  await editor.attach({ files: [voice] });
  // The upload can't be registered, so the message stays in the outbox where the test can look at
  // it.
  backend.trouble.add('offline', Infinity, 'messenger_media_register');
  const sending = editor.send(conversation, null);
  // Takes the recording off the field while the message is being queued. From then on the file
  // belongs to the message, so it must not be deleted with the attachment.
  await editor.attach({});
  await sending;
  expect(await messengerStorage.list(olga.id)).toMatchObject([{ files: [{ id: voice.id }] }]);
  expect(await fileExists(voice.uri)).toBe(true);
});

test('a correction that has arrived ends itself only, and says when there is nothing to correct', async () => {
  const { conversation, editor, say } = await openClub();
  // The items are awaited in order, so Альфа has arrived before Бета is written.
  const [first, second] = [await say('Альфа'), await say('Бета')];
  editor.write('Новое');
  // From here write() changes the correction, and Новое waits untouched beneath it.
  editor.beginEdit(first);
  editor.write('Альфа 2');
  const saving = editor.send(conversation, null);
  // Another correction begins before the first has been saved. When the first arrives it must
  // close only itself, or Бета 2 would be lost.
  editor.beginEdit(second);
  editor.write('Бета 2');
  await saving;
  expect(editor.store.getState()).toMatchObject({ edit: { text: 'Бета 2' }, text: 'Новое' });

  // Deleted past the editor, which still holds its correction, so the server refuses the edit.
  await deleteMessage(olga.id, second);
  // If the send went through, failure would be undefined and the next check would fail.
  const failure = await editor.send(conversation, null).catch(messagingSendError);
  expect(failure).toBe('Сообщение уже удалено, изменить его нельзя.');
  // The typed correction is kept after the refusal, and the editor is no longer busy.
  expect(editor.store.getState()).toMatchObject({ edit: { text: 'Бета 2' }, busy: null });
});

test('nothing that wasn’t sent outlives a chat that the rider has left', async () => {
  const { context, editor } = await openClub();
  backend.trouble.add('offline', Infinity, 'messenger_send');
  await sendMessenger(olga.id, context, { v: 2, kind: 'text', text: 'Пока' });
  editor.write('И ещё');
  const voice = await record();
  await editor.attach({ files: [voice] });
  // The attempt has to fail first, so that forgetChat() meets a message that is waiting and not
  // one on its way.
  await eventually(async () =>
    expect(await messengerStorage.list(olga.id)).toMatchObject([{ isOffline: true }]),
  );
  await forgetChat(olga.id, context);
  expect(await messengerStorage.list(olga.id)).toEqual([]);
  // Both the open field and the saved draft are emptied; either one left alone could bring the
  // words back.
  expect([text(editor), await loadMessengerDraft(olga.id, context)]).toEqual(['', '']);
  expect([editor.store.getState().attached, await fileExists(voice.uri)]).toEqual([
    { files: [], point: null },
    false,
  ]);
});

test('a refusal tells that the rider has been removed from a chat', async () => {
  const { context, editor } = await openClub();
  // The membership goes straight from the database, so the app first learns of it when the server
  // refuses the message.
  await backend.db.query('delete from private.club_members where profile_id = $1', [olga.id]);
  editor.write('И ещё');
  // This resolves although the message will be refused; the refusal comes later and clears both
  // the field and the outbox, hence the waiting below.
  await sendMessenger(olga.id, context, { v: 2, kind: 'text', text: 'Подождите' });
  await eventually(() => expect(text(editor)).toBe(''));
  await eventually(async () => expect(await messengerStorage.list(olga.id)).toEqual([]));
});

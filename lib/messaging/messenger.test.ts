/*
 * Runs the messenger against a test backend: messages enter through `sendMessenger`, wait in the
 * outbox of a simulated device and are read back from the server's history. `backend.trouble`
 * breaks requests at chosen places, to show that nothing gets lost, doubled or out of order. Each
 * test has two new riders and a new club, while the device and the backend serve the whole file.
 * Sending goes on in the background, so the tests poll with `eventually` and move the clock over
 * the waits between attempts.
 */
import { randomUUID } from 'node:crypto';

import { supabase } from '@/lib/backend/client';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice, restartApp } from '@/test/device';
import { eventually } from '@/test/eventually';
import { passTime, wallTime } from '@/test/platform/clock';
import * as files from '@/test/platform/files';
import { setNetwork } from '@/test/platform/network';
import { signIn } from '@/test/signIn';
import { holdAnswers } from '@/test/silentServer';

import { decideConversation, findConversation } from './directMessages';
import { persistMedia, purgeLocalMedia } from './localMedia';
import type { MessagePayload, MessengerContext } from './messagePayload';
import { getDraft, readCache, saveCache } from './messagesCache';
import { purgeMessagingAccount } from './messagesDatabase';
import {
  discardMessenger,
  flushMessenger,
  loadMessengerDraft,
  markMessengerRead,
  retryMessenger,
  saveMessengerDraft,
  sendMessenger,
  setMessengerAccount,
} from './messenger';
import {
  cachedHistory,
  fetchContext,
  fetchHistory,
  fetchInbox,
  mediaURL,
  messengerRPC,
} from './messengerApi';
import { messengerStorage, type MediaFile } from './outbox';
import { playbackFile } from './playbackFiles';

let backend: TestBackend;
let olga: TestRider;
let misha: TestRider;
let club: MessengerContext;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(async () => {
  olga = await createChatter('Ольга');
  misha = await createChatter('Миша');
  club = { kind: 'team', id: await createClub(olga, misha) };
  await enter(olga);
});
// Troubles set to `Infinity` would otherwise spoil the setup of the next test, and an account left
// in place would go on flushing every 15 seconds.
afterEach(() => {
  backend.trouble.clear();
  setMessengerAccount(null);
});

async function createChatter(name: string): Promise<TestRider> {
  const rider = await backend.createRider(name);
  await rider.client.rpc('chat_accept_terms', { p_version: '2026-09-06' });
  return rider;
}

/**
 * Writes the club and both memberships straight into the tables, so nobody has to ask for
 * admission and be let in first.
 */
async function createClub(owner: TestRider, member: TestRider): Promise<string> {
  const id = randomUUID();
  await backend.db.query(
    `insert into private.clubs (id, name, discipline, admission) values ($1, 'Болотоход', 'both', 'request')`,
    [id],
  );
  await backend.db.query(
    `insert into private.club_members (club_id, profile_id, role) values ($1, $2, 'owner'), ($1, $3, 'member')`,
    [id, owner.id, member.id],
  );
  return id;
}

/**
 * The session comes first, because `setMessengerAccount` starts a flush at once. The awaited flush
 * also waits for the import of older queues, so a test doesn't begin in the middle of it.
 */
async function enter(rider: TestRider): Promise<void> {
  await signIn(rider);
  setMessengerAccount(rider.id);
  await flushMessenger();
}

const text = (words: string): MessagePayload => ({ v: 2, kind: 'text', text: words });
/**
 * Looks at Olga's outbox even while Misha is signed in, which the tests with a change of account
 * rely on.
 */
const waiting = () => messengerStorage.list(olga.id);

/**
 * The history comes with the newest message first; turned round, it can be compared with the order
 * of writing.
 */
async function arrived(context = club): Promise<string[]> {
  const messages = await fetchHistory(olga.id, context);
  return messages.map(({ payload }) => payload.text).reverse();
}

/** As much time goes by as the messages wait for; requests get theirs. */
async function untilNextAttempt(): Promise<void> {
  const times = (await waiting()).map(({ retryAt }) => retryAt - wallTime());
  // The clock moves only when every message is waiting, and only by the shortest wait: with 2000
  // and 15,000 left it goes on by 2000. A message that is due already needs no jump, and an empty
  // queue would make `Math.min` answer Infinity.
  if (times.length > 0 && times.every((time) => time > 0)) passTime(Math.min(...times));
  await flushMessenger();
}

async function expectSent(): Promise<void> {
  await eventually(async () => {
    await untilNextAttempt();
    expect(await waiting()).toEqual([]);
  });
}

test('what is written without a network arrives later, once and in its order', async () => {
  backend.trouble.add('offline', Infinity);
  const written = ['Раз', 'Два', 'Три', 'Четыре', 'Пять'];
  // `sendMessenger` answers as soon as the message is in the outbox, so this loop gets through
  // without a network.
  for (const words of written) await sendMessenger(olga.id, club, text(words));
  // So many are tried at a time that the last ones may still wait for their turn.
  await eventually(async () =>
    expect((await waiting())[0]!.error).toMatch(/^Нет подтверждения сервера/),
  );
  backend.trouble.clear();
  await expectSent();
  expect(await arrived()).toEqual(written);
});

test('a long queue keeps its order when the network returns between two attempts', async () => {
  backend.trouble.add('offline', Infinity);
  const written = Array.from({ length: 9 }, (_, index) => `Строка ${index}`);
  for (const words of written) await sendMessenger(olga.id, club, text(words));
  // Waits for the awkward moment: at least the first four messages pause after a failed attempt,
  // while the last one is still due. If each message were judged by its own `retryAt` alone, the
  // later lines would now overtake the earlier ones.
  await eventually(async () => {
    const times = (await waiting()).map(({ retryAt }) => retryAt > wallTime());
    expect([times.indexOf(false) >= 4, times.at(-1)]).toEqual([true, false]);
  });
  backend.trouble.clear();
  await expectSent();
  expect(await arrived()).toEqual(written);
});

test('a line that waits for the network still comes before the next one', async () => {
  backend.trouble.add('offline', Infinity);
  await sendMessenger(olga.id, club, text('Доехал?'));
  await eventually(async () =>
    expect(await waiting()).toMatchObject([
      { retryAt: expect.any(Number), error: expect.stringMatching(/./) },
    ]),
  );
  backend.trouble.clear();
  // The new message is due at once, the old one still pauses. The clock isn't moved here, so the
  // old line has to go ahead of its time rather than be overtaken.
  await sendMessenger(olga.id, club, text('Ау'));
  await eventually(async () => expect(await waiting()).toEqual([]));
  expect(await arrived()).toEqual(['Доехал?', 'Ау']);
});

test('what waits for the network goes as soon as it is back', async () => {
  backend.trouble.add('offline', Infinity);
  await sendMessenger(olga.id, club, text('Доехал?'));
  await eventually(async () =>
    expect(await waiting()).toMatchObject([{ error: expect.stringMatching(/./) }]),
  );
  backend.trouble.clear();
  // The sign of a network alone has to start the sending: nothing here moves the clock or calls
  // `flushMessenger`.
  setNetwork('online');
  await eventually(async () => expect(await waiting()).toEqual([]));
  expect(await arrived()).toEqual(['Доехал?']);
});

test('what others wrote while an own message waited stays unread', async () => {
  backend.trouble.add('offline', Infinity);
  await sendMessenger(olga.id, club, text('Выезжаю'));
  await eventually(async () => expect(await waiting()).toMatchObject([{ isOffline: true }]));
  backend.trouble.clear();
  // Misha writes through his own client, past the app's outbox, so his lines reach the server
  // before Olga's waiting one.
  for (const words of ['Стой', 'Мост смыло']) {
    await misha.client.rpc('messenger_send', {
      p_kind: club.kind,
      p_id: club.id,
      p_message_id: randomUUID(),
      p_payload: text(words),
      p_expected_owner: misha.id,
    });
  }
  setNetwork('online');
  await eventually(async () => expect(await waiting()).toEqual([]));
  expect(await arrived()).toEqual(['Стой', 'Мост смыло', 'Выезжаю']);
  // Olga's message stands after both of Misha's. Sending it must not move her read mark past them,
  // so both still count as unread.
  expect(await fetchInbox()).toMatchObject([{ unread_count: 2 }]);
});

test('a lost answer makes no second message', async () => {
  // Two answers get lost, so the message is sent again under the id it was given when it was
  // queued. The single line in the history shows that the repeats were recognised.
  backend.trouble.add('lost', 2, 'messenger_send');
  await sendMessenger(olga.id, club, text('Буду в семь'));
  await expectSent();
  expect(await arrived()).toEqual(['Буду в семь']);
});

test('a session that can not be read now stops no message and deletes nothing', async () => {
  await sendMessenger(olga.id, club, text('Раз'));
  await expectSent();
  await fetchHistory(olga.id, club);
  await saveMessengerDraft(olga.id, club, 'Черновик');
  // Only the session goes; the app still takes Olga for the current rider, or `sendMessenger`
  // would refuse her id.
  await supabase.auth.signOut({ scope: 'local' });
  await sendMessenger(olga.id, club, text('Два'));
  await eventually(async () =>
    expect(await waiting()).toMatchObject([
      { retryAt: expect.any(Number), error: expect.stringMatching(/./) },
    ]),
  );
  // `pending` and not `failed`: the message goes by itself once the session is back, without a
  // retry by the rider.
  expect(await waiting()).toMatchObject([{ state: 'pending' }]);
  await expect(fetchContext(olga.id, club)).rejects.toThrow('unauthorized');
  // An `unauthorized` says nothing about membership, so the cached history stays. Compare the
  // `forbidden` of a rider who has left the club, which empties it.
  expect(await cachedHistory(olga.id, club)).toHaveLength(1);
  await supabase.auth.setSession(await backend.signIn(olga.id));
  await expectSent();
  expect(await arrived()).toEqual(['Раз', 'Два']);
});

test('a chat stays shut while nobody is signed in', async () => {
  await signIn(null);
  const reads = [fetchContext(olga.id, club), fetchHistory(olga.id, club)];
  const refused = { reason: { message: 'unauthorized' } };
  expect(await Promise.allSettled(reads)).toMatchObject([refused, refused]);
});

test('a message stays with its writer when another rider signs in on the way', async () => {
  // The answer is held back until Misha has signed in, so it comes home to another account. It may
  // not confirm anything there: the message stays in Olga's outbox, goes again when she returns,
  // and still arrives once.
  const release = holdAnswers('messenger_send');
  await sendMessenger(olga.id, club, text('От Ольги'));
  await signIn(misha);
  release();
  await enter(misha);
  expect(await messengerStorage.list(misha.id)).toEqual([]);
  expect(await waiting()).toMatchObject([{ payload: { text: 'От Ольги' } }]);
  await enter(olga);
  await expectSent();
  expect(await arrived()).toEqual(['От Ольги']);
});

test('whoever has left a club keeps nothing of its chat', async () => {
  await sendMessenger(olga.id, club, text('Пока'));
  await expectSent();
  await fetchHistory(olga.id, club);
  await saveMessengerDraft(olga.id, club, 'Черновик');
  // The app isn't told of the removal; it learns of it from the refusal to its next request, and
  // that is when the history and the draft have to go.
  await backend.db.query('delete from private.club_members where profile_id = $1', [olga.id]);
  await expect(fetchContext(olga.id, club)).rejects.toMatchObject({ message: 'forbidden' });
  expect(await cachedHistory(olga.id, club)).toEqual([]);
  expect(await loadMessengerDraft(olga.id, club)).toBe('');
});

test('a stranger gets one text, and the rest after the answer', async () => {
  const nowhere: MessengerContext = { kind: 'direct', id: '' };
  await saveMessengerDraft(olga.id, nowhere, 'Привет!', misha.id);
  const photo: MessagePayload = { ...text(''), kind: 'media', attachmentIds: [randomUUID()] };
  // Refused by `sendMessenger` itself before anything is queued, as a first message to a stranger
  // must be plain text and no reply.
  await expect(sendMessenger(olga.id, nowhere, photo, [], misha.id)).rejects.toThrow(
    'dm_accept_required',
  );
  await sendMessenger(olga.id, nowhere, text('Привет!'), [], misha.id);
  expect(await getDraft(olga.id, `new:${misha.id}`)).toBe('');
  // She writes on while the first words are on their way.
  await saveMessengerDraft(olga.id, nowhere, 'Ау', misha.id);
  await expectSent();
  const { id } = (await findConversation(misha.id))!;
  const chat: MessengerContext = { kind: 'direct', id };
  // `loadMessengerDraft` is called without a peer below and then looks for the other rider in the
  // cached context, so the context is fetched first. The draft moves from the `new:` key to that
  // of the conversation, and the old key is emptied.
  await fetchContext(olga.id, chat);
  expect(await loadMessengerDraft(olga.id, chat)).toBe('Ау');
  expect(await getDraft(olga.id, `new:${misha.id}`)).toBe('');
  await sendMessenger(olga.id, chat, text('Ау'));
  await eventually(async () =>
    expect(await waiting()).toMatchObject([
      { state: 'failed', error: 'Дождитесь принятия запроса. Текст сохранён.' },
    ]),
  );

  await enter(misha);
  await expect(decideConversation(id, 'accept')).resolves.toMatchObject({ status: 'accepted' });
  await enter(olga);
  // A failed message doesn't go by itself, even after the request was accepted; the retry sets it
  // back to `pending`.
  await retryMessenger(olga.id, (await waiting())[0]!.id);
  await expectSent();
  expect(await arrived(chat)).toEqual(['Привет!', 'Ау']);
});

/**
 * Begins like an MP4 file and goes on with 7 MiB of filler, 7,340,044 bytes in all. That is enough
 * to tell by the size whether an upload or a download was whole.
 */
const MP4 = Buffer.concat([
  Buffer.from('\0\0\0\x18ftypmp42', 'latin1'),
  Buffer.alloc(7 * 1024 * 1024, 1),
]);

async function film(): Promise<MediaFile> {
  await files.writeBase64('file:///cache/film.mp4', MP4.toString('base64'));
  return persistMedia(olga.id, 'file:///cache/film.mp4', 'video', 'video/mp4');
}

async function sendFilm(): Promise<void> {
  const file = await film();
  const payload: MessagePayload = { ...text('Брод'), kind: 'media', attachmentIds: [file.id] };
  await sendMessenger(olga.id, club, payload, [file]);
}

// Each step of the way is disturbed in turn: registering the file, uploading it, finalizing it and
// sending the message. A lost answer is the harder case, as the server may have done the step
// already and must not do it twice.
test.each([
  ['offline', 'messenger_media_register'],
  ['lost', 'messenger_media_register'],
  ['lost', 'upload/resumable'],
  ['offline', 'upload/resumable/'],
  ['lost', 'upload/resumable/'],
  ['unavailable', 'messenger_media_finalize'],
  ['lost', 'messenger_media_finalize'],
  ['lost', 'messenger_send'],
] as const)('a film arrives once and whole after trouble (%s at %s)', async (trouble, where) => {
  backend.trouble.add(trouble, 2, where);
  await sendFilm();
  await expectSent();
  const [message, ...others] = await fetchHistory(olga.id, club);
  expect(others).toEqual([]);
  expect(message!.attachments).toMatchObject([{ kind: 'video', bytes: MP4.length }]);
  const stored = await fetch(await mediaURL(message!.attachments[0]!.object_key));
  // Compares the bytes themselves, since the right length alone wouldn't show pieces that were
  // repeated or swapped.
  expect(Buffer.from(await stored.arrayBuffer()).equals(MP4)).toBe(true);
  // The copy on the phone has done its work.
  expect(
    await files.fileExists(
      (await film()).uri.replace(/[^/]+\/source/, `${message!.attachments[0]!.id}/source`),
    ),
  ).toBe(false);
});

test('what one plays is downloaded once, and goes with the account', async () => {
  await sendFilm();
  await expectSent();
  const [attachment] = (await fetchHistory(olga.id, club))[0]!.attachments;
  const requests = jest.spyOn(globalThis, 'fetch');
  const asked = () => requests.mock.calls.filter(([url]) => String(url).includes('token=')).length;
  // Both calls start before a file is there, so the second has to join the download of the first:
  // one path, one request with a token.
  const [file, same] = await Promise.all([playbackFile(attachment!), playbackFile(attachment!)]);
  expect([file, asked()]).toEqual([same, 1]);
  expect(await files.fileSize(file)).toBe(MP4.length);
  // An earlier download broke off.
  await files.writeText(file, 'half');
  // Four bytes are on the device instead of 7,340,044, so the file doesn't pass for a finished one
  // and is fetched again to the same path.
  expect(await playbackFile(attachment!)).toBe(file);
  expect(await files.fileSize(file)).toBe(MP4.length);

  await expect(playbackFile({ ...attachment!, id: 'other', bytes: 5 })).rejects.toThrow(
    'unauthorized',
  );
  // A new id, because under the old one a complete file is already on the device. The attachment
  // now claims 5 bytes, and what arrives doesn't fit.
  const wrong = { ...attachment!, id: randomUUID(), bytes: 5 };
  await expect(playbackFile(wrong)).rejects.toThrow('media_size_mismatch');
  await purgeLocalMedia(olga.id);
  expect(await files.fileExists(file)).toBe(false);
  await expect(purgeLocalMedia('../other')).rejects.toThrow('invalid_owner');
});

test('a file of another kind is refused in words, and can be given up', async () => {
  await files.writeText('file:///cache/photo.jpg', 'no picture');
  const file = await persistMedia(olga.id, 'file:///cache/photo.jpg', 'image', 'image/jpeg');
  const payload: MessagePayload = { ...text(''), kind: 'media', attachmentIds: [file.id] };
  await sendMessenger(olga.id, club, payload, [file]);
  await eventually(async () => {
    // The verdict comes only after the upload and the server's check, so several attempts and
    // their waits have to go by.
    await untilNextAttempt();
    expect(await waiting()).toMatchObject([
      { state: 'failed', error: expect.stringContaining('не прошло проверку') },
    ]);
  });
  await discardMessenger(olga.id, (await waiting())[0]!.id);
  expect(await waiting()).toEqual([]);
  expect(await files.fileExists(file.uri)).toBe(false);
});

test('a read mark waits for the network', async () => {
  await enter(misha);
  await sendMessenger(misha.id, club, text('Читай'));
  await eventually(async () => expect(await messengerStorage.list(misha.id)).toEqual([]));
  await enter(olga);
  backend.trouble.add('offline', Infinity, 'messenger_read');
  // The caller learns of the failure, but the mark is kept and goes with a later flush.
  await expect(markMessengerRead(olga.id, club, 1)).rejects.toMatchObject({
    message: expect.stringContaining('fetch failed'),
  });
  backend.trouble.clear();
  // `spyOn` hands back a spy that is already there together with its calls, so they are cleared
  // before counting.
  const requests = jest.spyOn(globalThis, 'fetch').mockClear();
  // Flushes that overlap must share the waiting mark: three are started, and one request may go
  // out.
  await Promise.all([flushMessenger(), flushMessenger(), flushMessenger()]);
  const marks = requests.mock.calls.filter(([url]) => String(url).includes('messenger_read'));
  expect(marks).toHaveLength(1);
  await eventually(async () =>
    expect(await fetchContext(olga.id, club)).toMatchObject({ last_read_seq: 1 }),
  );
});

test('an answer that comes after the chats were deleted is worth nothing', async () => {
  await saveCache(olga.id, 'inbox', []);
  // Not awaited on purpose: the purge has to overtake both requests. Olga stays signed in, yet
  // they end with `account_changed`, and the late answers must not fill the emptied cache again.
  const late = Promise.allSettled([fetchHistory(olga.id, club), messengerRPC('messenger_inbox')]);
  await purgeMessagingAccount(olga.id);
  const refused = { reason: { message: 'account_changed' } };
  expect(await late).toMatchObject([refused, refused]);
  expect(await readCache(olga.id, 'inbox')).toBeNull();
});

// The last one: nothing that this file has imported outlives it.
test('an app that was killed while sending goes on at its next start', async () => {
  // The server may have the message already, but the app dies without knowing it, so after the
  // restart it has to send it again without doubling it.
  backend.trouble.add('lost', 1, 'messenger_send');
  await sendMessenger(olga.id, club, text('Держусь'));
  await eventually(async () =>
    expect(await waiting()).toMatchObject([{ error: expect.stringMatching(/./) }]),
  );
  restartApp();
  // The imports at the top still belong to the app that was killed. The messenger, the outbox and
  // the sign-in are loaded anew, so that they share one fresh state and find only what the device
  // has stored.
  const app = await import('./messenger');
  const outbox = await import('./outbox');
  const account = await import('@/test/signIn');
  await account.signIn(olga);
  app.setMessengerAccount(olga.id);
  await eventually(async () => {
    expect(await outbox.messengerStorage.list(olga.id)).toEqual([]);
  });
  // `afterEach` reaches only the old messenger, so the new one has to be stopped here, or its
  // timer would go on.
  app.setMessengerAccount(null);
  const { data } = await misha.client.rpc('messenger_history', {
    p_kind: club.kind,
    p_id: club.id,
  });
  expect(data).toMatchObject([{ payload: { text: 'Держусь' } }]);
});

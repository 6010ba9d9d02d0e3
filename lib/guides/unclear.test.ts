/*
 * Puts guide calls to a test backend while chosen requests lose their answer or go offline, and
 * checks what the phone keeps, repeats or forgets. One backend and one signed-in rider serve all
 * tests here, so rows pass from one to the next: the first test saves the profile that the second
 * approves and finds in the catalog. The order of those two therefore matters. Faults still
 * waiting in `backend.trouble` are cleared after each test.
 */
import { randomUUID } from 'node:crypto';

import { setSocialAuthIdentity } from '@/lib/account/identity';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';
import { acceptChatTerms, CHAT_TERMS_VERSION } from '@/lib/safety/chatSafety';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { setWallTime, wallTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import { directory, photoUrl } from './api';
import type { GuideCommand } from './commands';
import { readWithCopy } from './offlineCopy';
import { carryOut, readPendingCommand } from './pendingCommand';
import { forgetPublishedDraft, programDraftKey } from './programDrafts';
import type { GuideProgram } from './records';

/* What happens when the network goes while a guide or rider waits for an answer. */

let backend: TestBackend;
let rider: TestRider;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  rider = await backend.createRider('Игорь');
  await signIn(rider);
  await acceptChatTerms(CHAT_TERMS_VERSION);
});
afterAll(() => backend.close());
afterEach(() => backend.trouble.clear());

/**
 * Draws a new key at each call, so two results are two commands even with the same input. A repeat
 * has to pass on the same object.
 */
const send = (): GuideCommand => ({
  key: randomUUID(),
  action: 'profile_save_submit',
  id: rider.id,
  input: {
    title: 'Игорь',
    description: 'Вожу по хребтам',
    experience: 'Десять лет',
    areas: [{ label: 'Сочи', searchArea: { cityId: '1', regionId: '2' } }],
    photos: [],
  },
  revision: null,
});

test('a command whose answer got lost waits on the phone, and acts once when it is sent again', async () => {
  const command = send();
  // Takes the key of each pending command reported by `carryOut`; `undefined` stands for a report
  // that nothing waits.
  const waiting: (string | undefined)[] = [];
  const carry = (sent: GuideCommand) =>
    carryOut(rider.id, 'profile', sent, (pending) => waiting.push(pending?.key));
  backend.trouble.add('lost', 1, 'guide_command');
  await expect(carry(command)).rejects.toBeTruthy();
  // One report so far: the command was announced and not withdrawn, since a lost answer leaves
  // open whether the server has acted.
  expect(waiting).toEqual([command.key]);
  const stored = await readPendingCommand(rider.id, 'profile');
  expect(stored).toEqual(command);

  // The repeat carries the key of the first try and resolves. The same input under a new key is
  // refused further down, so the key makes the difference.
  await expect(carry(stored!)).resolves.toEqual({ id: rider.id });
  expect(await readPendingCommand(rider.id, 'profile')).toBeNull();
  const { rows } = await backend.db.query('select revision from private.guide_profiles');
  expect(rows).toEqual([{ revision: 1 }]);

  // A refusal leaves nothing behind.
  await expect(carry(send())).rejects.toMatchObject({ message: 'profile_pending' });
  expect(waiting.at(-1)).toBeUndefined();
  expect(await readPendingCommand(rider.id, 'profile')).toBeNull();
});

test('the catalog can be read without a network, for a day', async () => {
  await backend.db.query('select private.guide_approve($1)', [rider.id]);
  const read = () => readWithCopy(() => directory('', null, '', false, null), 'catalog:test');
  const data = await read();
  expect(data).toHaveLength(1);

  // Two faults for the two reads that follow, one within the day and one after it. The read still
  // rejects; the kept copy travels on the error.
  backend.trouble.add('offline', 2, 'guide_directory');
  await expect(read()).rejects.toMatchObject({
    copy: { data, stale: expect.stringContaining(':') },
  });
  // 24 * 3,600,000 ms is one full day, and at that age the copy is no longer handed out.
  setWallTime(wallTime() + 24 * 3_600_000);
  await expect(read()).rejects.not.toHaveProperty('copy');
});

test('a draft whose route is published already goes from the phone, any other stays', async () => {
  const route = { id: randomUUID() } as GuideProgram;
  const draft = { id: route.id, revision: null };
  await saveCache(rider.id, programDraftKey(), draft);
  // This program has another id and the next call has the draft's own, so the id decides whether
  // the draft goes.
  await forgetPublishedDraft(rider.id, [{ ...route, id: randomUUID() }]);
  expect(await readCache(rider.id, programDraftKey())).toEqual(draft);
  await forgetPublishedDraft(rider.id, [route]);
  expect(await readCache(rider.id, programDraftKey())).toBeNull();
});

test('several places that show a photo ask for its link once', async () => {
  const path = `${rider.id}/${randomUUID()}.jpg`;
  const file = new Blob([new Uint8Array(9)], { type: 'image/jpeg' });
  await rider.client.storage.from('guide-photos').upload(path, file, { contentType: 'image/jpeg' });
  // Both calls start before either has an answer, so the second can't lean on a finished first
  // one.
  const [one, other] = await Promise.all([photoUrl(path), photoUrl(path)]);
  expect(other).toBe(one);
  expect(await photoUrl(path)).toBe(one);
  backend.trouble.add('offline', 2, 'guide-photos');
  // With `true` the kept link is passed over: the call fails offline, though the same path
  // resolved just before.
  await expect(photoUrl(path, true)).rejects.toBeTruthy();

  // Nobody sees the links of the account before.
  setSocialAuthIdentity(null);
  await expect(photoUrl(path)).rejects.toThrow('account_changed');
  // The same rider coming back doesn't revive the link. A kept one would resolve here; instead the
  // second offline fault is met.
  setSocialAuthIdentity(rider.id);
  await expect(photoUrl(path)).rejects.toBeTruthy();
});

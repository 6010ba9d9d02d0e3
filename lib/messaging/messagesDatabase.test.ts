/*
 * Runs the message storage against a database, through its public functions. The tests cover the
 * order of writes around a purge, the move of a draft into the queue, read marks and paging of
 * history. They share the database, and a fresh owner keeps their rows apart.
 */
import { randomUuid } from '@/lib/platform/crypto';

import {
  acknowledgeRead,
  pendingReads,
  queueRead,
  queueStorage,
  readCachedMessages,
  saveMessages,
} from './directMessageStorage';
import { getDraft, readCache, saveCache, saveDraft } from './messagesCache';
import { purgeMessagingAccount } from './messagesDatabase';

let owner: string;
beforeEach(() => {
  owner = randomUuid();
});

it('drops what was written before a purge and keeps what comes after it', async () => {
  const other = randomUuid();
  await saveCache(other, 'inbox', ['stays']);
  await saveCache(owner, 'inbox', ['old']);
  // These three calls are not awaited one by one, so they wait in the queue together. The purge
  // raises the account's generation at once, before the late write gets its turn, and that write
  // is then dropped without an error. The fresh one is asked for after the raise and goes through.
  const late = saveCache(owner, 'late', 1);
  const purge = purgeMessagingAccount(owner);
  const fresh = saveCache(owner, 'fresh', 2);
  await Promise.all([late, purge, fresh]);

  const read = (key: string) => readCache(owner, key);
  expect([await read('inbox'), await read('late'), await read('fresh')]).toEqual([null, null, 2]);
  expect(await readCache(other, 'inbox')).toEqual(['stays']);
});

it('moves a draft into the queue in one step and goes on after a refused write', async () => {
  const item = { id: 'a', owner, peer: 'peer', body: 'Едем?', created: 1, state: 'queued' };
  await saveDraft(owner, 'peer', 'Едем?');
  await queueStorage.enqueue(item);
  expect([await getDraft(owner, 'peer'), await queueStorage.list(owner)]).toEqual(['', [item]]);

  await saveDraft(owner, 'peer', 'Ещё раз');
  // The id is queued already, so the second attempt fails, and the draft must survive it. The read
  // that follows also shows that a failed write doesn't block the queue.
  await expect(queueStorage.enqueue(item)).rejects.toThrow();
  expect(await getDraft(owner, 'peer')).toBe('Ещё раз');
});

it('keeps the highest read mark until that very one is confirmed', async () => {
  await queueRead(owner, 'c', 9);
  // A lower mark doesn't replace 9, and confirming 5 leaves 9 pending.
  await queueRead(owner, 'c', 5);
  await acknowledgeRead(owner, 'c', 5);
  expect(await pendingReads(owner)).toEqual([{ conversation: 'c', seq: 9 }]);
  await acknowledgeRead(owner, 'c', 9);
  expect(await pendingReads(owner)).toEqual([]);
});

it('pages history from the newest message back', async () => {
  const rows = Array.from({ length: 45 }, (_, index) => ({
    id: `m${index}`,
    conversation_id: 'c',
    seq: index,
  }));
  await saveMessages(owner, rows);
  const newest = await readCachedMessages(owner, 'c');
  // Of 45 messages the newest 40 come back, oldest first: 5 to 44.
  expect([newest.length, newest[0]?.seq, newest.at(-1)?.seq]).toEqual([40, 5, 44]);
  // The bound itself is left out, so passing the first number shown, 5, gives 0 to 4 without an
  // overlap.
  expect((await readCachedMessages(owner, 'c', 5)).map((row) => row.seq)).toEqual([0, 1, 2, 3, 4]);
});

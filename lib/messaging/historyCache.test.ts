/*
 * Exercises the history cache through its exported functions: paging without gaps, the view before
 * any page is loaded, and own messages that wait for a page. Each test gets a random owner and
 * conversation, so rows left by one can't show up in another.
 */
import { randomUuid } from '@/lib/platform/crypto';

import {
  cachedConfirmedHistory,
  cachedHistory,
  cachedHistorySlice,
  clearContext,
  storeConfirmedHistory,
  storeHistory,
  storeHistoryPage,
} from './historyCache';
import type { MessengerContext } from './messagePayload';
import type { MessengerMessage } from './messengerMessage';

let owner: string;
let context: MessengerContext;
beforeEach(() => {
  owner = randomUuid();
  context = { kind: 'direct', id: randomUuid() };
});

/**
 * Holds only the fields that these tests need; the cast stands for the rest.
 */
const message = (seq: number) => ({ id: `m${seq}`, seq, context }) as MessengerMessage;

/** Newest first, as the server answers. */
const page = (first: number, last: number) =>
  Array.from({ length: first - last + 1 }, (_, index) => message(first - index));

/**
 * Turns a slice into text such as "121 …", where the dots mean that older messages may follow.
 */
async function slice(before?: number): Promise<string | null> {
  const found = await cachedHistorySlice(owner, context, before);
  return found && `${found.messages.map(({ seq }) => seq).join(' ')}${found.hasMore ? ' …' : ''}`;
}

test('one scrolls back through pages as far as there is no gap', async () => {
  await storeHistoryPage(owner, context, undefined, page(160, 121));
  await storeHistoryPage(owner, context, 121, page(120, 81));
  await storeHistoryPage(owner, context, undefined, page(161, 122));
  expect((await slice())?.startsWith('161 160')).toBe(true);
  // No page was asked for with 122. The former head, 160 to 121, covers that position, and only
  // 121 lies below it.
  expect(await slice(122)).toBe('121 …');
  expect((await slice(121))?.startsWith('120 119')).toBe(true);
  // The oldest stored message is 81, so nothing is known before it.
  expect(await slice(81)).toBeNull();
});

test('before the first page a chat shows what was found or sent', async () => {
  await storeHistory(owner, page(3, 2));
  expect((await cachedHistory(owner, context)).map(({ seq }) => seq)).toEqual([3, 2]);
  // An empty newest page is an answer too: messages 3 and 2 are still stored but no longer shown.
  await storeHistoryPage(owner, context, undefined, []);
  expect(await cachedHistory(owner, context)).toEqual([]);
});

test('an own message counts as new until a page has it', async () => {
  await storeHistoryPage(owner, context, undefined, page(2, 1));
  // These are 301 messages, more than one lookup takes, while the result is limited to the newest
  // 40.
  for (const sent of page(303, 3)) await storeConfirmedHistory(owner, sent);
  const seqs = async () => (await cachedConfirmedHistory(owner, context)).map(({ seq }) => seq);
  expect([(await seqs()).length, (await seqs())[0]]).toEqual([40, 303]);
  await storeHistoryPage(owner, context, undefined, page(303, 264));
  // The new page holds 303 to 264, which leaves 263 as the newest one still waiting.
  expect((await seqs())[0]).toBe(263);
  await clearContext(owner, context);
  expect([await seqs(), await cachedHistory(owner, context)]).toEqual([[], []]);
});

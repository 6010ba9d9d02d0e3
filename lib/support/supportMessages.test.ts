/*
 * Checks the helpers behind the support chat: the order of merged messages, the page that leads on
 * to older ones, and when the inbox shows the chat's row. Messages are built from numbers, a
 * higher number being newer.
 */
import { bridgeFromOverlap, mergeSupportMessages, showSupportRow } from './supportMessages';
import type { SupportMessage } from './supportRecords';

function message(number: number, text = `№ ${number}`): SupportMessage {
  // Padding keeps the order of the texts equal to that of the numbers: 9 becomes `07:09`, which
  // sorts before `07:10`.
  const createdAt = `2026-05-02T07:${String(number).padStart(2, '0')}:00.000Z`;
  const id = `m${number}`;
  return { id, clientMessageId: null, direction: 'outgoing', text, createdAt, attachmentId: null };
}
const messages = (newest: number, oldest: number) =>
  Array.from({ length: newest - oldest + 1 }, (_, index) => message(newest - index));

test('messages of one moment stand in the order of their ids', () => {
  const twin = { ...message(9), id: 'z' };
  expect(mergeSupportMessages(messages(9, 5), [twin])[0]).toBe(twin);
});

test.each([
  ['two new messages', messages(12, 8), 'c8', ['m7', 'm6']],
  ['no new message', messages(10, 6), 'c6', null],
  ['nothing in common', messages(30, 20), 'c20', null],
  ['a message missing in between', [message(12), message(10), message(8)], 'c8', null],
  ['no older messages', messages(12, 6), null, null],
])('the way to older messages after %s', (_what, next, nextCursor, bridged) => {
  const old = { messages: messages(10, 6), nextCursor: 'c6' };
  // With 12 to 8 as the new page, 10 to 8 are shared, so the bridge holds 7 and 6 and keeps the
  // cursor `c6`. With 12, 10 and 8 the overlap breaks at 8, where the old page has 9.
  const bridge = bridgeFromOverlap({ messages: next, nextCursor }, old);
  expect(bridge && bridge.messages.map(({ id }) => id)).toEqual(bridged);
  if (bridge) expect(bridge.nextCursor).toBe('c6');
});

test.each([
  ['', '', 0, true],
  [' ПОДДЕРЖКА ', '', 0, true],
  ['Миша', '', 3, false],
  ['', 'unread', 0, false],
  ['', 'unread', 1, true],
  ['', 'direct', 1, false],
])('search "%s", filter "%s", %i unread: %s', (query, filter, unread, isShown) => {
  expect(showSupportRow(query, filter, unread)).toBe(isShown);
});

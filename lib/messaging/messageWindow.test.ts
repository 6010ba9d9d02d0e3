/*
 * Checks how pages of messages join what a chat already shows, with messages reduced to an id and
 * a number in sequence. Windows are written as short texts such as "9-6 …", which page parses and
 * textOf prints again. The tests go through the newest page, then older pages, then the merge that
 * both rely on.
 */
import { beginWith, createJoiner, EMPTY_WINDOW, type MessageWindow } from './messageWindow';

interface Message {
  id: string;
  seq: number;
}

const { merge, joinNewest, joinOlder } = createJoiner<Message>({
  newestFirst: (one, other) => other.seq - one.seq,
  // 5 and 6 are neighbours, while between 4 and 6 number 5 may be missing.
  areApart: (older, newer) => newer.seq > older.seq + 1,
});

const message = (seq: number): Message => ({ id: `m${seq}`, seq });

/** "9-7 …" are the messages 9, 8 and 7, with older ones before them; "" are none. */
function page(text: string) {
  // Text without a range falls back to newest 0 and oldest 1, which gives a length of 0 and so no
  // messages.
  const [newest, oldest] = (/^(\d+)-(\d+)/.exec(text) ?? [0, 0, 1]).slice(1).map(Number);
  const messages = Array.from({ length: newest! - oldest! + 1 }, (_, at) => message(newest! - at));
  return { messages, nextCursor: text.endsWith('…') ? oldest! : null };
}

function textOf({ messages, nextCursor }: ReturnType<typeof page>): string {
  const seqs = messages.map(({ seq }) => seq);
  const text = seqs.length > 0 ? `${seqs[0]}-${seqs.at(-1)}` : '';
  // The short text names only both ends, so this also proves that no number between them is
  // missing, doubled or out of order.
  expect(seqs).toEqual(page(text).messages.map(({ seq }) => seq));
  return nextCursor === null ? text : `${text} …`;
}

/**
 * Keeps isChained false from the empty window, so a page replaces these messages even where the
 * numbers would join.
 */
const loose = (text: string): MessageWindow<Message, number> => ({
  ...EMPTY_WINDOW,
  messages: page(text).messages,
});

test.each([
  // What shows, the newest page, where the rider is, and what then shows and waits.
  ['nothing yet', EMPTY_WINDOW, '9-6 …', 'newest', '9-6 …', null],
  ['an empty chat, and then a full page', beginWith(page('')), '9-6 …', 'newest', '9-6 …', null],
  ['one new message', beginWith(page('9-4 …')), '10-7 …', 'newest', '10-4 …', null],
  ['a chat that shows to its start', beginWith(page('9-1')), '10-7 …', 'above', '10-1', null],
  ['the page goes on where the chat ends', beginWith(page('5-1')), '9-6 …', 'above', '9-1', null],
  ['a gap below', beginWith(page('4-1')), '9-6 …', 'newest', '9-6 …', null],
  ['a gap below an old message', beginWith(page('4-1')), '9-6 …', 'above', '4-1', '9-6 …'],
  ['what was found once', loose('7-6'), '9-6 …', 'newest', '9-6 …', null],
  [
    'a page that waited, and the rider has scrolled down to it',
    { ...beginWith(page('4-1')), held: page('9-6 …') },
    '10-7 …',
    'newest',
    '10-7 …',
    null,
  ],
])('the newest page after %s', (_what, before, newest, place, shown, held) => {
  // joinNewest answers only what changes. For 4-1 and a page 9-6 read from above, that is held
  // alone, and 4-1 stays from the window before.
  const window = { ...before, ...joinNewest(before, page(newest), place === 'newest') };
  expect([textOf(window), window.held && textOf(window.held)]).toEqual([shown, held]);
});

test('an older page joins the messages that it was asked for with, and no others', () => {
  const window = beginWith(page('9-6 …'));
  expect(textOf({ ...window, ...joinOlder(window, page('5-1'), 6) })).toBe('9-1');
  // The window's cursor is 86 by now, so an answer to the request made with 6 is ignored.
  const elsewhere = beginWith(page('90-86 …'));
  expect(joinOlder(elsewhere, page('5-1'), 6)).toEqual({});
});

test('what is known already changes nothing, and a changed message takes its place', () => {
  const known = page('9-5').messages;
  // Identity matters here, not equality: the same list comes back when nothing differs.
  expect(merge(known, page('7-6').messages)).toBe(known);
  const changed = { ...message(7), text: 'Исправлено' };
  const merged = merge(known, [changed, message(10)]);
  expect(merged.map(({ seq }) => seq)).toEqual([10, 9, 8, 7, 6, 5]);
  // The changed message is the new object, while its untouched neighbour 9 remains the old one.
  expect(merged[3]).toBe(changed);
  expect(merged[1]).toBe(known[0]);
});

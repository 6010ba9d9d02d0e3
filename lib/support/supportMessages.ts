import { createJoiner } from '@/lib/messaging/messageWindow';

import type { SupportMessage, SupportPage } from './supportRecords';

const descending = (a: string, b: string) => (a === b ? 0 : a < b ? 1 : -1);

export const {
  merge: mergeSupportMessages,
  joinNewest,
  joinOlder,
} = createJoiner<SupportMessage>({
  newestFirst: (a, b) => descending(a.createdAt, b.createdAt) || descending(a.id, b.id),
  areApart: (older, newer) => newer.createdAt > older.createdAt,
});

/** The messages that no page has yet, neither by their own id nor by the one they were queued under. */
export function missingIn(
  page: readonly SupportMessage[],
  messages: readonly SupportMessage[],
): SupportMessage[] {
  const ids = new Set(page.flatMap(({ id, clientMessageId }) => [id, clientMessageId]));
  return messages.filter(
    ({ id, clientMessageId }) => !ids.has(id) && !(clientMessageId && ids.has(clientMessageId)),
  );
}

/**
 * New messages push older ones off the newest page. This is the page that then follows it, made of
 * what the earlier newest page had, so that the way to all older ones goes on without a network.
 */
export function bridgeFromOverlap(next: SupportPage, old: SupportPage): SupportPage | null {
  if (!next.nextCursor || next.nextCursor === old.nextCursor) return null;
  const start = next.messages.findIndex(({ id }) => id === old.messages[0]?.id);
  if (start < 0) return null;
  const shared = next.messages.slice(start);
  if (shared.some(({ id }, index) => id !== old.messages[index]?.id)) return null;
  return { messages: old.messages.slice(shared.length), nextCursor: old.nextCursor };
}

/** Whether the inbox shows the chat with support. */
export function showSupportRow(query: string, filter: string, unreadCount: number): boolean {
  const isChosen = filter === '' || (filter === 'unread' && unreadCount > 0);
  return isChosen && 'поддержка velq'.includes(query.trim().toLowerCase());
}

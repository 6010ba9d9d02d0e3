import type { TimelineMessage } from '@/components/messaging/kit/timelineMessage';
import { mergeSupportMessages } from '@/lib/support/supportMessages';
import type { SupportPendingItem } from '@/lib/support/supportQueue';
import type { SupportMessage } from '@/lib/support/supportRecords';

/** One message of the chat: either the service has it, or it still waits here. */
export interface SupportTimelineMessage extends TimelineMessage {
  stored?: SupportMessage;
  queued?: SupportPendingItem;
}

interface Sources {
  messages: SupportMessage[];
  confirmations: SupportMessage[];
  queued: readonly SupportPendingItem[];
}

/** Newest first. A queued message keeps its place and its id when it has arrived. */
export function supportTimeline(
  owner: string,
  { messages, confirmations, queued }: Sources,
): SupportTimelineMessage[] {
  const newest = messages[0]?.createdAt ?? '';
  // Older ones stand on their page, whether that is loaded or not.
  const confirmed = confirmations.filter(({ createdAt }) => createdAt > newest);
  const known = mergeSupportMessages(confirmed, messages);
  const arrived = new Set(known.map(({ clientMessageId }) => clientMessageId));
  const rider = { id: owner };
  const waiting = queued
    .filter(({ id }) => !arrived.has(id))
    .map((item): SupportTimelineMessage => ({
      id: item.id,
      text: item.text,
      createdAt: Date.parse(item.createdAt),
      author: rider,
      pending: true,
      queued: item,
    }));
  const stored = known.map((message): SupportTimelineMessage => ({
    id: message.clientMessageId ?? message.id,
    text: message.text,
    createdAt: Date.parse(message.createdAt),
    author: message.direction === 'incoming' ? rider : { id: 'velq-support' },
    sent: message.direction === 'incoming',
    stored: message,
  }));
  return [...waiting, ...stored].sort(
    (a, b) => b.createdAt - a.createdAt || (a.id < b.id ? 1 : -1),
  );
}

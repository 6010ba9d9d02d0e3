import type { TimelineEntry } from '@/lib/messaging/conversationTimeline';
import { readListingQuestion, type ListingReference } from '@/lib/messaging/listingQuestion';
import { messagePreview, type MessengerContext } from '@/lib/messaging/messagePayload';
import type { MessengerMessage } from '@/lib/messaging/messengerMessage';
import type { MessengerOutboxItem } from '@/lib/messaging/outbox';

import type { TimelineMessage } from '../kit/timelineMessage';

export interface ChatMessage extends TimelineMessage {
  /** As the server has it … */
  domain?: MessengerMessage;
  /** … or as it waits on this device. */
  queued?: MessengerOutboxItem;
  /** The message asks about this listing, and `text` is only the question. */
  listing?: ListingReference;
}

interface Reader {
  owner: string;
  kind: MessengerContext['kind'];
  /** The other rider of a direct chat has read up to here. */
  peerReadSeq: number;
}

function withListing(message: ChatMessage, kind: Reader['kind']): ChatMessage {
  const question = kind === 'direct' ? readListingQuestion(message.text) : null;
  return question ? { ...message, ...question } : message;
}

function fromServer(message: MessengerMessage, { owner, kind, peerReadSeq }: Reader): ChatMessage {
  const { author, payload, reply, deleted_at } = message;
  const isOwn = author.id === owner;
  return {
    id: message.id,
    text: deleted_at ? messagePreview(payload, true) : payload.text,
    deleted: !!deleted_at,
    createdAt: Date.parse(message.created_at),
    author: { id: author.id, name: author.name, avatarUrl: author.avatar_url },
    sent: isOwn,
    received: isOwn && kind === 'direct' && message.seq <= peerReadSeq,
    reactions: message.reactions,
    quote: deleted_at ? null : reply,
    domain: message,
  };
}

function fromOutbox(item: MessengerOutboxItem): ChatMessage {
  return {
    id: item.id,
    text: item.payload.text,
    createdAt: item.created,
    author: { id: item.owner },
    pending: true,
    queued: item,
  };
}

export function chatMessages(timeline: readonly TimelineEntry[], reader: Reader): ChatMessage[] {
  return timeline.map(({ message, queued }) =>
    withListing(message ? fromServer(message, reader) : fromOutbox(queued!), reader.kind),
  );
}

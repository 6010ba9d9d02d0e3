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

function withListing(message: ChatMessage, kind: MessengerContext['kind']): ChatMessage {
  const question = kind === 'direct' ? readListingQuestion(message.text) : null;
  return question ? { ...message, ...question } : message;
}

function fromServer(message: MessengerMessage, isOwn: boolean, received: boolean): ChatMessage {
  const { author, payload, reply, deleted_at } = message;
  return {
    id: message.id,
    text: deleted_at ? messagePreview(payload, true) : payload.text,
    deleted: !!deleted_at,
    createdAt: Date.parse(message.created_at),
    author: { id: author.id, name: author.name, avatarUrl: author.avatar_url },
    sent: isOwn,
    received,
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

/**
 * Reads the timeline for one rider. What hasn't changed stays the same object: a message that comes
 * must not draw all others anew.
 */
export function createChatMessages(owner: string, kind: MessengerContext['kind']) {
  const known = new WeakMap<MessengerMessage | MessengerOutboxItem, ChatMessage>();
  /** `peerReadSeq`: the other rider of a direct chat has read up to here. */
  return (timeline: readonly TimelineEntry[], peerReadSeq: number): ChatMessage[] =>
    timeline.map(({ message, queued }) => {
      const source = message ?? queued;
      const isOwn = message?.author.id === owner;
      const received = isOwn && kind === 'direct' && message.seq <= peerReadSeq;
      const old = known.get(source);
      if (old && (!message || old.received === received)) return old;
      const made = withListing(
        message ? fromServer(message, isOwn, received) : fromOutbox(queued),
        kind,
      );
      known.set(source, made);
      return made;
    });
}

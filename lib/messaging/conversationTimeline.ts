import { createJoiner } from './messageWindow';
import type { MessengerMessage } from './messengerMessage';
import type { MessengerOutboxItem } from './outbox';
import { emptyTimelineOrder, orderTimeline } from './timelineOrder';

/** One place of the timeline: a message that the server has, or one that is on its way there. */
export type TimelineEntry =
  | { id: string; message: MessengerMessage; queued?: undefined }
  | { id: string; queued: MessengerOutboxItem; message?: undefined };

export const {
  merge: mergeMessages,
  joinNewest,
  joinOlder,
} = createJoiner<MessengerMessage>({
  newestFirst: (one, other) => other.seq - one.seq,
  areApart: (older, newer) => newer.seq > older.seq + 1,
});

interface Sources {
  /** Loaded from the server, newest first. */
  messages: readonly MessengerMessage[];
  isChained: boolean;
  /** Written here and confirmed, perhaps not loaded yet. */
  confirmed: readonly MessengerMessage[];
  queued: readonly MessengerOutboxItem[];
}

/** Puts all messages of one screen in order, newest first. What has its place keeps it. */
export function createTimeline() {
  let order = emptyTimelineOrder();
  return ({ messages, isChained, confirmed, queued }: Sources): TimelineEntry[] => {
    const newest = messages[0]?.seq ?? 0;
    // Older ones stand on their page, whether that is loaded or not.
    const arrived = confirmed.filter(({ seq }) => seq > newest);
    const onServer = new Map([...arrived, ...messages].map((message) => [message.id, message]));
    const waiting = new Map(queued.map((item) => [item.id, item]));
    const { state, ids } = orderTimeline(order, [...onServer.values()], queued, {
      headInitialized: isChained || messages.length > 0,
    });
    order = state;
    return ids.flatMap((id): TimelineEntry[] => {
      const message = onServer.get(id);
      if (message) return [{ id, message }];
      const item = waiting.get(id);
      return item ? [{ id, queued: item }] : [];
    });
  };
}

import type { MessengerMessage } from './messengerMessage';
import type { MessengerOutboxItem } from './outbox';
import { emptyTimelineOrder, orderTimeline } from './timelineOrder';

/** One place of the timeline: a message that the server has, or one that is on its way there. */
export type TimelineEntry =
  | { id: string; message: MessengerMessage; queued?: undefined }
  | { id: string; queued: MessengerOutboxItem; message?: undefined };

const newestFirst = (one: MessengerMessage, other: MessengerMessage) => other.seq - one.seq;

/** Keeps what hasn't changed as the same objects, and the same list when that is all of it. */
export function mergeMessages(
  current: MessengerMessage[],
  incoming: readonly MessengerMessage[],
): MessengerMessage[] {
  const known = new Map(current.map((message) => [message.id, message]));
  for (const message of incoming) {
    const old = known.get(message.id);
    if (!old || JSON.stringify(old) !== JSON.stringify(message)) known.set(message.id, message);
  }
  const merged = [...known.values()].sort(newestFirst);
  const isSame =
    merged.length === current.length && merged.every((message, at) => message === current[at]);
  return isSame ? current : merged;
}

interface Sources {
  /** Loaded from the server. */
  messages: readonly MessengerMessage[];
  /** Written here and confirmed, perhaps not loaded yet. */
  confirmed: readonly MessengerMessage[];
  queued: readonly MessengerOutboxItem[];
  headKnown: boolean;
}

/** Puts all messages of one screen in order, newest first. What has its place keeps it. */
export function createTimeline() {
  let order = emptyTimelineOrder();
  return ({ messages, confirmed, queued, headKnown }: Sources): TimelineEntry[] => {
    const onServer = new Map([...confirmed, ...messages].map((message) => [message.id, message]));
    const waiting = new Map(queued.map((item) => [item.id, item]));
    const { state, ids } = orderTimeline(order, [...onServer.values()], queued, {
      headInitialized: headKnown,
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

import type { TimelineMessage } from './timelineMessage';

/**
 * Knows which messages have just come, so that only these appear with a fade: not the first page,
 * and not older ones that are loaded later. One for each timeline.
 */
export function createNewRows() {
  const seen = new Set<string>();
  const arriving = new Set<string>();
  let last: readonly TimelineMessage[] | null = null;
  let newest = 0;
  let isFilled = false;
  let wroteSomething = false;

  return {
    /** May be called in every drawing: the same list counts once. */
    follow(messages: readonly TimelineMessage[], ownId: string): void {
      if (messages === last) return;
      last = messages;
      const before = newest;
      for (const { id, createdAt, pending, author } of messages) {
        newest = Math.max(newest, createdAt);
        if (seen.has(id)) continue;
        seen.add(id);
        if (pending || (isFilled && createdAt >= before)) arriving.add(id);
        if (pending && author.id === ownId) wroteSomething = true;
      }
      isFilled ||= messages.length > 0;
    },
    /** True only the first time. */
    takeArrival: (id: string): boolean => arriving.delete(id),
    /** Whether the rider has sent something since the last call. */
    takeOwnMessage(): boolean {
      const answer = wroteSomething;
      wroteSomething = false;
      return answer;
    },
  };
}

export type NewRows = ReturnType<typeof createNewRows>;

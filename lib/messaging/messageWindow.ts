/*
 * What a chat shows of all its messages. Others write on at its newest end, the rider scrolls back at
 * the oldest one, and between the two nothing may be missing.
 */

export interface MessagePage<Message, Cursor> {
  /** Newest first. */
  messages: Message[];
  /** Leads to older messages; null when there are none. */
  nextCursor: Cursor | null;
}

export interface MessageWindow<Message, Cursor> extends MessagePage<Message, Cursor> {
  /** The newest page, while the rider reads much older messages. */
  held: MessagePage<Message, Cursor> | null;
  /** Off for messages that only happened to be on the device: pages can't be joined to them. */
  isChained: boolean;
}

type Change<Message, Cursor> = Partial<MessageWindow<Message, Cursor>>;

export const EMPTY_WINDOW = { messages: [], nextCursor: null, held: null, isChained: false };

/** The page takes the place of all that was shown. */
export function beginWith<Message, Cursor>(
  page: MessagePage<Message, Cursor>,
): MessageWindow<Message, Cursor> {
  return { ...page, held: null, isChained: true };
}

interface MessageKind<Message> {
  newestFirst(one: Message, other: Message): number;
  /** Whether others may have been written between the two. */
  areApart(older: Message, newer: Message): boolean;
}

/** How pages join the messages of one kind of chat. Answers what changes in the window. */
export function createJoiner<Message extends { id: string }>({
  newestFirst,
  areApart,
}: MessageKind<Message>) {
  /** Keeps what hasn't changed as the same objects, and the same list when that is all of it. */
  const merge = (known: Message[], incoming: readonly Message[]): Message[] => {
    const byId = new Map(known.map((message) => [message.id, message]));
    for (const message of incoming) {
      const old = byId.get(message.id);
      if (!old || JSON.stringify(old) !== JSON.stringify(message)) byId.set(message.id, message);
    }
    const merged = [...byId.values()].sort(newestFirst);
    const isSame =
      merged.length === known.length && merged.every((message, at) => message === known[at]);
    return isSame ? known : merged;
  };

  return {
    merge,

    joinNewest<Cursor>(
      { messages, isChained }: MessageWindow<Message, Cursor>,
      page: MessagePage<Message, Cursor>,
      isAtNewest: boolean,
    ): Change<Message, Cursor> {
      const newest = messages[0];
      const oldest = page.messages.at(-1);
      const hasGap = !!newest && !!oldest && areApart(newest, oldest);
      if (hasGap && !isAtNewest) return { held: page };
      if (hasGap || !newest || !isChained) return beginWith(page);
      return { messages: merge(messages, page.messages), held: null };
    },

    /** `cursor` is what the page was asked for with: the rider may have gone elsewhere meanwhile. */
    joinOlder<Cursor>(
      { messages, nextCursor }: MessageWindow<Message, Cursor>,
      page: MessagePage<Message, Cursor>,
      cursor: Cursor,
    ): Change<Message, Cursor> {
      if (cursor !== nextCursor) return {};
      return { messages: merge(messages, page.messages), nextCursor: page.nextCursor };
    },
  };
}

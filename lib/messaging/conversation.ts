import { createStore } from 'zustand/vanilla';

import { whileAccount } from '@/lib/account/accountGuard';
import { hasCode } from '@/lib/backend/failureText';
import { every } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';
import { areCovered } from '@/lib/platform/openWindows';
import { getConnection } from '@/lib/social/connections';

import {
  createTimeline,
  joinNewest,
  joinOlder,
  mergeMessages,
  type TimelineEntry,
} from './conversationTimeline';
import { findConversation } from './directMessages';
import { storeHistory } from './historyCache';
import { contextKey, isUUID, type MessengerContext } from './messagePayload';
import { readCache } from './messagesCache';
import { beginWith, EMPTY_WINDOW, type MessagePage, type MessageWindow } from './messageWindow';
import {
  flushMessenger,
  forgetChat,
  markMessengerRead,
  subscribeMessenger,
  watchMessenger,
} from './messenger';
import {
  cachedConfirmedHistory,
  cachedHistory,
  cachedHistorySlice,
  fetchContext,
  fetchHistory,
  isAccessLost,
  messengerRPC,
  refArgs,
} from './messengerApi';
import type { MessengerEvent } from './messengerEvents';
import {
  parseMessages,
  type MessengerContextMeta,
  type MessengerMessage,
} from './messengerMessage';
import { messengerStorage, type MessengerOutboxItem } from './outbox';

export interface ConversationState extends MessageWindow<MessengerMessage, number> {
  meta: MessengerContextMeta | null;
  /** Newest first, with what waits to be sent. */
  timeline: TimelineEntry[];
  /** Written here and confirmed; the messages may not have them yet. */
  confirmed: MessengerMessage[];
  queued: MessengerOutboxItem[];
  loading: boolean;
  /** Earlier messages. */
  loadingMore: boolean;
  error: string;
  /** What shows comes from this device. */
  offline: boolean;
  /** The rider has no access, or nobody knows whether they have, while it is `offline`. */
  closed: boolean;
  /** The conversation with a rider who had none when the screen opened. */
  found: string | null;
  /** Changes when the list has to begin anew, perhaps around one message. */
  view: { key: number; around: string | null };
}

const PAGE_SIZE = 40;
const MOST_REFRESHED = 100;
const RELOAD_MS = 15_000;
/** So close to the newest message, in points, the rider has read it. */
const AT_NEWEST = 80;

const EMPTY: ConversationState = {
  ...EMPTY_WINDOW,
  meta: null,
  timeline: [],
  confirmed: [],
  queued: [],
  loading: true,
  loadingMore: false,
  error: '',
  offline: false,
  closed: false,
  found: null,
  view: { key: 0, around: null },
};

const LOST = { ...EMPTY_WINDOW, confirmed: [], meta: null, closed: true };

function pageOf(
  messages: MessengerMessage[],
  hasMore = messages.length === PAGE_SIZE,
): MessagePage<MessengerMessage, number> {
  return { messages, nextCursor: (hasMore && messages.at(-1)?.seq) || null };
}

/** One conversation as its screen shows it. `peer` is a rider without a conversation yet. */
export function createConversation(owner: string, context: MessengerContext, peer?: string) {
  const store = createStore<ConversationState>(() => EMPTY);
  const { getState } = store;
  const isSameAccount = whileAccount(owner);
  let arrange = createTimeline();
  /** Each look at the screen has its number: an answer for an earlier one comes too late. */
  let looks = 0;
  let isSeen = false;
  let isRunning = false;
  let isWantedAgain = false;
  let hasReadCache = false;
  let isAtNewest = true;
  let readSeq = 0;
  let queueReads = 0;
  let refreshedUpTo = 0;

  const update = (changes: Partial<ConversationState>) => {
    const old = getState();
    const next = { ...old, ...changes };
    // Others take the place of all messages that were shown: nothing is left that kept its place.
    if (changes.isChained !== undefined) arrange = createTimeline();
    const isSameTimeline = (['messages', 'confirmed', 'queued', 'isChained'] as const).every(
      (name) => old[name] === next[name],
    );
    store.setState(isSameTimeline ? next : { ...next, timeline: arrange(next) });
  };
  /** Other words, reactions and deletions, as far as the messages still show. */
  const merge = (changed: readonly MessengerMessage[]) => {
    if (!isSameAccount()) return;
    const renew = (shown: MessengerMessage[]) => {
      const ids = new Set(shown.map(({ id }) => id));
      return mergeMessages(
        shown,
        changed.filter(({ id }) => ids.has(id)),
      );
    };
    const { messages, confirmed } = getState();
    update({ messages: renew(messages), confirmed: renew(confirmed) });
  };

  const markRead = (seq: number) => {
    if (!isSeen || areCovered() || !isSameAccount() || seq <= readSeq) return;
    const before = readSeq;
    readSeq = seq;
    markMessengerRead(owner, context, seq).catch(() => {
      if (readSeq === seq) readSeq = before;
    });
  };
  const markNewestRead = () => {
    const newest = getState().messages[0];
    if (isAtNewest && newest) markRead(newest.seq);
  };

  const showCached = async (isValid: () => boolean) => {
    if (hasReadCache || context.kind === 'team') return;
    hasReadCache = true;
    const cached = await Promise.all([
      readCache(owner, `messenger-context:${contextKey(context)}`),
      cachedHistorySlice(owner, context),
      cachedHistory(owner, context),
      cachedConfirmedHistory(owner, context),
    ]).catch(() => null);
    if (!cached || !isValid()) return;
    const [meta, page, messages, confirmed] = cached;
    if (!meta && confirmed.length === 0) return;
    update({
      ...beginWith(pageOf(messages, page?.hasMore)),
      isChained: page !== null,
      meta: meta as MessengerContextMeta | null,
      confirmed,
      offline: true,
      loading: false,
    });
  };

  /** What became of messages since they were loaded; this device learns it as well. */
  const refresh = async (messages: readonly MessengerMessage[]) => {
    if (messages.length === 0) return;
    const args = { ...refArgs(context), p_ids: messages.map(({ id }) => id) };
    const current = await messengerRPC('messenger_messages', args, parseMessages);
    await storeHistory(owner, current);
    merge(current);
  };
  /** For those that the newest page doesn't reach: some each time, in turn. */
  const refreshOlder = (head: readonly MessengerMessage[]) => {
    const inHead = new Set(head.map(({ id }) => id));
    const older = getState().messages.filter(({ id }) => !inHead.has(id));
    const start = refreshedUpTo < older.length ? refreshedUpTo : 0;
    refreshedUpTo = start + MOST_REFRESHED;
    return refresh(older.slice(start, refreshedUpTo));
  };

  const findPeer = async (rider: string, isValid: () => boolean) => {
    const [found, connection] = await Promise.all([findConversation(rider), getConnection(rider)]);
    if (!isValid()) return;
    if (connection.blocked) update({ closed: true, offline: false });
    else if (found) update({ found: found.id });
    else update({ offline: false, error: '' });
  };

  /** At once, since the rider waits for the words that have come. */
  const askServer = async () => {
    const history = fetchHistory(owner, context);
    // Both end before anything fails: what a lost chat leaves on the device is deleted after that.
    const [record] = await Promise.allSettled([fetchContext(owner, context), history]);
    if (record.status === 'rejected') throw record.reason;
    return { meta: record.value, head: await history };
  };

  const loadOnce = async (isValid: () => boolean) => {
    if (peer && !context.id) return findPeer(peer, isValid);
    if (!isUUID(context.id)) return update({ closed: true });
    await showCached(isValid);
    if (!isValid()) return;
    const { meta, head } = await askServer();
    if (!isValid()) return;
    update({
      ...joinNewest(getState(), pageOf(head), isAtNewest),
      meta,
      error: '',
      offline: false,
      closed: false,
    });
    readSeq = Math.max(readSeq, meta.last_read_seq);
    markNewestRead();
    await refreshOlder(head);
  };

  const showFailure = async (error: unknown) => {
    const isLost = isAccessLost(error);
    // A club may have closed its doors meanwhile: only a live answer says who may read.
    if (isLost || context.kind === 'team') {
      isAtNewest = true;
      update(LOST);
    }
    if (isLost) {
      update({ offline: false, error: 'Доступ к чату закрыт.' });
      await forgetChat(owner, context);
      return;
    }
    const isOldServer = hasCode(error, 'PGRST202') || hasCode(error, 'does not exist');
    update({
      offline: true,
      error: isOldServer
        ? 'Новый мессенджер ещё не включён на сервере.'
        : 'Не удалось обновить чат. История и очередь сохранены на устройстве.',
    });
  };

  /** However often it is asked for during one run, one more run follows. */
  const load = async (): Promise<void> => {
    if (!isSeen || !isSameAccount()) return;
    if (isRunning) {
      isWantedAgain = true;
      return;
    }
    isRunning = true;
    const look = looks;
    const isValid = () => isSeen && look === looks && isSameAccount();
    try {
      await loadOnce(isValid);
    } catch (error) {
      if (isValid()) await showFailure(error).catch(() => {});
    }
    isRunning = false;
    if (isValid()) update({ loading: false });
    if (!isWantedAgain) return;
    isWantedAgain = false;
    await load();
  };

  const readQueue = async () => {
    const read = (queueReads += 1);
    const items = await messengerStorage.list(owner).catch(() => null);
    if (!items || read !== queueReads || !isSameAccount()) return;
    const rider = peer ?? getState().meta?.peer_id;
    const queued = items.filter((item) =>
      item.peer ? item.peer === rider : contextKey(item.context) === contextKey(context),
    );
    // Nothing waits, as before: the timeline stays as it is.
    if (queued.length + getState().queued.length > 0) update({ queued });
  };

  const hear = (event: MessengerEvent) => {
    if (event === 'read' || !isSameAccount()) return;
    if (typeof event === 'object' && event.type === 'confirmed' && event.owner === owner) {
      const { message } = event;
      if (peer && !context.id && event.peer === peer && isUUID(message.context.id)) {
        return update({ found: message.context.id });
      }
      if (contextKey(message.context) === contextKey(context)) {
        const others = getState().confirmed.filter(({ id }) => id !== message.id);
        update({ confirmed: [message, ...others] });
      }
    }
    void readQueue();
  };

  const begin = (around: string | null) => ({ key: getState().view.key + 1, around });

  const showHeld = () => {
    const { held } = getState();
    if (!held) return;
    isAtNewest = true;
    update({ ...beginWith(held), view: begin(null) });
  };

  return {
    store,
    load,
    merge,
    readQueue,
    showError: (error: string) => update({ error }),

    /** For as long as the screen exists. */
    start(): () => void {
      const stop = subscribeMessenger(hear);
      void readQueue();
      return stop;
    },

    /** For as long as the rider looks at it. */
    look(): () => void {
      isSeen = true;
      void load();
      void flushMessenger();
      const stops = [
        every(RELOAD_MS, () => void load()),
        subscribeNetworkReturn(() => void load()),
      ];
      if (context.id) stops.push(watchMessenger(owner, context, () => void load()));
      return () => {
        isSeen = false;
        looks += 1;
        for (const stop of stops) stop();
      };
    },

    /** The messages before the oldest one, from this device where it has them. */
    async loadMore(): Promise<void> {
      const { nextCursor: before, loadingMore } = getState();
      if (before === null || loadingMore) return;
      update({ loadingMore: true });
      try {
        const cached = await cachedHistorySlice(owner, context, before);
        const messages = cached?.messages ?? (await fetchHistory(owner, context, { before }));
        const page = pageOf(messages, cached?.hasMore);
        if (isSameAccount()) update(joinOlder(getState(), page, before));
        if (cached) refresh(messages).catch(() => {});
      } catch {
        update({ error: 'Не удалось загрузить предыдущие сообщения.' });
      }
      update({ loadingMore: false });
    },

    /** How far the newest message is below what the rider sees. */
    setDistance(points: number): void {
      isAtNewest = points < AT_NEWEST;
      markNewestRead();
    },

    markNewestRead,

    /** The rider has written this, and looks at it: it isn't read from the outbox first. */
    showWritten(item: MessengerOutboxItem): void {
      const others = getState().queued.filter(({ id }) => id !== item.id);
      update({ queued: [...others, item] });
      isAtNewest = true;
      showHeld();
    },

    showHeld,

    /** Shows one message in the middle of its neighbours. False when it can't be had. */
    async jump(id: string): Promise<boolean> {
      const page = await fetchHistory(owner, context, { around: id }).catch(() => []);
      if (!isSameAccount()) return false;
      if (!page.some((message) => message.id === id)) {
        update({ error: 'Исходное сообщение недоступно.' });
        return false;
      }
      isAtNewest = false;
      update({ ...beginWith(pageOf(page, true)), confirmed: [], view: begin(id) });
      // Learns whether newer messages are missing below.
      void load();
      return true;
    },
  };
}

export type Conversation = ReturnType<typeof createConversation>;

/*
 * Keeps the state of one support chat: a window of messages, the confirmations of what this device
 * sent, and the queue. Saved data shows first; the newest page then comes from the service on
 * focus, every 15 seconds, and when the network or the app returns. `start` has to run before
 * `focus`, because a load needs both flags and the account. Each page is cached before it is
 * shown, and a load ends by marking what the rider has seen as read. Results that arrive after the
 * screen has closed or the account has changed don't reach the store.
 */
import { createStore } from 'zustand/vanilla';

import { whileAccount } from '@/lib/account/accountGuard';
import { beginWith, EMPTY_WINDOW, type MessageWindow } from '@/lib/messaging/messageWindow';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { every } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';

import { supportHistory, supportRead, SupportRequestError } from './supportApi';
import {
  cachedSupport,
  cachedSupportConfirmations,
  cachedSupportPage,
  cacheSupportPage,
} from './supportCache';
import { joinNewest, joinOlder, mergeSupportMessages } from './supportMessages';
import { releaseSupportPhoto } from './supportPhotos';
import {
  removeSupportPending,
  saveSupportPending,
  supportQueue,
  type SupportPendingItem,
} from './supportQueue';
import type { SupportMessage, SupportPage } from './supportRecords';
import { refreshSupport, subscribeSupportConfirmation, useSupportState } from './supportRuntime';

interface ConversationState extends MessageWindow<SupportMessage, string> {
  /** Sent from this device; the messages may not have them yet. */
  confirmations: SupportMessage[];
  queued: SupportPendingItem[];
  /** What shows was saved on this device. */
  isSaved: boolean;
  loading: 'initial' | 'earlier' | null;
  /** What went wrong last, in the rider's words. */
  error: string;
}

const REFRESH_MS = 15_000;

/** The chat with support as one screen shows it to one account. */
export function createSupportConversation(owner: string) {
  const store = createStore<ConversationState>(() => ({
    ...EMPTY_WINDOW,
    confirmations: [],
    queued: [],
    isSaved: false,
    loading: 'initial',
    error: '',
  }));
  const { getState, setState } = store;
  const isSameAccount = whileAccount(owner);
  let isMounted = false;
  let isFocused = false;
  let isRunning = false;
  // Set once a page has been shown by `show`. A slow read of the saved chat must not replace it
  // afterwards.
  let hasSucceeded = false;
  let isAtEnd = true;
  let isMarking = false;
  let seen: string[] = [];
  // Ids that the service has accepted as read, so that they aren't reported again from this
  // screen.
  const marked = new Set<string>();

  const isAlive = () => isMounted && isSameAccount();
  const isSeen = () => isAlive() && isFocused && getAppActivity() === 'active';
  const fail = (error: string) => {
    if (isAlive()) setState({ error });
  };

  async function readSaved(): Promise<void> {
    const [all, head, confirmations] = await Promise.all([
      cachedSupport(owner),
      cachedSupportPage(owner),
      cachedSupportConfirmations(owner),
    ]);
    // An empty cache leaves `loading` at "initial", so the chat isn't taken for an empty one
    // before the service answers.
    if (!isAlive() || hasSucceeded || !(all?.length || head)) return;
    const confirmed = new Set(confirmations.map(({ id }) => id));
    // A saved head page is preferred because its cursor leads on to older pages. Without it all
    // known messages are shown, less the confirmed ones, which are held separately. Confirmations
    // that arrived during the read are merged in, not overwritten.
    setState({
      ...(head
        ? beginWith(head)
        : { messages: (all ?? []).filter(({ id }) => !confirmed.has(id)), isChained: false }),
      confirmations: mergeSupportMessages(confirmations, getState().confirmations),
      isSaved: true,
      loading: null,
    });
  }

  // Numbers the reads so that only the latest one counts. If read 1 is slow and read 2 finishes
  // first, read 1 finds the counter at 2 and drops its older list.
  let queueReads = 0;
  async function readQueue(): Promise<void> {
    const run = (queueReads += 1);
    const queued = await supportQueue(owner);
    if (isAlive() && run === queueReads) setState({ queued });
  }

  function show(page: SupportPage, cursor?: string): void {
    hasSucceeded = true;
    setState({
      ...(cursor ? joinOlder(getState(), page, cursor) : joinNewest(getState(), page, isAtEnd)),
      error: '',
      isSaved: false,
    });
  }

  async function load(cursor?: string): Promise<void> {
    // One load at a time: a call made during another is dropped, not queued. For the newest page
    // the timer asks again; `loadEarlier` has to be called again.
    if (isRunning || !isSeen()) return;
    isRunning = true;
    if (cursor) setState({ loading: 'earlier' });
    const isWanted = () => isAlive() && isFocused;
    try {
      // Older pages are answered from the cache when they are there, which lets the rider scroll
      // back without a network. The newest page is always requested.
      const saved = cursor ? await cachedSupportPage(owner, cursor) : null;
      const page = saved ?? (await supportHistory(owner, cursor));
      // A page from the cache isn't written back. If the screen has lost focus during the request,
      // the page is neither stored nor shown.
      if (isWanted() && !saved) await cacheSupportPage(owner, page, cursor);
      if (isWanted()) show(page, cursor);
    } catch (error) {
      fail(error instanceof SupportRequestError ? error.message : 'Не удалось обновить переписку');
      // The messages on screen stay after a failure and count as saved until a page is shown
      // again.
      if (isAlive()) setState({ isSaved: true });
    }
    // Reached after a failure too, and placed before the check below; otherwise a chat closed
    // during a load could never load again.
    isRunning = false;
    if (!isAlive()) return;
    setState({ loading: null });
    void markSeen();
  }

  async function markSeen(): Promise<void> {
    // With a and b seen and a already marked, only b is sent. Ids join `marked` after the service
    // has accepted them, so a failed call leaves them for the next attempt.
    const ids = seen.filter((id) => !marked.has(id));
    if (isMarking || ids.length === 0 || !isSeen()) return;
    isMarking = true;
    try {
      await supportRead(owner, ids);
      if (isAlive()) {
        for (const id of ids) marked.add(id);
        refreshSupport();
      }
    } catch {
      // The next look at the chat tries again.
    }
    isMarking = false;
  }

  return {
    store,

    /** While the screen exists. */
    start() {
      // Comes first, since the reads below drop their results while the chat isn't mounted.
      isMounted = true;
      readSaved().catch(() => {});
      void readQueue().catch(() => {});
      const stops = [
        subscribeSupportConfirmation((account, message) => {
          // Confirmations of other accounts can arrive here as well.
          if (account !== owner || !isAlive()) return;
          const { confirmations } = getState();
          setState({ confirmations: mergeSupportMessages(confirmations, [message]) });
        }),
        useSupportState.subscribe((state, before) => {
          if (state.revision !== before.revision) void readQueue().catch(() => {});
        }),
      ];
      return () => {
        isMounted = false;
        for (const stop of stops) stop();
      };
    },

    /** While it is the one in front. */
    focus() {
      isFocused = true;
      void load();
      const stops = [
        every(REFRESH_MS, () => void load()),
        subscribeNetworkReturn(() => void load()),
        subscribeAppActivity((activity) => {
          if (activity !== 'active') return;
          void load();
          // `load` returns early when one is already running, so marking doesn't rely on it.
          void markSeen();
        }),
      ];
      return () => {
        isFocused = false;
        for (const stop of stops) stop();
      };
    },

    reload() {
      refreshSupport();
      void load();
    },
    loadEarlier() {
      const { nextCursor } = getState();
      if (nextCursor) void load(nextCursor);
    },
    showHeld() {
      const { held } = getState();
      // From here on new pages may join the window directly. The held page replaces the window,
      // and older messages follow through its cursor.
      isAtEnd = true;
      if (held) setState(beginWith(held));
    },
    /** Whether the rider looks at the newest messages. */
    setAtEnd(atEnd: boolean) {
      isAtEnd = atEnd;
    },
    /** The messages before the rider's eyes. */
    setSeen(messages: readonly SupportMessage[]) {
      seen = messages.filter(({ direction }) => direction === 'outgoing').map(({ id }) => id);
      void markSeen();
    },

    /** Shows a message that has just been queued, without waiting for the next look at the queue. */
    showQueued(item: SupportPendingItem) {
      isAtEnd = true;
      // A read of the queue may already have brought this item; taking it out first avoids showing
      // it twice.
      const others = getState().queued.filter(({ id }) => id !== item.id);
      setState({ queued: [...others, item], error: '' });
      refreshSupport();
    },
    async retry(item: SupportPendingItem) {
      try {
        // Items with `failed` set are skipped when the queue is sent, so the flag has to go before
        // the refresh.
        await saveSupportPending({ ...item, failed: false, error: '' });
        refreshSupport();
      } catch {
        fail('Не удалось повторить отправку');
      }
    },
    /** Gives up a message that the service refuses. */
    async discard({ id, file }: SupportPendingItem) {
      try {
        // The item goes before its file, so that no queued message names a deleted photo.
        await removeSupportPending(owner, id);
        await releaseSupportPhoto(file?.uri);
        refreshSupport();
      } catch {
        fail('Не удалось удалить сообщение');
      }
    },
  };
}

export type SupportConversation = ReturnType<typeof createSupportConversation>;

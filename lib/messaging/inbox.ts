import { createStore } from 'zustand/vanilla';

import { whileAccount } from '@/lib/account/accountGuard';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after, every } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';

import { readCache, saveCache } from './messagesCache';
import type { MessengerContext } from './messagePayload';
import { fetchInbox, INBOX_PAGE_SIZE } from './messengerApi';
import { subscribeMessenger } from './messengerEvents';
import type { InboxItem } from './messengerMessage';
import { messengerStorage, type MessengerOutboxItem } from './outbox';
import { useMessengerUnread } from './unreadState';

export type InboxFilter = '' | 'direct' | 'event' | 'team' | 'unread';

interface InboxState {
  rows: InboxItem[];
  queued: MessengerOutboxItem[];
  query: string;
  filter: InboxFilter;
  /** "initial": there is nothing to show yet. "poll" looks for news and shows nothing of it. */
  loading: 'initial' | 'poll' | 'refresh' | 'more' | 'idle';
  error: string;
  /** Older chats follow. */
  more: boolean;
  /** The rows were saved on this device. */
  isSaved: boolean;
}

const CACHE_KEY = 'messenger-inbox';
const PAUSE_MS = 250;
const REFRESH_MS = 15_000;

const keyOf = ({ kind, id }: Pick<InboxItem, 'kind' | 'id'>) => `${kind}:${id}`;
const descending = (a: string, b: string) => (a === b ? 0 : a < b ? 1 : -1);

/** A rider may have left the club since: only the server can say that its chat is still theirs. */
const withoutClubs = (rows: readonly InboxItem[]) => rows.filter(({ kind }) => kind !== 'team');

/** The newest page over the pages that were loaded before. */
function mergePages(page: readonly InboxItem[], shown: readonly InboxItem[]): InboxItem[] {
  const fresh = new Set(page.map(keyOf));
  return [...page, ...withoutClubs(shown).filter((row) => !fresh.has(keyOf(row)))].sort(
    (a, b) =>
      descending(a.updated_at, b.updated_at) ||
      descending(a.kind, b.kind) ||
      descending(a.id, b.id),
  );
}

const listed = new Map<string, InboxItem>();

/** A chat as the list has last shown it: its screen opens with that name and picture. */
export function listedChat(owner: string, context: MessengerContext): InboxItem | undefined {
  return listed.get(`${owner}:${keyOf(context)}`);
}

/** All chats of one account, the latest first. */
export function createInbox(owner: string) {
  const store = createStore<InboxState>(() => ({
    rows: [],
    queued: [],
    query: '',
    filter: '',
    loading: 'initial',
    error: '',
    more: false,
    isSaved: false,
  }));
  const { getState, setState } = store;
  store.subscribe(({ rows }) => {
    for (const row of rows) listed.set(`${owner}:${keyOf(row)}`, row);
  });
  const isSameAccount = whileAccount(owner);
  let isMounted = false;
  let isFocused = false;
  let isAnswered = false;
  let hasLaterPages = false;
  let answeredKey: string | null = null;
  let generation = 0;
  let isBusy = false;
  let stopCycle = () => {};

  async function load(loading: 'poll' | 'refresh' | 'more'): Promise<void> {
    const { filter, query, rows } = getState();
    const cursor = loading === 'more' ? rows.at(-1) : undefined;
    if (loading === 'more' && (isBusy || !cursor)) return;
    const run = (generation += 1);
    const isLatest = () => run === generation && isSameAccount();
    isBusy = true;
    if (loading !== 'poll' || getState().loading !== 'initial') setState({ loading });
    const key = `${filter}:${query}`;
    try {
      const page = await fetchInbox(cursor, filter, query);
      if (!isLatest()) return;
      const shown = getState().rows;
      const isMerged = !cursor && key === answeredKey && hasLaterPages;
      const known = new Set(shown.map(keyOf));
      isAnswered = true;
      hasLaterPages = cursor !== undefined || isMerged;
      answeredKey = key;
      setState({
        rows: cursor
          ? [...shown, ...page.filter((row) => !known.has(keyOf(row)))]
          : isMerged
            ? mergePages(page, shown)
            : page,
        ...(!isMerged && { more: page.length === INBOX_PAGE_SIZE }),
        error: '',
        isSaved: false,
      });
      if (!cursor && key === ':') saveCache(owner, CACHE_KEY, page).catch(() => {});
    } catch {
      if (!isLatest()) return;
      setState({
        rows: withoutClubs(getState().rows),
        error: 'Не удалось обновить список чатов. Потяните вниз для повтора.',
        isSaved: true,
      });
    }
    isBusy = false;
    setState({ loading: 'idle' });
  }

  /** Begins anew with each change of what is asked for; what was asked for before is dropped. */
  function restartCycle(): void {
    stopCycle();
    generation += 1;
    isBusy = false;
    if (!isFocused) return;
    const poll = () => {
      if (getAppActivity() === 'active') void load('poll');
    };
    const stops = [
      after(PAUSE_MS, () => void load('poll')),
      every(REFRESH_MS, poll),
      subscribeAppActivity(poll),
      subscribeNetworkReturn(poll),
      // The header has heard of a message, or of one that was read elsewhere.
      useMessengerUnread.subscribe((state, before) => {
        if (state.count !== before.count) poll();
      }),
    ];
    stopCycle = () => stops.forEach((stop) => stop());
  }

  async function readSaved(): Promise<void> {
    const saved = (await readCache(owner, CACHE_KEY)) as InboxItem[] | null;
    if (!saved || isAnswered || !isMounted || !isSameAccount()) return;
    const { filter, query } = getState();
    if (filter || query) return;
    setState({ rows: withoutClubs(saved), isSaved: true, loading: 'poll' });
  }

  async function readOutbox(): Promise<void> {
    const queued = await messengerStorage.list(owner);
    if (isMounted && isSameAccount()) setState({ queued });
  }

  return {
    store,

    /** While the screen exists. */
    start() {
      isMounted = true;
      readSaved().catch(() => {});
      const read = () => void readOutbox().catch(() => {});
      read();
      const unsubscribe = subscribeMessenger(read);
      return () => {
        isMounted = false;
        unsubscribe();
      };
    },
    /** While it is the one in front. */
    focus() {
      isFocused = true;
      restartCycle();
      return () => {
        isFocused = false;
        restartCycle();
      };
    },

    setQuery(query: string) {
      setState({ query });
      restartCycle();
    },
    setFilter(filter: InboxFilter) {
      if (filter === getState().filter) return;
      setState({ filter, rows: [], more: false, loading: 'initial' });
      restartCycle();
    },
    refresh: () => load('refresh'),
    loadMore: () => load('more'),
  };
}

/** A message for a club is listed while its chat is: the rider may have left the club. */
export function visibleQueue({
  queued,
  rows,
}: Pick<InboxState, 'queued' | 'rows'>): MessengerOutboxItem[] {
  const shown = new Set(rows.map(keyOf));
  return queued.filter(({ context }) => context.kind !== 'team' || shown.has(keyOf(context)));
}

import { createStore } from 'zustand/vanilla';

import { whileAccount } from '@/lib/account/accountGuard';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after, wallTime } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';
import { isRecent } from '@/lib/time/isRecent';

import { listListingPage, type ListingCursor, type ListingQuery } from './classifiedsApi';
import { isAccessDenied } from './classifiedsAccess';
import { FEED_CACHE_TTL, forgetFeedCache, readFeedCache, saveFeedCache } from './feedCache';
import type { Listing } from './listing';
import { emptyListingFilters, listingFilterChips } from './listingFilters';

export interface ListingPages {
  items: Listing[];
  /** The first page is awaited and nothing is shown yet. */
  loading: boolean;
  /** The latest first page didn't come. */
  failed: boolean;
  loadingMore: boolean;
  moreFailed: boolean;
  hasMore: boolean;
}

const INITIAL: ListingPages = {
  items: [],
  loading: true,
  failed: false,
  loadingMore: false,
  moreFailed: false,
  hasMore: false,
};

function appendUnique(shown: readonly Listing[], items: readonly Listing[]): Listing[] {
  const byId = new Map([...shown, ...items].reverse().map((item) => [item.id, item]));
  return [...byId.values()].reverse();
}

/** Only the feed that everybody sees first is worth keeping. */
function isPlainFeed({ filters = emptyListingFilters, sellerId, favoriteIds, mine }: ListingQuery) {
  const isNarrowed = !!sellerId || !!favoriteIds || !!mine;
  return !isNarrowed && !filters.query && listingFilterChips(filters).length === 0;
}

/**
 * A list of listings, page by page, for one account and query. It works while somebody looks at it
 * and begins anew at each return, so that nothing sold or hidden meanwhile stays on the screen. What
 * was there stands in until then: whoever comes back from a listing finds the place again.
 */
export function createListingPages(owner: string, query: ListingQuery, cacheable: boolean) {
  const store = createStore<ListingPages>(() => INITIAL);
  const { getState, setState } = store;
  const isAccount = whileAccount(owner);
  const usesCache = cacheable && isPlainFeed(query);
  let isOpen = false;
  /** The first page is being asked for. */
  let isReading = false;
  /** Answers to an earlier run are dropped. */
  let run = 0;
  let cursor: ListingCursor | null = null;
  /** What is shown has come in this run. */
  let isAnswered = false;
  let stopExpiry = () => {};
  let leftAt = 0;

  const reset = (items: Listing[] = []) => {
    stopExpiry();
    cursor = null;
    isAnswered = false;
    run += 1;
    // Above what is shown a warning stays until the answer, or the list would jump with each attempt.
    const failed = items.length > 0 && getState().failed;
    setState({ ...INITIAL, items, loading: items.length === 0, failed }, true);
  };
  const currentRun = () => {
    const started = run;
    return () => isOpen && run === started && isAccount();
  };

  async function showCached(isCurrent: () => boolean, isWanted: () => boolean, onEnd: () => void) {
    const cached = await readFeedCache(owner);
    const left = cached ? cached.startedAt + FEED_CACHE_TTL - wallTime() : 0;
    if (!cached || left <= 0 || !isWanted() || !isCurrent()) return;
    setState({ items: cached.items, loading: false });
    stopExpiry = after(left, () => {
      if (isCurrent()) onEnd();
    });
  }

  /** Shows what the rider has left until the list has come as far again. */
  async function loadFirst(left: Listing[] = []) {
    if (!isOpen || !isAccount()) return;
    reset(left);
    const isCurrent = currentRun();
    const startedAt = wallTime();
    isReading = true;
    let isCacheWanted = usesCache && left.length === 0;
    const expire = () => setState({ items: [], loading: isReading, failed: !isReading });
    if (isCacheWanted) void showCached(isCurrent, () => isCacheWanted, expire);
    else if (left.length > 0) {
      stopExpiry = after(FEED_CACHE_TTL, () => {
        if (isCurrent()) expire();
      });
    }
    try {
      let { items, next } = await listListingPage(query);
      if (!isCurrent()) return;
      isCacheWanted = false;
      if (usesCache) saveFeedCache(owner, { startedAt, items });
      let shown = appendUnique([], items);
      while (next && shown.length < left.length) {
        ({ items, next } = await listListingPage(query, next));
        if (!isCurrent()) return;
        shown = appendUnique(shown, items);
      }
      stopExpiry();
      cursor = next;
      isAnswered = true;
      setState({ ...INITIAL, items: shown, loading: false, hasMore: next !== null });
    } catch (error) {
      if (!isCurrent()) return;
      if (isAccessDenied(error)) {
        isCacheWanted = false;
        stopExpiry();
        forgetFeedCache(owner);
        setState({ items: [] });
      }
      setState({ loading: false, failed: true });
    } finally {
      if (isCurrent()) isReading = false;
    }
  }

  /**
   * Keeps what is shown until then: one of the listings has changed, or the network is back. What is
   * known of the change shows at once, since a slow line would let it look undone.
   */
  const update = (changed?: Partial<Listing>) => {
    const items = getState().items.map((item) =>
      item.id === changed?.id ? { ...item, ...changed } : item,
    );
    setState({ items });
    void loadFirst(items);
  };

  async function loadFurther() {
    const isCurrent = currentRun();
    if (!isCurrent() || !cursor || getState().loadingMore) return;
    setState({ loadingMore: true, moreFailed: false });
    try {
      const { items, next } = await listListingPage(query, cursor);
      if (!isCurrent()) return;
      cursor = next;
      setState({
        items: appendUnique(getState().items, items),
        hasMore: next !== null,
        loadingMore: false,
      });
    } catch (error) {
      if (!isCurrent()) return;
      if (isAccessDenied(error)) {
        forgetFeedCache(owner);
        cursor = null;
        setState({ ...INITIAL, loading: false, failed: true });
      } else setState({ loadingMore: false, moreFailed: true });
    }
  }

  return {
    store,
    /** Somebody looks at the list. */
    start() {
      isOpen = true;
      const isBackSoon = isRecent(leftAt, FEED_CACHE_TTL);
      if (getAppActivity() === 'active') void loadFirst(isBackSoon ? getState().items : []);
      const stopWatching = subscribeAppActivity((activity) => {
        if (activity === 'active') void loadFirst();
        else reset();
      });
      const stopListening = subscribeNetworkReturn(
        () => {
          if (getState().moreFailed) void loadFurther();
          else if (!isAnswered) update();
        },
        () => !isReading && (getState().failed || getState().moreFailed),
      );
      return () => {
        isOpen = false;
        leftAt = wallTime();
        stopExpiry();
        stopWatching();
        stopListening();
      };
    },
    refresh: () => void loadFirst(),
    update,
    loadMore() {
      if (!getState().moreFailed) void loadFurther();
    },
    retry: () => void (getState().moreFailed ? loadFurther() : loadFirst()),
  };
}

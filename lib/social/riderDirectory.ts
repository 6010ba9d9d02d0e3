/*
 * Keeps a paged list of riders in a store that a screen can watch, for one account. Starting it
 * finds the rider's own region, puts that into the filters and loads the first page; filters,
 * further pages, refreshes and retries then all go through one loader that runs a single request
 * at a time. The request, the typing pause and the next offset live beside the store, in variables
 * that the methods share. An answer counts only if its request is still the running one and the
 * account is still current.
 */
import { createStore } from 'zustand/vanilla';

import { whileAccount } from '@/lib/account/accountGuard';
import { queryWithDeadline, type DeadlineQuery } from '@/lib/notifications/queryDeadline';
import { after } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';

import {
  directoryRegion,
  EMPTY_RIDER_FILTERS,
  loadDirectoryPage,
  type DirectoryPage,
} from './directoryPages';
import type { RiderFilters, RiderProfile } from './riderApi';

export interface RiderDirectoryState {
  filters: RiderFilters;
  rows: RiderProfile[];
  loading: 'initial' | 'refresh' | 'more' | 'idle';
  /** `offset` tells whether the first riders or further ones are missing. */
  error: { offset: number; message: string } | null;
  more: boolean;
  /** The rider's own region is known, or known to be out of reach. */
  ready: boolean;
}

const TYPING_MS = 300;

const failure = (what: string) => `Не удалось загрузить ${what}. Проверьте интернет и повторите.`;

/**
 * All riders, page by page, for one account: it begins with the rider's own region. For another than
 * the current one it stays empty.
 */
export function createRiderDirectory(ownerId: string) {
  const isCurrent = whileAccount(ownerId);
  const store = createStore<RiderDirectoryState>(() => ({
    filters: EMPTY_RIDER_FILTERS,
    rows: [],
    loading: isCurrent() ? 'initial' : 'idle',
    error: null,
    more: false,
    ready: false,
  }));
  const { getState, setState } = store;
  // Comes from the page loader and not from the number of rows, since riders that come twice are
  // dropped.
  let nextOffset = 0;
  // While this is set no riders are loaded, and a retry looks for the region first.
  let regionFailed = false;
  let running: DeadlineQuery<DirectoryPage | null> | null = null;
  let stopWaiting = () => {};
  // Raised by each region search and each stop, so that an overtaken search finds another number
  // and gives up.
  let runs = 0;

  const cancel = () => {
    stopWaiting();
    running?.cancel();
    // An answer that still arrives no longer matches `running` and is dropped in `load`.
    running = null;
  };

  const load = async (offset: number, loading: RiderDirectoryState['loading']) => {
    if (running || regionFailed || !getState().ready) return;
    const query = queryWithDeadline((signal) =>
      loadDirectoryPage(getState().filters, offset, () => !signal.aborted && isCurrent(), signal),
    );
    running = query;
    setState({ loading, error: null });
    // A rejected request and an answer of null both count as a failure.
    const page = await query.promise.catch(() => null);
    // Other filters, or nobody who looks at the list: what came is of no use.
    if (running !== query || !isCurrent()) return;
    running = null;
    if (!page) {
      const message = failure(offset === 0 ? 'райдеров' : 'следующих райдеров');
      setState({ loading: 'idle', error: { offset, message } });
      return;
    }
    // The first page replaces the list only when it has come, so a refresh leaves the old rows in
    // view until then.
    const shown = offset === 0 ? [] : getState().rows;
    const listed = new Set(shown.map(({ id }) => id));
    nextOffset = page.nextOffset;
    setState({
      loading: 'idle',
      rows: [...shown, ...page.rows.filter(({ id }) => !listed.has(id))],
      more: page.more,
    });
  };

  const setFilters = (filters: RiderFilters) => {
    cancel();
    setState({ filters });
    // Before the region is known the filters are only stored; `findRegion` later keeps their
    // search text and replaces the rest.
    if (regionFailed || !getState().ready) return;
    setState({ rows: [], more: false, error: null, loading: 'initial' });
    const begin = () => void load(0, 'initial');
    // Only a typed name waits for the pause. A changed region or a cleared search loads at once.
    if (filters.search.trim()) stopWaiting = after(TYPING_MS, begin);
    else begin();
  };

  const findRegion = async () => {
    if (!isCurrent()) return;
    const run = (runs += 1);
    regionFailed = false;
    setState({ ready: false, loading: 'initial', error: null });
    const region = await directoryRegion(ownerId).catch(() => null);
    if (run !== runs || !isCurrent()) return;
    regionFailed = region === null;
    // Has to come before `setFilters`, which loads nothing while `ready` is false.
    setState({ ready: true });
    // A name that was typed meanwhile stays.
    if (region !== null) {
      setFilters({ ...EMPTY_RIDER_FILTERS, search: getState().filters.search, region });
    } else setState({ loading: 'idle', error: { offset: 0, message: failure('регион поиска') } });
  };

  /** Reads what is missing, also when a request for it runs: it may hang. */
  const retry = () => {
    const { ready, loading, error } = getState();
    if (regionFailed || !ready) return void findRegion();
    // Nothing has failed and nothing runs, so nothing is missing.
    if (!error && loading === 'idle') return;
    cancel();
    // A failed request is repeated from its own offset. A hanging one has no error yet: a further
    // page starts again from `nextOffset`, anything else from 0.
    const offset = error?.offset ?? (loading === 'more' ? nextOffset : 0);
    void load(offset, offset === 0 ? 'refresh' : 'more');
  };

  return {
    store,
    start() {
      void findRegion();
      const stopListening = subscribeNetworkReturn(retry, () => !!getState().error);
      return () => {
        stopListening();
        // `cancel` doesn't reach a region search, so the raised number makes it drop its result.
        runs += 1;
        cancel();
      };
    },
    setFilters,
    refresh: () => void load(0, 'refresh'),
    loadMore() {
      const { more, error, loading } = getState();
      // A failed page isn't asked for again by scrolling on; that is left to `retry`.
      if (more && !error && loading === 'idle') void load(nextOffset, 'more');
    },
    retry,
  };
}

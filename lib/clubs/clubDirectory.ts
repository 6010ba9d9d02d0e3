import { createStore } from 'zustand/vanilla';

import { captureAccount } from '@/lib/account/accountGuard';
import { after, every } from '@/lib/platform/clock';
import type { PickedPlace } from '@/lib/search/pickedPlace';

import { CLUB_PAGE_SIZE, searchClubs, type ClubDirectoryRow } from './clubApi';
import { clubError } from './clubErrors';

export interface ClubFilters {
  place: PickedPlace | null;
  /** Empty for any. */
  discipline: '' | 'enduro' | 'mx';
}

export const EMPTY_CLUB_FILTERS: ClubFilters = { place: null, discipline: '' };

interface ClubSearch extends ClubFilters {
  query: string;
  /** Only the clubs that the rider belongs to, or may yet join. */
  mine: boolean;
}

type Mode = 'refresh' | 'more';

interface ClubDirectoryState {
  search: ClubSearch;
  rows: ClubDirectoryRow[];
  /** There may be further rows. */
  more: boolean;
  loading: Mode | null;
  error: { mode: Mode; message: string } | null;
}

const TYPING_MS = 300;
const REFRESH_MS = 15_000;

/** Reads the clubs from one place in the list up to another, or to its end. */
async function readClubs(search: ClubSearch, from: number, to: number, signal: AbortSignal) {
  const { query, mine, place, discipline } = search;
  const rows: ClubDirectoryRow[] = [];
  for (;;) {
    const offset = from + rows.length;
    const page = await searchClubs(query, mine, place, discipline, offset, { signal });
    rows.push(...page);
    const more = page.length === CLUB_PAGE_SIZE;
    if (!more || from + rows.length >= to) return { rows, more };
  }
}

/** All clubs, page by page, for one account. While it is looked at, it stays fresh. */
export function createClubDirectory(ownerId: string) {
  const store = createStore<ClubDirectoryState>(() => ({
    search: { ...EMPTY_CLUB_FILTERS, query: '', mine: false },
    rows: [],
    more: false,
    loading: 'refresh',
    error: null,
  }));
  const { getState, setState } = store;
  const account = captureAccount(ownerId);
  let isSeen = false;
  let received = 0;
  let running: AbortController | null = null;
  let moreAfterRefresh = false;
  let stopTyping: (() => void) | null = null;

  const stop = () => {
    running?.abort();
    running = null;
    moreAfterRefresh = false;
  };

  const load = async (mode: Mode): Promise<void> => {
    if (!isSeen || running || stopTyping) return;
    const request = new AbortController();
    running = request;
    setState({ loading: mode, error: null });
    const from = mode === 'more' ? received : 0;
    const to = mode === 'more' ? received + CLUB_PAGE_SIZE : received;
    const isWanted = () => running === request && account.isCurrent();
    try {
      const found = await readClubs(getState().search, from, to, request.signal);
      if (!isWanted()) return;
      const shown = mode === 'more' ? getState().rows : [];
      // A club that moved between two pages keeps its first place, with what was read last.
      const rows = new Map([...shown, ...found.rows].map((club) => [club.id, club]));
      received = from + found.rows.length;
      setState({ rows: [...rows.values()], more: found.more, loading: null });
    } catch (error) {
      if (!isWanted()) return;
      moreAfterRefresh = false;
      setState({ loading: null, error: { mode, message: clubError(error) } });
    }
    running = null;
    if (moreAfterRefresh) {
      moreAfterRefresh = false;
      loadMore();
    }
  };

  const loadMore = () => {
    const { more, error } = getState();
    if (!more || error) return;
    if (running) moreAfterRefresh = getState().loading === 'refresh';
    else void load('more');
  };

  const beginAnew = () => {
    stopTyping?.();
    stopTyping = null;
    stop();
    received = 0;
    setState({ rows: [], more: false, loading: 'refresh', error: null });
    void load('refresh');
  };

  return {
    store,
    /** Call it while the rider looks at the list. */
    start() {
      isSeen = true;
      void load('refresh');
      const stopRefreshing = every(REFRESH_MS, () => {
        if (!getState().error) void load('refresh');
      });
      return () => {
        isSeen = false;
        stopRefreshing();
        stop();
      };
    },
    setQuery(query: string) {
      setState({ search: { ...getState().search, query } });
      stopTyping?.();
      stopTyping = after(TYPING_MS, beginAnew);
    },
    change(changes: Partial<Omit<ClubSearch, 'query'>>) {
      setState({ search: { ...getState().search, ...changes } });
      beginAnew();
    },
    loadMore,
    retry() {
      const { error } = getState();
      if (error) void load(error.mode);
    },
  };
}

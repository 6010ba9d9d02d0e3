import { createStore } from 'zustand/vanilla';

import { whileAccount } from '@/lib/account/accountGuard';
import { every } from '@/lib/platform/clock';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';
import type { PickedPlace } from '@/lib/search/pickedPlace';

import { CLUB_PAGE_SIZE, type ClubDirectoryRow } from './clubApi';
import { clubError } from './clubErrors';

export interface ClubFilters {
  place: PickedPlace | null;
  /** Empty for any. */
  discipline: '' | 'enduro' | 'mx';
}

export const EMPTY_CLUB_FILTERS: ClubFilters = { place: null, discipline: '' };

/** Reads the rows from this place in the list on; fewer than a full page are the last ones. */
export type LoadClubPage = (offset: number, signal: AbortSignal) => Promise<ClubDirectoryRow[]>;

type Mode = 'refresh' | 'more';

interface ClubDirectoryState {
  rows: ClubDirectoryRow[];
  /** There may be further rows. */
  more: boolean;
  loading: Mode | null;
  error: { mode: Mode; message: string } | null;
}

const REFRESH_MS = 15_000;

/** Reads the clubs from one place in the list up to another, or to its end. */
async function readClubs(loadPage: LoadClubPage, from: number, to: number, signal: AbortSignal) {
  const rows: ClubDirectoryRow[] = [];
  for (;;) {
    const page = await loadPage(from + rows.length, signal);
    rows.push(...page);
    const more = page.length === CLUB_PAGE_SIZE;
    if (!more || from + rows.length >= to) return { rows, more };
  }
}

/** The clubs that `loadPage` finds, for one account. While they are looked at, they stay fresh. */
export function createClubDirectory(ownerId: string, loadPage: LoadClubPage) {
  const store = createStore<ClubDirectoryState>(() => ({
    rows: [],
    more: false,
    loading: 'refresh',
    error: null,
  }));
  const { getState, setState } = store;
  const isAccount = whileAccount(ownerId);
  let isSeen = false;
  let received = 0;
  let running: AbortController | null = null;
  let moreAfterRefresh = false;

  const stop = () => {
    running?.abort();
    running = null;
    moreAfterRefresh = false;
  };

  const load = async (mode: Mode): Promise<void> => {
    if (!isSeen || running) return;
    const request = new AbortController();
    running = request;
    setState({ loading: mode, error: null });
    const from = mode === 'more' ? received : 0;
    const to = mode === 'more' ? received + CLUB_PAGE_SIZE : received;
    const isWanted = () => running === request && isAccount();
    try {
      const found = await readClubs(loadPage, from, to, request.signal);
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

  return {
    store,
    /** Call it while the rider looks at the list. */
    start() {
      isSeen = true;
      void load('refresh');
      const stops = [
        every(REFRESH_MS, () => {
          if (!getState().error) void load('refresh');
        }),
        subscribeNetworkReturn(
          () => {
            stop();
            const { error, loading } = getState();
            void load(error?.mode ?? loading ?? 'refresh');
          },
          () => !!getState().error,
        ),
        stop,
      ];
      return () => {
        isSeen = false;
        for (const end of stops) end();
      };
    },
    loadMore,
    retry() {
      const { error } = getState();
      if (error) void load(error.mode);
    },
  };
}

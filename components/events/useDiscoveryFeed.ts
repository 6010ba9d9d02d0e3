/*
 * Joins the race catalog, the account's events and the attendance rows into one object for the
 * events tab. Items are built from races and events, attendance is asked for just those items, and
 * the selection is then made from items, filters and rows. The home area decides whether there can
 * be a selection at all: until it is read, or while the home view has no area, the list stays
 * empty and the flags tell the reason.
 */
import { useState } from 'react';

import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import { buildDiscoveryItems, lastTurn } from '@/lib/events/discovery';
import { discoveryChips, kindChips } from '@/lib/events/discoveryFilters';
import { useDiscoveryFilters } from '@/lib/events/discoveryView';
import { useEventHomeArea } from '@/lib/events/homeAreaState';
import { useEventHomeAreaLifecycle } from '@/lib/events/homeAreaStore';
import { selectDiscoveryItems } from '@/lib/events/selectDiscovery';
import { useAttendance } from '@/lib/events/useAttendance';
import { useEventQuery } from '@/lib/events/useEventQuery';
import { RACES } from '@/lib/races/raceCatalog';
import { useNow } from '@/lib/time/useNow';

import { refreshRaces } from './refreshRaces';

/** What the events tab shows, and why something is missing from it. */
export function useDiscoveryFeed() {
  const query = useEventQuery();
  const { identity } = query;
  useEventHomeAreaLifecycle(identity);
  const home = useEventHomeArea();
  const { filters, viewScope } = useDiscoveryFilters();
  const races = useCatalogs(() => RACES);
  // A calendar that has arrived has races; one that can't has a reason.
  const racesLoading = useCatalogs(({ errors }) => RACES.length === 0 && !errors.races);

  const items = buildDiscoveryItems(races, query.allEvents);
  const attendance = useAttendance(
    items.map((item) =>
      item.source === 'race'
        ? { kind: 'race', id: item.race.id }
        : { kind: 'event', id: item.event.id },
    ),
  );
  const { rows } = attendance;
  const now = lastTurn(items, useNow('minute'));

  const isOwn = home.ownerId === identity;
  const homeArea = isOwn ? home.homeArea : null;
  // A visitor (null) waits for nothing. An identity that is still undefined is not hydrated, and
  // an account waits until the home state is its own and has been read.
  const isHydrated = identity === null || (identity !== undefined && isOwn && home.hydrated);
  const hasNoHome = !homeArea && viewScope === 'home';
  // On a new phone the server may know the place.
  const isFindingHome = hasNoHome && isOwn && !!identity && home.syncing;
  const needsHome = hasNoHome && !isFindingHome;
  const selection =
    isHydrated && !hasNoHome ? selectDiscoveryItems(items, filters, rows, now) : NO_ITEMS;
  // Rows that are already there count as an answer, so loading attendance again doesn't bring the
  // pending state back. For a visitor it is never pending.
  const friendsPending =
    filters.friends &&
    (identity === undefined ||
      (identity !== null && attendance.loading && Object.keys(rows).length === 0));

  const [refreshing, setRefreshing] = useState(false);
  const refresh = async () => {
    if (refreshing) return;
    setRefreshing(true);
    // Waits for all three and doesn't reject when one of them does, so a failed load can't leave
    // the refreshing state on.
    await Promise.allSettled([refreshRaces(), query.load(), attendance.load()]);
    setRefreshing(false);
  };

  return {
    identity,
    events: query.allEvents,
    items,
    rows,
    selection,
    filters,
    viewScope,
    chips: [
      ...kindChips(filters.kind),
      ...discoveryChips(filters).filter(({ key }) => key !== 'location'),
    ],
    home: { ...home, homeArea, isOwn },
    /** The device has said where to look; links, search and filters wait for it. */
    isHydrated,
    /** Until then nobody knows where to look. */
    isReady: isHydrated && !isFindingHome,
    needsHome,
    isLoading: query.loading || racesLoading,
    arePlansLoading: query.loading || attendance.loading,
    friendsPending,
    error: [query.error, attendance.error].filter(Boolean).join(' '),
    refreshing,
    refresh,
  };
}

/**
 * One shared array, so an empty selection stays the same object from render to render.
 */
const NO_ITEMS: ReturnType<typeof selectDiscoveryItems> = [];

export type DiscoveryFeed = ReturnType<typeof useDiscoveryFeed>;

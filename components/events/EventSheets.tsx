/*
 * Renders whichever sheet the feed screen has marked as open: search, home area, filters, sort or
 * plans. The open sheet is the parent's state, so at most one is chosen at a time, and sheets
 * close or switch by calling onOpen. Data comes from the feed, while changes go to the filter
 * store or the home area store. Every sheet but the search sits in its own OverlayPresence, which
 * stays mounted while its content comes and goes.
 */
import { router } from 'expo-router';

import { OverlayPresence } from '@/components/ui/OverlayPresence';
import type { DiscoveryFilters } from '@/lib/events/discoveryItem';
import { useDiscoveryFilters } from '@/lib/events/discoveryView';
import { homeAreaFilters } from '@/lib/events/homeArea';
import { saveHomeArea } from '@/lib/events/homeAreaStore';

import { DiscoveryFilterSheet } from './DiscoveryFilterSheet';
import { DiscoverySortSheet } from './DiscoverySortSheet';
import { EventSearch } from './EventSearch';
import type { FeedSheet } from './feedSheets';
import { HomeAreaSheet } from './HomeAreaSheet';
import { PlansCalendar } from './PlansCalendar';
import type { DiscoveryFeed } from './useDiscoveryFeed';

interface EventSheetsProps {
  feed: DiscoveryFeed;
  /**
   * Null means that nothing is open; onOpen takes null for the same purpose.
   */
  open: FeedSheet | null;
  onOpen: (sheet: FeedSheet | null) => void;
}

/**
 * The fields that apply compares to decide whether the weekend restriction still holds.
 */
const WEEKEND_FIELDS = ['kind', 'period', 'from', 'to'] as const;

/** All that opens over the feed. The feed itself comes without this code. */
export function EventSheets({ feed, open, onOpen }: EventSheetsProps) {
  const { identity, filters, home } = feed;
  const { setFilters, replaceFilters } = useDiscoveryFilters.getState();
  const close = () => onOpen(null);

  // Takes the complete filter set from the sheet and replaces the old one instead of merging into
  // it.
  const apply = (next: DiscoveryFilters, isReset?: true) => {
    close();
    // Weekend-only survives just as long as kind, period and both dates are untouched. With it on,
    // a new pace or area keeps it; changing the period makes this false, and the flag is stored as
    // false.
    const isSameWeekend = WEEKEND_FIELDS.every((field) => next[field] === filters[field]);
    const weekendOnly = isSameWeekend && next.weekendOnly;
    // A reset passes 'home' as the second argument; an ordinary apply leaves it undefined.
    replaceFilters({ ...next, weekendOnly }, isReset && 'home');
  };
  return (
    <>
      {open === 'search' ? (
        <EventSearch feed={feed} onFilters={() => onOpen('filters')} onClose={close} />
      ) : null}
      <OverlayPresence>
        {open === 'home' ? (
          <HomeAreaSheet
            homeArea={home.homeArea}
            owner={identity}
            onSave={(area) => saveHomeArea(identity ?? '', area)}
            onLogin={() => router.push('/(auth)/login')}
            onClose={close}
          />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {open === 'filters' ? (
          <DiscoveryFilterSheet
            filters={filters}
            resetFilters={() => homeAreaFilters(home.homeArea)}
            onApply={apply}
            onClose={close}
          />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {open === 'sort' ? (
          <DiscoverySortSheet
            filters={filters}
            onChange={(sort, sortOrigin) => {
              close();
              // The origin is sent only if the sheet supplied one, so the update holds no
              // sortOrigin key set to undefined.
              setFilters(sortOrigin ? { sort, sortOrigin } : { sort });
            }}
            onClose={close}
          />
        ) : null}
      </OverlayPresence>
      <OverlayPresence>
        {open === 'plans' ? (
          <PlansCalendar
            items={feed.items}
            attendance={feed.rows}
            identity={identity}
            loading={feed.arePlansLoading}
            error={feed.error}
            onRetry={() => void feed.refresh()}
            onClose={close}
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}

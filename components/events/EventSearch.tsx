/*
 * Connects the shared search screen to the event feed. It builds the searchable documents from
 * races, places and the feed's events, and separately passes the events that pass the current
 * filters. That second set is selected with a blank query, so the query already applied to the
 * feed doesn't narrow a new search. What the rider picks or types ends up in the filter store or
 * in a navigation, and the search closes.
 */
import { router } from 'expo-router';
import { useEffect } from 'react';

import { UnifiedMapSearch } from '@/components/search/UnifiedMapSearch';
import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import { refreshCatalogs } from '@/lib/catalogs/refreshCatalogs';
import { useDiscoveryFilters } from '@/lib/events/discoveryView';
import { areaLabel, filterSummary } from '@/lib/events/feedLabels';
import { selectDiscoveryItems } from '@/lib/events/selectDiscovery';
import { usePlaces } from '@/lib/places/placeCatalog';
import { RACES } from '@/lib/races/raceCatalog';
import { catalogDocuments, eventDocuments } from '@/lib/search/documents';
import { geographyPlace, isGeography, type RankedDocument } from '@/lib/search/searchDocument';
import { useNow } from '@/lib/time/useNow';

import type { DiscoveryFeed } from './useDiscoveryFeed';

interface EventSearchProps {
  feed: DiscoveryFeed;
  onFilters: () => void;
  onClose: () => void;
}

/** The app's search, among the events that the other filters let through. */
export function EventSearch({ feed, onFilters, onClose }: EventSearchProps) {
  const { filters, events, items, rows } = feed;
  const now = useNow('minute');
  // Reads the store's actions without subscribing; the filter values themselves come in through
  // the feed.
  const { setFilters, showNationalEvents } = useDiscoveryFilters.getState();
  const races = useCatalogs(() => RACES);
  const { places } = usePlaces();
  // Runs once per mount. The void matters: an effect may return only a cleanup function, not a
  // promise.
  useEffect(() => void refreshCatalogs(false, ['places']), []);

  // A place narrows the feed to its area, another result opens its link, and one with neither just
  // closes the search.
  const choose = (result: RankedDocument) => {
    onClose();
    const area = isGeography(result) ? geographyPlace(result) : undefined;
    if (area) {
      // Geography other than a region is given city scope.
      const areaScope = result.kind === 'region' ? 'region' : 'city';
      // The words left over after the place stay as the query. With none left, the query is
      // emptied, so an earlier one can't go on hiding events in the new area.
      const query = result.remainingQuery ?? '';
      setFilters({ location: 'area', area, areaScope, query });
    } else if (result.href) router.push(result.href);
  };
  return (
    <UnifiedMapSearch
      context="events"
      documents={catalogDocuments({ races, events, places: places ?? [] }, new Date(now))}
      scopedEvents={eventDocuments(
        selectDiscoveryItems(items, { ...filters, query: '' }, rows, now),
      )}
      initialQuery={filters.query}
      filterSummary={filterSummary(filters)}
      areaLabel={areaLabel(filters)}
      error={feed.error}
      eventsLoading={feed.isLoading || feed.friendsPending}
      onEditFilters={onFilters}
      onClearArea={showNationalEvents}
      onSearchEvents={(query) => {
        setFilters({ query });
        onClose();
      }}
      onChoose={choose}
      onClose={onClose}
    />
  );
}

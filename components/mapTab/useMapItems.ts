import { buildDiscoveryItems } from '@/lib/events/discovery';
import { discoveryMapItems } from '@/lib/events/discoveryMarkers';
import { selectMapIntentItems, useMapIntent } from '@/lib/map/mapIntent';
import { catalogDocuments } from '@/lib/search/documents';

import type { MapSourceData } from './sources/mapSource';
import { useEventSource } from './sources/useEventSource';
import { usePlaceSource } from './sources/usePlaceSource';
import { useRiderSource } from './sources/useRiderSource';
import { useRideSearchSource } from './sources/useRideSearchSource';

const NOTHING: never[] = [];

/** What the map tab knows, and what of it the rider's choice shows. */
export function useMapItems(now: Date) {
  const { intent } = useMapIntent();
  const eventSource = useEventSource(intent);
  // An area joins the map with one line here.
  const sources = [
    eventSource,
    usePlaceSource(intent),
    useRideSearchSource(intent),
    useRiderSource(intent),
  ];

  const data: MapSourceData = Object.assign({}, ...sources.map((source) => source.data));
  const { races = NOTHING, events = NOTHING, places = NOTHING, attendance } = data;
  const ownSearch = data.searches?.find((search) => search.owner_id === data.ownerId);
  const errors = sources.map(({ error }) => error);
  return {
    items: selectMapIntentItems(data, intent, attendance, now),
    documents: catalogDocuments({ races, places, events }, now),
    /** Also those that are over: a link may lead to one. */
    eventItems: discoveryMapItems(buildDiscoveryItems(races, events)),
    eventSearch: eventSource.search,
    /** Undefined until its catalog is there. */
    places: data.places,
    ownSearchActive: ownSearch !== undefined,
    ownSearchExpiresAt: ownSearch?.expires_at ?? null,
    loading: sources.some(({ loading }) => loading),
    error: errors.filter(Boolean).join(' ') || null,
    reload: () => sources.forEach(({ reload }) => reload()),
  };
}

export type MapContent = ReturnType<typeof useMapItems>;

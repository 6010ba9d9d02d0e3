import { useState } from 'react';

import { buildDiscoveryItems, discoveryMapItems } from '@/lib/events/discovery';
import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import { mapContext, selectMapIntentItems, useMapIntent } from '@/lib/map/mapIntent';
import type { MapItem } from '@/lib/map/mapItems';
import { usePlaces } from '@/lib/places/placeCatalog';
import { usePlacesStore } from '@/lib/places/placesStore';
import { RACES } from '@/lib/races/raceCatalog';
import { catalogDocuments } from '@/lib/search/documents';

const NO_PLACES: never[] = [];

/** Keeps the last list while a new one says the same: the map gathers clusters for each anew. */
function keepList(): (items: MapItem[]) => MapItem[] {
  let last: MapItem[] = [];
  return (items) => {
    if (JSON.stringify(items) !== JSON.stringify(last)) last = items;
    return last;
  };
}

/** What the map tab knows, and what of it the rider's choice shows. */
export function useMapItems(now: Date) {
  const { intent } = useMapIntent();
  const races = useCatalogs(() => RACES);
  const { places: loadedPlaces, failed, reload } = usePlaces();
  const { favorites, hydrated, storageError, hydrate } = usePlacesStore();
  const [keep] = useState(keepList);

  const places = loadedPlaces ?? NO_PLACES;
  const context = mapContext(intent);
  const isOfPlaces = context === 'places' || context === 'savedPlaces';
  const data = { races, places, favoritePlaceIds: favorites };
  const errors = [
    isOfPlaces && failed ? 'Каталог мест не загрузился. Проверьте сеть.' : null,
    context === 'savedPlaces' ? storageError : null,
  ];
  return {
    data,
    arePlacesLoaded: loadedPlaces !== null,
    items: keep(selectMapIntentItems(data, intent, undefined, now)),
    documents: catalogDocuments({ races, places, events: [] }, now),
    /** Also those that are over: a link may lead to one. */
    eventItems: discoveryMapItems(buildDiscoveryItems(races, [])),
    loading: (isOfPlaces && !loadedPlaces && !failed) || (context === 'savedPlaces' && !hydrated),
    error: errors.filter(Boolean).join(' ') || null,
    reload() {
      if (failed) reload();
      if (context === 'savedPlaces') void hydrate();
    },
  };
}

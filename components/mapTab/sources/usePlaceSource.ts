import { useEffect } from 'react';

import { mapContext, type MapIntent } from '@/lib/map/mapIntent';
import { usePlaces } from '@/lib/places/placeCatalog';
import { usePlacesStore } from '@/lib/places/placesStore';

import type { MapSource } from './mapSource';

export function usePlaceSource(intent: MapIntent): MapSource {
  const { places, failed, reload } = usePlaces();
  const { favorites, hydrated, storageError, hydrate } = usePlacesStore();
  useEffect(() => void hydrate(), [hydrate]);

  const context = mapContext(intent);
  const areSaved = context === 'savedPlaces';
  const areWanted = areSaved || context === 'places';
  const errors = [
    areWanted && failed ? 'Каталог мест не загрузился. Проверьте сеть.' : null,
    areSaved ? storageError : null,
  ];
  return {
    data: { places: places ?? undefined, favoritePlaceIds: favorites },
    loading: (areWanted && !places && !failed) || (areSaved && !hydrated),
    error: errors.filter(Boolean).join(' ') || null,
    reload() {
      if (failed) reload();
      if (areSaved) void hydrate();
    },
  };
}

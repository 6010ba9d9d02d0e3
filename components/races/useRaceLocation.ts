import { useEffect } from 'react';

import { announceCatalogChange } from '@/lib/catalogs/catalogVersion';
import type { Race } from '@/lib/races/race';
import { refreshRaceLocations } from '@/lib/races/raceCatalog';
import { findRaceLocality } from '@/lib/races/raceGeocoder';

/** Looks for the town of a race without a point. What is found comes with the catalog's race. */
export function useRaceLocation(race: Race, refreshKey: number): void {
  const { id, city, region, country_code: country, coordinates } = race;
  const isPlaced = !!coordinates;
  useEffect(() => {
    if (isPlaced || !city || !region) return undefined;
    let isShown = true;
    findRaceLocality(city, region, country)
      .then((point) => {
        if (!point || !isShown) return;
        refreshRaceLocations();
        announceCatalogChange();
      })
      // The place can still be searched for by its name.
      .catch(() => undefined);
    return () => {
      isShown = false;
    };
  }, [id, country, city, region, isPlaced, refreshKey]);
}

import { useEffect } from 'react';

import { announceCatalogChange } from '@/lib/catalogs/catalogVersion';
import type { Race } from '@/lib/races/race';
import { refreshRaceLocations } from '@/lib/races/raceCatalog';
import { findRaceLocality } from '@/lib/races/raceGeocoder';

/**
 * The race to show. When it has no point, its town is looked for; what is found comes with the
 * catalog's race.
 */
export function useRaceLocation<Shown extends Race | undefined>(
  race: Shown,
  refreshKey: number,
): Shown {
  const { id, city, region, country_code: country, coordinates } = race ?? {};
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
  return race;
}

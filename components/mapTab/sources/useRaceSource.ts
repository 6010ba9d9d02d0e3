import { useCatalogs } from '@/lib/catalogs/catalogVersion';
import { RACES } from '@/lib/races/raceCatalog';

import type { MapSource } from './mapSource';

/** They ship with the app, so there is nothing to wait for. */
export function useRaceSource(): MapSource {
  const races = useCatalogs(() => RACES);
  return { data: { races }, loading: false, error: null, reload() {} };
}

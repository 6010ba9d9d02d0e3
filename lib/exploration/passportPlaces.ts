import type {
  ExplorationCatalog,
  ExplorationPlace,
  ExplorationSnapshot,
  ExploredPlace,
} from './records';

export type VisitFilter = 'visited' | 'new' | 'all';

export interface PlaceFilters {
  visit: VisitFilter;
  search: string;
  /** Empty for all of them. */
  regionId: string;
}

export type PlaceProgress = ReadonlyMap<string, ExploredPlace>;

/** How far the rider has come in each place; places without progress are left out. */
export function progressByPlace(snapshot: ExplorationSnapshot | null): PlaceProgress {
  return new Map(snapshot?.places.map((place) => [place.id, place]));
}

const folded = (text: string) => text.toLocaleLowerCase('ru-RU');

/** The towns and villages that the passport lists. */
export function passportPlaces(
  { places }: ExplorationCatalog,
  progress: PlaceProgress,
  { visit, search, regionId }: PlaceFilters,
): ExplorationPlace[] {
  const wanted = folded(search).trim();
  return places.filter(
    (place) =>
      place.kind !== 'region' &&
      (!regionId || place.regionId === regionId) &&
      (visit === 'all' || (progress.get(place.id)?.visited ?? false) === (visit === 'visited')) &&
      folded(place.name).includes(wanted),
  );
}

/** How many cities of a country or region are visited, and of how many where all are known. */
export function cityCollection(
  snapshot: ExplorationSnapshot | null,
  catalog: ExplorationCatalog,
  country = 'RU',
  regionId?: string,
): { visited: number; total: number | null } {
  const progress = progressByPlace(snapshot);
  const cities = catalog.places.filter(
    (place) =>
      place.kind === 'city' &&
      place.country === country &&
      (regionId === undefined || place.regionId === regionId),
  );
  return {
    visited: cities.filter(({ id }) => progress.get(id)?.visited).length,
    total: catalog.completeCountries.includes(country) ? cities.length : null,
  };
}

/*
 * Fixed exploration data for tests: a catalog with two places, and a snapshot of a rider's
 * progress in it. The two fit together through the ids "city:1" and "village:1" and through the
 * catalog version, so a change to one of these must be made in both.
 */
import type {
  ExplorationBadge,
  ExplorationCatalog,
  ExplorationPlace,
  ExplorationSnapshot,
} from '@/lib/exploration/records';

/**
 * Both places get the same boundary and centre and differ only in id, name and kind. The ring
 * repeats its first point at the end, because GeoJSON wants polygons closed.
 */
function place(id: string, name: string, kind: ExplorationPlace['kind']): ExplorationPlace {
  return {
    id,
    name,
    kind,
    country: 'RU',
    regionId: null,
    center: [38.5, 55.5],
    boundary: {
      type: 'Feature',
      properties: {},
      geometry: {
        type: 'Polygon',
        coordinates: [
          [
            [38, 55],
            [39, 55],
            [39, 56],
            [38, 55],
          ],
        ],
      },
    },
    source: 'test',
    boundaryVersion: '1',
  };
}

/** One city and one village. */
export const CATALOG: ExplorationCatalog = {
  version: '1',
  attribution: '© участники OpenStreetMap',
  completeCountries: [],
  places: [place('city:1', 'Коломна', 'city'), place('village:1', 'Черкизово', 'village')],
};

/**
 * Half way to its target, 5 of 10, and so not earned. The snapshot's second badge is spread from
 * this one and keeps these numbers.
 */
export const BADGE: ExplorationBadge = {
  id: 'area:10',
  name: 'Первопроходец',
  value: 5,
  target: 10,
  unit: 'km²',
  earned: false,
};

/** The city is visited, the village is not. */
export const SNAPSHOT: ExplorationSnapshot = {
  version: 1,
  catalogVersion: '1',
  coverage: null,
  areaM2: 12_500_000,
  processed: 1,
  skipped: 0,
  catalogPending: 0,
  activities: [],
  places: [{ id: 'city:1', meters: 1500, areaM2: 300_000, percent: 2, visited: true }],
  boundaryAwards: [],
  badges: [
    BADGE,
    { ...BADGE, id: 'place:village:1:5', name: 'Гость', unit: '%', placeId: 'village:1' },
  ],
};

/*
 * Checks the filters of the passport list and the city counts on a catalog of five places, of
 * which two are visited cities. Both functions take plain data, so no store or database is
 * involved.
 */
import { cityCollection, passportPlaces, progressByPlace } from './passportPlaces';
import {
  EMPTY_CATALOG,
  type ExplorationCatalog,
  type ExplorationPlace,
  type ExplorationSnapshot,
} from './records';

/**
 * The cast stands in for the fields that these functions don't read, such as the boundary.
 */
const place = (id: string, name: string, fields: Partial<ExplorationPlace> = {}) =>
  ({
    id,
    name,
    kind: 'city',
    country: 'RU',
    regionId: 'region:MOS',
    ...fields,
  }) as ExplorationPlace;

/**
 * Belarus is not among the complete countries, so its cities get no total. The village has no
 * progress at all, while Кострома has some without being visited.
 */
const catalog: ExplorationCatalog = {
  version: '1',
  attribution: '',
  completeCountries: ['RU'],
  places: [
    place('region:MOS', 'Московская область', { kind: 'region', regionId: null }),
    place('city:1', 'Коломна'),
    place('city:2', 'Кострома', { regionId: 'region:KOS' }),
    place('village:1', 'Черкизово', { kind: 'village' }),
    place('city:3', 'Минск', { country: 'BY', regionId: null }),
  ],
};
const progress = { meters: 1500, areaM2: 1, percent: 1 };
const snapshot = {
  places: [
    { ...progress, id: 'city:1', visited: true },
    { ...progress, id: 'city:2', visited: false },
    { ...progress, id: 'city:3', visited: true },
  ],
} as ExplorationSnapshot;

// The third search is trimmed and lowercased to "ко". "Московская область" contains that too, but
// regions are not listed.
it.each([
  [{}, ['Коломна', 'Минск']],
  [{ visit: 'new' }, ['Кострома', 'Черкизово']],
  [{ visit: 'all', search: ' КО ' }, ['Коломна', 'Кострома']],
  [{ visit: 'all', regionId: 'region:MOS' }, ['Коломна', 'Черкизово']],
] as const)('lists the places that %j leaves', (filters, names) => {
  const listed = passportPlaces(catalog, progressByPlace(snapshot), {
    visit: 'visited',
    search: '',
    regionId: '',
    ...filters,
  });
  expect(listed.map(({ name }) => name)).toEqual(names);
});

it('counts the visited cities of a country, and all of them only where all are known', () => {
  // Коломна and Кострома make the total of two; the village of the same country doesn't count.
  expect(cityCollection(snapshot, catalog)).toEqual({ visited: 1, total: 2 });
  expect(cityCollection(snapshot, catalog, 'RU', 'region:KOS')).toEqual({ visited: 0, total: 1 });
  expect(cityCollection(snapshot, catalog, 'BY')).toEqual({ visited: 1, total: null });
  expect(cityCollection(null, EMPTY_CATALOG)).toEqual({ visited: 0, total: null });
});

import { placeWith } from '@/test/places';

import type { Place } from './place';
import {
  distanceToPlace,
  formatDistance,
  isPlaceInBounds,
  normalizePlaceSearch,
  placesToGeoJSON,
  searchPlaces,
  type PlaceQuery,
} from './placeSearch';

it.each([
  [' Ёлки-Палки!! ', 'елки палки'],
  ['МХ_трек №5', 'мх трек 5'],
  ['—!', ''],
])('compares %j as %j', (text, form) => expect(normalizePlaceSearch(text)).toBe(form));

const places: Place[] = [
  placeWith({ id: 'b', name: 'Яхрома', latitude: 56.3 }),
  placeWith({ id: 'c', name: 'Ёлкино', latitude: 55, region: 'Москва', legacyIds: ['old'] }),
  placeWith({ id: 'a', name: 'Яхрома', latitude: 56.3, categories: ['motorcycle_shop'] }),
];

it.each<[string, PlaceQuery, string[]]>([
  ['all by name, then by id', {}, ['c', 'a', 'b']],
  ['by what it is', { query: 'кросс' }, ['c', 'b']],
  ['by words in any order', { query: 'кросс, москва елк' }, ['c']],
  ['by a category', { category: 'motorcycle_shop' }, ['a']],
  ['nothing saved', { savedOnly: true }, []],
  ['what was saved under an earlier id', { savedOnly: true, favoriteIds: ['old'] }, ['c']],
  ['the nearest first', { origin: { latitude: 57, longitude: 38.7 } }, ['a', 'b', 'c']],
  ['what lies in an area', { bounds: { sw: [38, 56], ne: [39, 57] } }, ['a', 'b']],
])('finds %s', (_name, query, ids) => {
  expect(searchPlaces(query, places).map(({ place }) => place.id)).toEqual(ids);
});

it.each<[number, [number, number], boolean]>([
  [175, [170, -170], true],
  [-175, [170, -170], true],
  [0, [170, -170], false],
  [0, [-180, 180], true],
  [180, [170, 180], true],
])('puts longitude %d between %j: %s', (longitude, [west, east], isInside) => {
  const bounds = { sw: [west, 50], ne: [east, 60] } as const;
  expect(isPlaceInBounds({ latitude: 55, longitude }, bounds)).toBe(isInside);
});

it('measures from here to the other end of the world', () => {
  const here = { latitude: 55, longitude: 37 };
  expect(distanceToPlace(here, here)).toBe(0);
  expect(distanceToPlace(here, { latitude: -55, longitude: -143 })).toBeCloseTo(20_015_087, -1);
});

it.each([
  [null, ''],
  [NaN, ''],
  [0, '0 м'],
  [5, '10 м'],
  [994, '990 м'],
  [996, '1000 м'],
  [1000, '1 км'],
  [9940, '9,9 км'],
  [12_345, '12 км'],
])('writes %d metres as %j', (metres, text) => expect(formatDistance(metres)).toBe(text));

it('draws a place as what the rider looks for', () => {
  const both = placeWith({ id: 'd', categories: ['motorcycle_shop', 'motorcycle_service'] });
  const categories = (['all', 'motorcycle_service', 'enduro_track'] as const).map(
    (filter) => placesToGeoJSON([both], filter).features[0]!.properties.category,
  );
  expect(categories).toEqual(['motorcycle_shop', 'motorcycle_service', 'motorcycle_shop']);
  expect(placesToGeoJSON([both]).features[0]).toMatchObject({
    id: 'd',
    geometry: { type: 'Point', coordinates: [38.7, 55.1] },
    properties: { color: '#FBBF24', symbol: 'М' },
  });
});

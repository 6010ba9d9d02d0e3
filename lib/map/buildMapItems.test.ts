/*
 * Checks which places, riders and ride searches become items on the map, in what order and with
 * which look and link. Each test passes plain data through buildMapItems at a fixed moment and
 * compares the items that come out. The last one tests inMapViewport on such an item.
 */
import type { PlaceCategory } from '@/lib/places/place';
import { placeWith } from '@/test/places';

import { buildMapItems, resetMapFilters, type MapData, type MapFilters } from './buildMapItems';
import { inMapViewport } from './mapItems';

const NOW = new Date('2026-09-10T12:00:00Z');

/**
 * Starts from the reset filters, so a test names only those it is about.
 */
const build = (data: MapData, filters: Partial<MapFilters> = {}) =>
  buildMapItems(data, { ...resetMapFilters(), ...filters }, NOW);

/**
 * The id spells out the categories, so an expected list shows by itself which place passed and
 * why.
 */
const places = (...categories: PlaceCategory[][]) =>
  categories.map((list) => placeWith({ id: list.join('+'), categories: list }));

describe('the discipline', () => {
  const catalog = places(
    ['motocross_track'],
    ['enduro_track', 'motorcycle_shop'],
    ['track_unspecified'],
    ['motorcycle_service'],
    ['enduro_track', 'motocross_track'],
  );
  const looks = (filters: Partial<MapFilters>) =>
    build({ places: catalog }, filters).map(({ id, placeCategory }) => [id, placeCategory]);

  // The enduro track with a shop passes thanks to the shop, yet is still drawn as a track. A place
  // with both kinds of track is drawn as the chosen one, though the other is listed first. A track
  // of unspecified kind is left out.
  it('chooses among tracks and lets all else pass', () => {
    expect(looks({ discipline: 'mx' })).toEqual([
      ['motocross_track', 'motocross_track'],
      ['enduro_track+motorcycle_shop', 'enduro_track'],
      ['motorcycle_service', 'motorcycle_service'],
      ['enduro_track+motocross_track', 'motocross_track'],
    ]);
  });

  // Now the place must have the track asked for and also suit the discipline. The enduro track
  // with a shop, which passed above, drops out.
  it('holds for every place once the rider asks for tracks', () => {
    expect(looks({ discipline: 'mx', placeType: 'enduro_track' })).toEqual([
      ['enduro_track+motocross_track', 'enduro_track'],
    ]);
  });
});

// The query has the region before the name, in another case and with Е for Ё. The favourite is
// stored under the old id, while the item carries the new one.
it('finds a place by words in any order, and a saved one by its earlier id', () => {
  const forest = placeWith({ id: 'new', legacyIds: ['old'], name: 'Ёлка', region: 'Пермь' });
  const data = { places: [forest, ...places(['motorcycle_shop'])], favoritePlaceIds: ['old'] };
  expect(build(data, { query: 'пермь ЕЛКА' })).toHaveLength(1);
  expect(build(data, { savedPlacesOnly: true }).map(({ id }) => id)).toEqual(['new']);
});

it('shows riders and their searches only as long as they hold', () => {
  const search = {
    owner_id: 'ann',
    name: 'Анна',
    comment: '',
    latitude: 55,
    longitude: 37,
    avatar_url: 'http://example.org/a.jpg',
    expires_at: '2026-09-10T12:00:01Z',
    ended_at: null,
  };
  const rider = { id: 'ivan', name: 'Иван', avatarUrl: null, lat: 90, lng: 0, isStale: false };
  // The first search has one second left. One that expires exactly now is over, and so is one that
  // was ended early. Latitude 90 is still on earth, 90.5 isn't, and a stale rider is left out.
  const items = build({
    ownerId: 'me',
    searches: [
      search,
      { ...search, owner_id: 'me' },
      { ...search, owner_id: 'late', expires_at: NOW.toISOString() },
      { ...search, owner_id: 'over', ended_at: '2026-09-10T11:00:00Z' },
    ],
    riders: [rider, { ...rider, id: 'gone', isStale: true }, { ...rider, id: 'x', lat: 90.5 }],
  });
  expect(items.map(({ key, href }) => [key, href])).toEqual([
    ['search:ann', '/messages/new?peer=ann'],
    ['search:me', '/ride-search'],
    ['rider:ivan', '/rider/ivan'],
  ]);
  expect(items[0]).toMatchObject({ meta: 'Ищет компанию · договоритесь в переписке' });
  expect(items[0]?.posterUrl).toBeUndefined();
});

// The western edge, 170, is greater than the eastern, -170, so the view is the 20 degrees around
// the antimeridian. Longitude 0 lies outside it, and latitude 25 is above its top of 20.
it('knows what lies in sight, also where the map crosses the antimeridian', () => {
  const [item] = build({ places: [placeWith()] });
  const isSeen = (longitude: number, latitude: number) =>
    inMapViewport(
      { ...item!, coordinate: [longitude, latitude] },
      { sw: [170, 10], ne: [-170, 20] },
    );
  expect([isSeen(175, 15), isSeen(-175, 15)]).toEqual([true, true]);
  expect([isSeen(0, 15), isSeen(175, 25)]).toEqual([false, false]);
});

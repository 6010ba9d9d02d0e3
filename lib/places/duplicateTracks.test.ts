/*
 * Runs `deduplicatePlaces` on a track split into three records, first with a group that fits them
 * and then with one detail out of step at a time. The group is derived from those same records, so
 * it fits until a case alters the list passed in. All tests share the records, so a merge that
 * wrote to its input would spoil the cases after it.
 */
import { placeWith } from '@/test/places';

import { deduplicatePlaces, type DuplicateTrackGroup } from './duplicateTracks';
import type { Place } from './place';

const part = (number: number, fields: Partial<Place> = {}) =>
  placeWith({
    id: `osm:way/${number}`,
    sources: [{ id: `way/${number}`, label: 'OpenStreetMap', url: `https://osm.org/${number}` }],
    ...fields,
  });
/**
 * The merged place needs something from each part: the name from the first, the phone and the
 * written description from the second, the length from the third. The two phones differ on
 * purpose, to give a conflict.
 */
const parts: [Place, Place, Place] = [
  part(1, { name: 'Бридж', description: 'Трасса. Регион: Москва.', conflicts: { fee: ['yes'] } }),
  part(2, {
    phone: '+7 905 000-00-01',
    description: 'Песчаная, с трибуной.',
    descriptionGenerated: false,
    fieldSources: { phone: ['way/2'] },
    legacyIds: ['old'],
  }),
  part(3, { phone: '+7 905 000-00-02', lengthM: 1200, fieldSources: { phone: ['way/3'] } }),
];
/**
 * `sourceIds` is sorted because the ids of a place are sorted before the two lists are compared by
 * position.
 */
const groupOf = (places: readonly Place[]): DuplicateTrackGroup => ({
  canonicalId: 'osm:way/1',
  members: places.map(({ id, name, latitude, longitude, sources }) => ({
    id,
    name,
    latitude,
    longitude,
    sourceIds: sources.map((source) => source.id).sort(),
  })),
});
const group = groupOf(parts);
const shop = placeWith({ id: 'shop', categories: ['motorcycle_shop'] });

it('makes one place of the parts of a track and loses nothing that they say', () => {
  const before = JSON.stringify(parts);
  const [merged, other, ...more] = deduplicatePlaces([...parts, shop], [group]);
  expect([other, more]).toEqual([shop, []]);
  // The second part's description wins over the first part's, as it isn't generated. The phone is
  // credited to `way/2` alone, since the third part gives another number.
  expect(merged).toMatchObject({
    id: 'osm:way/1',
    name: 'Бридж',
    legacyIds: ['osm:way/2', 'old', 'osm:way/3'],
    aliases: ['Мотокроссовая трасса'],
    phone: '+7 905 000-00-01',
    lengthM: 1200,
    description: 'Песчаная, с трибуной.',
    descriptionGenerated: false,
    fieldSources: { phone: ['way/2'] },
    conflicts: {
      fee: ['yes'],
      name: ['Бридж', 'Мотокроссовая трасса'],
      description: ['Трасса. Регион: Москва.', 'Песчаная, с трибуной.'],
      phone: ['+7 905 000-00-01', '+7 905 000-00-02'],
    },
  });
  expect(merged?.sources.map(({ id }) => id)).toEqual(['way/1', 'way/2', 'way/3']);
  expect(JSON.stringify(parts)).toBe(before);
});

// One misfit keeps the whole group apart. Coordinates are compared exactly, so 55.1000001 is
// already a move. In the last case parts 2 and 3 are gone, which shows that a second run changes
// nothing.
it.each<[string, Place[]]>([
  ['is missing', parts.slice(0, 2)],
  ['was renamed', [parts[0], parts[1], { ...parts[2], name: 'Новая' }]],
  ['was moved', [parts[0], parts[1], { ...parts[2], latitude: 55.1000001 }]],
  ['has another category', [parts[0], parts[1], { ...parts[2], categories: ['enduro_track'] }]],
  ['has another source', [parts[0], parts[1], { ...parts[2], sources: [] }]],
  ['has other disciplines', [parts[0], parts[1], { ...parts[2], disciplines: [] }]],
  ['is merged already', deduplicatePlaces(parts, [group])],
])('leaves all parts alone when one %s', (_name, places) => {
  expect(deduplicatePlaces(places, [group])).toEqual(places);
});

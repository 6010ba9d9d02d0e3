/*
 * Checks the shipped place catalog from three sides. The generator's output must equal the asset
 * files character for character, a school must not be drawn into a track, and merging the snapshot
 * must remove just the repeated tracks. The first test reads the real source table, so an edit to
 * that table fails it until the files are built anew.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import duplicates from '@/assets/places/duplicate-tracks.json';
import { deduplicatePlaces, PLACE_SNAPSHOT } from '@/lib/places/builtInPlaces';
import { validatePlaces } from '@/lib/places/validatePlaces';

import { buildCatalog } from './catalog';
import { placeRecords } from './records';
import { readObjects } from './source';

const shipped = (file: string) =>
  readFileSync(path.join(__dirname, '../../assets/places', file), 'utf8');

it('gives the very files that ship with the app', () => {
  // On a difference, build them anew: npx tsx scripts/buildPlaces
  expect(buildCatalog()).toEqual({
    places: shipped('places.json'),
    duplicates: shipped('duplicate-tracks.json'),
  });
});

it('leaves a school beside a track a place of its own', () => {
  const track = readObjects().find(({ category }) => category === 'track_unspecified')!;
  // The school keeps the track's coordinates and its joined value, so only the category can hold
  // the two apart.
  const school = { ...track, id: 'node/1', name: '', category: 'motorcycle_school' as const };
  const { places } = placeRecords([track, school]);
  expect(places.map(({ categories }) => categories)).toEqual([
    ['motorcycle_school'],
    ['track_unspecified'],
  ]);
});

it('gives a sound catalog in which every group finds its tracks', () => {
  const { places, metadata } = PLACE_SNAPSHOT;
  expect(validatePlaces(places)).toHaveLength(metadata.count);
  // A group of three members becomes one place when merged, so it counts as two repeats.
  const repeated = duplicates.groups.reduce((sum, { members }) => sum + members.length - 1, 0);
  const merged = deduplicatePlaces(places);
  expect(merged).toHaveLength(places.length - repeated);
  expect(validatePlaces(merged)).toBe(merged);
});

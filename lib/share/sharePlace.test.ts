/*
 * Checks how a place name is proposed for a ride: a few points are sampled along the way, and
 * towns near them are looked up in the city database. The samples are tested by latitude alone, as
 * those rides run straight north.
 */
import { openCityDatabase } from '@/lib/search/cityDatabase';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { trackPoint } from '@/test/trackPoints';

import { resolveSharePlace, sharePlaceSamples } from './sharePlace';

type Place = [lat: number, lng: number];

/** A straight ride in eight points. */
function rideBetween([fromLat, fromLng]: Place, [toLat, toLng]: Place): TrackPoint[] {
  return Array.from({ length: 8 }, (_, index) =>
    trackPoint({
      lat: fromLat + ((toLat - fromLat) * index) / 7,
      lng: fromLng + ((toLng - fromLng) * index) / 7,
      timestamp: index * 1000,
    }),
  );
}

it('looks at three parts of the way, pauses left out', () => {
  const way = rideBetween([55, 38], [55.1, 38]);
  const lats = (points: TrackPoint[]) => sharePlaceSamples(points).map(({ lat }) => lat.toFixed(2));
  expect(lats(way)).toEqual(['55.03', '55.06', '55.09']);
  const later = rideBetween([56, 38], [56.05, 38]).map((point) => ({
    ...point,
    timestamp: point.timestamp + 60_000,
  }));
  // The second ride begins 53 s after the first one ends, so the jump from 55.1 to 56 counts as a
  // break. If it were part of the way, it would be by far the longest stretch and would shift the
  // samples.
  expect(lats([...way, ...later])).toEqual(['55.04', '55.09', '56.02']);
});

it.each<[string, string, Place, Place]>([
  ['the town', 'Таганрог и окрестности', [47.22, 38.88], [47.24, 38.9]],
  ['the region', 'Московская область', [55.1, 38.77], [55.32, 38.68]],
  ['nothing across regions', '', [54.63, 39.7], [55.1, 38.77]],
  ['nothing far from all towns', '', [75.5, 100], [75.6, 100]],
])('proposes %s', async (_what, place, from, to) => {
  const database = await openCityDatabase();
  await expect(resolveSharePlace(database, rideBetween(from, to), () => true)).resolves.toBe(place);
});

it('asks no further once nobody waits', async () => {
  const getAllAsync = jest.fn().mockResolvedValue([]);
  const ride = rideBetween([55, 38], [55.1, 38]);
  // The answer turns false as soon as the first query has been made, so the remaining samples must
  // not lead to another one.
  await resolveSharePlace({ getAllAsync }, ride, () => getAllAsync.mock.calls.length === 0);
  expect(getAllAsync).toHaveBeenCalledTimes(1);
});

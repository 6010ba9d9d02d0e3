/*
 * Turns short made-up rides into coloured pieces and checks where these join, split or vanish.
 * Pieces are read back as point numbers, so a number found in two of them shows that they touch.
 */
import type { TrackPoint } from '@/lib/track/trackPoint';
import { pointAt } from '@/test/trackPoints';

import { SPEED_ROUTE_COLORS, UNKNOWN_SPEED_COLOR } from './speedColors';
import { speedRoute } from './speedRoute';

/** A point every 10 m and every second, with these speeds. */
function ride(speeds: readonly number[], changes: Record<number, Partial<TrackPoint>> = {}) {
  return speeds.map((speed, second) => pointAt(second, second * 10, { speed, ...changes[second] }));
}

/** Each drawn piece: the numbers of its points, and its colour. */
function piecesOf(points: readonly TrackPoint[]) {
  return speedRoute(points).shape.features.map(({ geometry, properties }) => [
    geometry.coordinates.map(([lng, lat]) =>
      points.findIndex((point) => point.lng === lng && point.lat === lat),
    ),
    properties.color,
  ]);
}

it('runs from blue over yellow to red', () => {
  expect([0, 3, 5, 10, 19, 20].map((step) => SPEED_ROUTE_COLORS[step])).toEqual([
    'rgb(66,133,244)',
    'rgb(123,153,171)',
    'rgb(161,167,122)',
    'rgb(255,200,0)',
    'rgb(255,65,0)',
    'rgb(255,50,0)',
  ]);
});

it.each([
  [0, 10],
  [37, 40],
  [40, 40],
  [40.1, 50],
])('a fastest speed of %d km/h gives a scale up to %d', (speed, top) => {
  expect(speedRoute(ride([0, speed])).maxSpeed).toBe(top);
});

it('joins neighbours of one colour, and pieces of different colours at their shared point', () => {
  // A stretch takes the mean speed of its ends: 18 and 22 give 20 of 40 km/h, which is step 10,
  // while 18 and 40 give 29, which is step 15.
  expect(piecesOf(ride([18, 22, 18, 40, 40]))).toEqual([
    [[0, 1, 2], 'rgb(255,200,0)'],
    [[2, 3], 'rgb(255,125,0)'],
    [[3, 4], 'rgb(255,50,0)'],
  ]);
});

it('shows unmeasured speeds in grey', () => {
  const points = ride([40, -1, 40, 40, NaN]);
  // One unmeasured end is enough to make a stretch grey, so the -1 at point 1 greys the stretches
  // on both sides of it.
  expect(piecesOf(points)).toEqual([
    [[0, 1, 2], UNKNOWN_SPEED_COLOR],
    [[2, 3], 'rgb(255,50,0)'],
    [[3, 4], UNKNOWN_SPEED_COLOR],
  ]);
  expect(speedRoute(points).hasUnknownSpeed).toBe(true);
  expect(speedRoute(points.slice(2, 4)).hasUnknownSpeed).toBe(false);
});

it('draws nothing across a pause or a silence of more than 30 s', () => {
  const later = (seconds: number, ms = 0) => ({ timestamp: pointAt(seconds).timestamp + ms });
  // The pause at point 1 leaves point 0 alone, which gives no piece. From 2 s to 32 s is exactly
  // 30 s and still joins; one millisecond more before point 4 breaks the line.
  const points = ride([20, 20, 20, 20, 20, 20], {
    1: { segmentStart: true },
    3: later(32),
    4: later(62, 1),
    5: later(63),
  });
  expect(piecesOf(points).map(([numbers]) => numbers)).toEqual([
    [1, 2, 3],
    [4, 5],
  ]);
});

it('goes on where the rider stood still', () => {
  const points = ride([20, 20, 20, 20]);
  // Point 2 now lies on point 1, so the stretch between them is skipped and the same piece runs on
  // to point 3.
  Object.assign(points[2]!, { lat: points[1]!.lat, lng: points[1]!.lng });
  expect(piecesOf(points).map(([numbers]) => numbers)).toEqual([[0, 1, 3]]);
  const still = ride([0, 0]).map((point) => ({ ...point, lat: 55 }));
  expect(speedRoute(still).shape.features).toEqual([]);
});

/*
 * Reads whole rides from recorded points to the drawn route, running the sliced work in one go.
 * The long ride serves twice: to measure how far the thinned line strays from the points, and to
 * check the sketch made from its route. Shorter rides cover the bounds, tracks with too few points
 * and the changes of colour.
 */
import { runAtOnce } from '@/lib/track/slicedWork';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { METRES_PER_DEGREE, pointAt } from '@/test/trackPoints';

import { getBounds, readRideTrack } from './rideTrack';
import { routeSketch } from './routeSketch';
import { speedPerColor } from './speedColors';
import { speedRoute } from './speedRoute';

const read = (points: readonly TrackPoint[]) => runAtOnce(readRideTrack(points));

/** Ten hours through a winding forest, with a pause in the middle. */
function longRide(): TrackPoint[] {
  return Array.from({ length: 36_000 }, (_, second) => {
    // The speed swings between 7 and 59, so the line has many colours to change between.
    const speed = 32 + 25 * Math.sin(second / 30) + (second % 3);
    const lng = 38 + Math.sin(second / 50) / 2000 + Math.sin(second / 6000) / 4;
    return pointAt(second, second * 6, { speed, lng, segmentStart: second === 20_000 });
  });
}

it('leaves some room around a track, and shows a single place from near', () => {
  const bounds = getBounds([
    { lat: 55, lng: 37 },
    { lat: 56, lng: 37 },
  ]);
  // One degree of latitude gets a tenth of it on each side. The longitudes don't differ, so their
  // margin is the least one, 0.001.
  expect(bounds).toEqual({ sw: [36.999, 54.9], ne: [37.001, 56.1] });
  expect(getBounds([])).toBeNull();
});

it('shows no map for fewer than two points', () => {
  expect(read([])).toBeNull();
  // Both points have the same time, so only one of them is playable.
  expect(read([pointAt(0), pointAt(0, 10)])).toBeNull();
  expect(read([pointAt(0), pointAt(1)])?.points).toHaveLength(2);
});

it('draws a long ride with half its points, none of the others missed', () => {
  const ride = longRide();
  const { points, route } = read(ride)!;
  expect(points).toHaveLength(36_000);
  // The top speed must come from all points, not only from the drawn ones.
  expect(route.maxSpeed).toBe(speedRoute(ride).maxSpeed);

  const drawn = route.shape.features.map(({ geometry }) => geometry.coordinates);
  expect(drawn.flat().length).toBeLessThan(18_000);
  // Pieces of different colours share the point where they meet; a piece that starts elsewhere
  // follows a gap. Only the pause may leave one.
  const gaps = drawn.filter(
    (piece, index) => index > 0 && piece[0]![1] !== drawn[index - 1]!.at(-1)![1],
  );
  expect(gaps).toHaveLength(1);

  // The ride goes north all the time, so each point has its place between two drawn ones.
  const corners = drawn.flat();
  let corner = 1;
  let furthest = 0;
  // Points and corners both go up in latitude, so the corner only moves forward and one pass is
  // enough.
  for (const { lat, lng } of points) {
    while (corner < corners.length - 1 && corners[corner]![1]! < lat) corner += 1;
    const [fromLng, fromLat] = corners[corner - 1] as [number, number];
    const [toLng, toLat] = corners[corner] as [number, number];
    // Two corners on one latitude would divide by zero.
    const part = toLat === fromLat ? 0 : (lat - fromLat) / (toLat - fromLat);
    furthest = Math.max(furthest, Math.abs(lng - (fromLng + (toLng - fromLng) * part)));
  }
  // The deviation is in degrees of longitude, which are shorter than those of latitude away from
  // the equator, hence the factor.
  expect(furthest * METRES_PER_DEGREE * 0.58).toBeLessThan(4);
});

it('keeps every change of speed that has a colour of its own', () => {
  // The ride is straight, so its shape needs no points between the ends; only the jump from 20 to
  // 60 does.
  const ride = Array.from({ length: 40 }, (_, second) =>
    pointAt(second, second * 10, { speed: second < 20 ? 20 : 60 }),
  );
  const { route } = read(ride)!;
  expect(route.shape.features.map(({ geometry }) => geometry.coordinates.length)).toEqual([
    2, 2, 2,
  ]);
  // A colour covers 3 km/h here, far less than the jump of 40.
  expect(speedPerColor(route.maxSpeed)).toBe(3);
});

it('sketches the route in a few strokes, with its gap', () => {
  const { route, bounds } = read(longRide())!;
  // Each M starts a stroke; the slice drops the empty text before the first one.
  const strokes = routeSketch(route, bounds, { width: 360, height: 260 }, 40)
    .flatMap(({ path }) => path.split('M').slice(1))
    .map((stroke) => stroke.split('L').map((place) => place.split(',').map(Number)));
  expect(strokes.length).toBeLessThan(500);
  for (const [x, y] of strokes.flat() as [number, number][]) {
    // A padding of 40 leaves 40 to 320 across and 40 to 220 down, with one unit allowed for
    // rounding.
    expect(x).toBeGreaterThanOrEqual(39);
    expect(x).toBeLessThanOrEqual(321);
    expect(y).toBeGreaterThanOrEqual(39);
    expect(y).toBeLessThanOrEqual(221);
  }
});

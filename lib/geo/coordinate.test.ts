/*
 * Checks which points count as lying on earth, limits included, and when the edges of a map are
 * widened to all longitudes.
 */
import { boundsAround, isOnEarth, type Coordinate } from './coordinate';

it.each<[string, unknown, unknown, boolean]>([
  ['a pole', 90, 0, true],
  ['beyond a pole', 90.5, 0, false],
  ['the far edge', 0, -180, true],
  ['a position that the server left out', null, null, false],
  ['no number', NaN, 0, false],
])('knows whether %s is on earth', (_name, latitude, longitude, expected) => {
  expect(isOnEarth({ latitude, longitude } as never)).toBe(expected);
});

// With the centre at 45, edges from -155 to -115 leave it out, which reveals an area wider than
// the earth. From 170 to -170 the centre 179 lies inside, so those edges stay.
it.each<[string, number, [number, number], [number, number]]>([
  ['an ordinary area', 37, [30, 40], [30, 40]],
  ['one across the antimeridian', 179, [170, -170], [170, -170]],
  ['exactly the whole earth', 45, [180, 180], [-180, 180]],
  ['more than the whole earth', 45, [-155, -115], [-180, 180]],
  ['more than the whole earth around its far side', 180, [-170, 170], [-180, 180]],
])('gives the edges of %s', (_name, longitude, [west, east], expected) => {
  const center: Coordinate = [longitude, 55];
  const { ne, sw } = boundsAround(center, { ne: [east, 60], sw: [west, 50] });
  expect([sw, ne]).toEqual([
    [expected[0], 50],
    [expected[1], 60],
  ]);
});

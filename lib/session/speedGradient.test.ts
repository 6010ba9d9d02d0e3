/*
 * Checks that a ride becomes colour stops placed by distance rather than by point count, and that
 * the map expression keeps only stops that move forward.
 */
import { pointAt } from '@/test/trackPoints';

import { buildGradientExpression, pointsToGradientStops } from './speedGradient';

it('colours one line by how far along each speed was ridden', () => {
  const ride = [
    pointAt(0, 0, { speed: 0 }),
    pointAt(1, 25, { speed: 20 }),
    pointAt(2, 25),
    pointAt(3, 100, { speed: 40 }),
  ];
  const stops = pointsToGradientStops(ride);
  expect(stops.map(({ progress }) => Math.round(progress * 100))).toEqual([0, 25, 25, 100]);
  // The first three entries say how to interpolate and over what. The second stop at 25 % is
  // dropped, so three colours remain.
  const [, , , ...values] = buildGradientExpression(stops);
  expect(values.filter((value) => typeof value === 'string')).toEqual([
    'rgb(66,133,244)',
    'rgb(255,200,0)',
    'rgb(255,50,0)',
  ]);
});

it('thins out evenly', () => {
  const ride = Array.from({ length: 1001 }, (_, second) => pointAt(second));
  expect(pointsToGradientStops(ride, 5).map(({ progress }) => Math.round(progress * 1000))).toEqual(
    [0, 250, 500, 750, 1000],
  );
});

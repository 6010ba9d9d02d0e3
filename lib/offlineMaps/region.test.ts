import type { Coordinate, MapBounds } from '@/lib/geo/coordinate';

import { parseBounds, regionDimensions, regionMetrics } from './region';

const area = (sw: Coordinate, ne: Coordinate): MapBounds => ({ sw, ne });

it.each([
  ['fits at both details', area([37.4, 55.6], [37.8, 55.9]), [false, false]],
  ['has too many tiles close up', area([37.4, 55.65], [37.9, 55.95]), [false, true]],
  ['is wider than 50 km', area([37.2, 55.6], [38, 56]), [true, true]],
])('an area that %s', (_, bounds, tooLarge) => {
  expect([14, 16].map((zoom) => regionMetrics(bounds, zoom)?.tooLarge)).toEqual(tooLarge);
});

it('measures an area, unless it crosses the antimeridian', () => {
  expect(regionDimensions(area([37.4, 55.6], [37.8, 55.9]))).toBe('25.1 × 33.4 км');
  expect(regionDimensions(area([170, 55], [-170, 56]))).toBe('Границы не определены');
});

const point = (coordinates: Coordinate) => ({ geometry: { type: 'Point', coordinates } });

it('reads bounds in each form in which the store gives them back', () => {
  const bounds = area([37, 55], [38, 56]);
  const forms = [
    bounds,
    JSON.stringify(JSON.stringify(bounds)),
    [38, 56, 37, 55],
    [
      [38, 56],
      [37, 55],
    ],
    { type: 'FeatureCollection', features: [point([38, 56]), point([37, 55])] },
  ];
  for (const form of forms) expect(parseBounds(form)).toEqual(bounds);
  const wrong = [null, '{', [37, 55, 38, 56], [38, 56], [38, 96, 37, 55], { features: [null] }];
  for (const form of wrong) expect(parseBounds(form)).toBeNull();
});

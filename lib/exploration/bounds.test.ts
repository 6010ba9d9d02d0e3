/*
 * Checks the box around two separate polygons, and that no land gives no box.
 */
import { explorationBounds } from './bounds';

it('holds all polygons, and passes over positions that are none', () => {
  // Were the NaN position only half skipped, its latitude of 89 would replace 61 as the northern
  // edge.
  expect(
    explorationBounds({
      type: 'Feature',
      properties: {},
      geometry: {
        type: 'MultiPolygon',
        coordinates: [
          [
            [
              [30, 60],
              [31, 61],
              [NaN, 89],
            ],
          ],
          [
            [
              [-5, 40],
              [-4, 41],
            ],
          ],
        ],
      },
    }),
  ).toEqual({ ne: [31, 61], sw: [-5, 40] });
  expect(explorationBounds(null)).toBeNull();
});

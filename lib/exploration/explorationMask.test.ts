/*
 * Checks that a coverage is computed once per object and that its fog can then be read without
 * waiting, and that no coverage at all needs no computation.
 */
import { passTimeUntil } from '@/test/platform/clock';

import { explorationMask, preparedExplorationMask, UNEXPLORED_WORLD } from './explorationMask';
import type { ExplorationCoverage } from './records';

test('the fog of a coverage is computed once, and then there at once', async () => {
  const coverage: ExplorationCoverage = {
    type: 'Feature',
    properties: {},
    geometry: {
      type: 'Polygon',
      coordinates: [
        [
          [30, 50],
          [31, 50],
          [31, 51],
          [30, 50],
        ],
      ],
    },
  };
  const computation = explorationMask(coverage);
  // The same promise, although the work has hardly begun: a second caller joins it.
  expect(explorationMask(coverage)).toBe(computation);
  expect(preparedExplorationMask(coverage)).toBeUndefined();
  const fog = await passTimeUntil(computation);
  const [world] = UNEXPLORED_WORLD.geometry.coordinates;
  // The explored outline becomes a hole in the world's ring.
  expect(fog!.geometry.coordinates).toEqual([[world, coverage.geometry.coordinates[0]]]);
  expect(preparedExplorationMask(coverage)).toBe(fog);
});

test('nothing explored is a world of fog at once', () => {
  expect(preparedExplorationMask(null)).toBe(UNEXPLORED_WORLD);
});

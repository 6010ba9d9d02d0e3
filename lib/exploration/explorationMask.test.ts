import { explorationMask, preparedExplorationMask, UNEXPLORED_WORLD } from './explorationMask';

const square = (west: number, south: number, size: number) => [
  [west, south],
  [west + size, south],
  [west + size, south + size],
  [west, south + size],
  [west, south],
];

test('the fog covers the world but for the explored areas and the openings in them', async () => {
  const outline = square(30, 50, 10);
  const opening = square(34, 54, 2);
  const village = square(60, 50, 1);
  const coverage = {
    type: 'Feature' as const,
    properties: {},
    geometry: { type: 'MultiPolygon' as const, coordinates: [[outline, opening], [village]] },
  };
  expect(preparedExplorationMask(coverage)).toBeUndefined();
  const fog = await explorationMask(coverage);
  const [world] = UNEXPLORED_WORLD.geometry.coordinates;
  expect(fog?.geometry.coordinates).toEqual([[world, outline, village], [opening]]);
  expect(preparedExplorationMask(coverage)).toBe(fog);
});

test('nothing explored is a world of fog at once', () => {
  expect(preparedExplorationMask(null)).toBe(UNEXPLORED_WORLD);
});

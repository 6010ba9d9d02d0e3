/*
 * Checks where a dragged tile lands, with a tile that has no layout yet.
 */
import { moved, nearestPlace } from './photoOrder';

const tile = (x: number, y: number) => ({ x, y, width: 90, height: 80 });
const layouts = [tile(0, 0), tile(100, 0), undefined, tile(0, 90)];

test('a dragged photo takes the place that it lies nearest to', () => {
  // The middle (45, 130) moves to (50, 50), about 11 from the first tile's middle.
  expect(nearestPlace(layouts, 3, 5, -80)).toBe(0);
  expect(nearestPlace(layouts, 3, 60, -70)).toBe(1);
  expect(nearestPlace(layouts, 3, 10, 300)).toBe(3);
  expect(moved(['a', 'b', 'c', 'd'], 2, 0)).toEqual(['c', 'a', 'b', 'd']);
  expect(moved(['a', 'b', 'c', 'd'], 0, 3)).toEqual(['b', 'c', 'd', 'a']);
});

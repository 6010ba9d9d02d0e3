/*
 * Checks the line helpers of the basemap build on tiny hand-made shapes: what goes in is small
 * enough to work out the expected lines by hand.
 */
import { coastOf } from './coast';
import { sharedBorders, simplify } from './lines';
import { decodeLine, encodeLine, type Position } from './polyline';

const square = (x: number, y: number): Position[] => [
  [x, y],
  [x + 1, y],
  [x + 1, y + 1],
  [x, y + 1],
  [x, y],
];

test('a line survives its text', () => {
  const line: Position[] = [
    [-179.999, 71.2],
    [180, -85.05],
    [0, 0],
    [37.618, 55.752],
  ];
  expect(decodeLine(encodeLine(line))).toEqual(line);
});

test('neighbours share one border, up to where three of them meet', () => {
  // Four unit squares meet at 21,51, so each of the four inner sides is shared by two of them and
  // ends there. Sorting the ends, then the lines, makes direction and order irrelevant.
  const borders = sharedBorders([square(20, 50), square(21, 50), square(20, 51), square(21, 51)]);
  const ends = borders.map((line) => line.map(String).sort().join(' '));
  expect(ends.sort()).toEqual(['20,51 21,51', '21,50 21,51', '21,51 21,52', '21,51 22,51']);
});

test('simpler lines keep their corners', () => {
  const line: Position[] = [
    [0, 0],
    [1, 0.001],
    [2, 0],
    [2, 1],
  ];
  expect(simplify(line, 0.01)).toEqual([line[0], line[2], line[3]]);
});

test('the edge of the data is no coast', () => {
  const ring: Position[] = [
    [19, 50],
    [21, 50],
    [21, 52],
    [19, 52],
    [19, 50],
  ];
  // The closed ring has four sides, but a line of four points has only three: one side is left
  // out.
  expect(coastOf([ring])).toEqual([expect.arrayContaining(ring.slice(0, 4))]);
  expect(coastOf([ring])[0]).toHaveLength(4);
});

/*
 * Grows lines in steps of different sizes and checks what is drawn, how little changes per step
 * and when pieces are swapped. Points carry their index as longitude, so each drawn stretch can be
 * named by the number where it starts. Pieces are compared by identity, because an untouched piece
 * must remain the same object.
 */
import type { Coordinate } from '@/lib/geo/coordinate';

import { growLine, type GrowingLine, type LineRule } from './growingLine';

interface Point {
  at: number;
  afterPause?: boolean;
}

const rule: LineRule<Point> = {
  coordinateOf: ({ at }) => [at, 0],
  isGap: (_previous, { afterPause }) => !!afterPause,
};

const pointsOf = (count: number, pauses: number[] = []): Point[] =>
  Array.from({ length: count }, (_, at) => ({ at, afterPause: pauses.includes(at) }));

/** Every stretch that is drawn, as the number of the point where it begins, in order and once. */
function stretchesOf(line: GrowingLine<Point>): number[] {
  const stretches = new Set<number>();
  for (const { shape } of line.pieces) {
    for (const part of shape.geometry.coordinates as Coordinate[][]) {
      part.forEach(([at], index) => {
        if (index === 0) return;
        const [from] = part[index - 1]!;
        // Neighbouring points differ by exactly 1, so any other step means that points were
        // skipped or joined wrongly.
        if (at - from !== 1) throw new Error(`A line runs from ${from} to ${at}`);
        stretches.add(from);
      });
    }
  }
  return [...stretches].sort((a, b) => a - b);
}

const grownBy = (points: Point[], step: number) => {
  let line: GrowingLine<Point> | null = null;
  // Stops short of the full list; the last call below adds the remainder. With a step as large as
  // the list, that call is the only one.
  for (let count = step; count < points.length; count += step) {
    line = growLine(line, points.slice(0, count), rule);
  }
  return growLine(line, points, rule);
};

test.each([
  ['point by point', 1, 1500],
  ['in batches', 97, 1500],
  ['all at once', 100_000, 100_000],
])('draws every stretch but the pauses: %s', (_, step, count) => {
  // Pieces hold 256 points, so 256 and 1024 put a pause exactly where a new piece opens, and 255
  // and 257 put one on either side.
  const pauses = [1, 255, 256, 257, 700, 1024];
  const expected = Array.from({ length: count - 1 }, (_none, from) => from).filter(
    (from) => !pauses.includes(from + 1),
  );
  expect(stretchesOf(grownBy(pointsOf(count, pauses), step))).toEqual(expected);
});

test('a new point changes one short piece, however long the ride', () => {
  const points = pointsOf(100_001);
  const before = grownBy(points.slice(0, 100_000), 40_000);
  const after = growLine(before, points, rule);
  const changed = after.pieces.filter((piece) => !before.pieces.includes(piece));
  // 100,000 points make nine pieces: six of 16,384, then 1,024, 512 and 160. The added point
  // touches just the last.
  expect(changed).toHaveLength(1);
  expect(changed[0]?.shape.geometry.coordinates.flat().length).toBeLessThan(300);
  expect(after.pieces.length).toBeLessThan(16);
});

test('pieces that join stay until the larger one is shown', () => {
  const points = pointsOf(514);
  const full = grownBy(points.slice(0, 512), 1);
  const joined = growLine(full, points.slice(0, 513), rule);
  // Two full pieces do not join yet: that happens when point 512 needs a new one.
  expect(full.pieces.map(({ id }) => id)).toEqual(['0', '256']);
  expect(joined.pieces.map(({ id }) => id)).toEqual(['0-512', '512', '0', '256']);
  expect(growLine(joined, points, rule).pieces.map(({ id }) => id)).toEqual(['0-512', '512']);
});

test('another ride begins a line of its own', () => {
  const line = grownBy(pointsOf(300), 300);
  // The points are new objects, and a line is continued only if its first and last known points
  // are the very same ones.
  const other = growLine(line, pointsOf(3), rule);
  expect(stretchesOf({ ...other, pieces: other.pieces.slice(0, 1) })).toEqual([0, 1]);
  expect(other.pieces).toHaveLength(1);
});

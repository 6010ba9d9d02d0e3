/*
 * Compares whole SVG paths of short series, then reads the points of a long path back into sample
 * numbers to see which ones were kept.
 */
import { chartLine } from './chartLine';

/**
 * One sample a second, all in one segment unless told otherwise.
 */
const samples = (values: readonly number[], segmentAt = (_index: number) => 1) =>
  values.map((value, index) => ({ time: index * 1000, value, segment: segmentAt(index) }));

// The lowest value lies at y 106 and the highest at 10. Level ground has no range and goes
// halfway, to 58; a single moment has no duration and stays at x 4.
it.each([
  ['a climb', samples([100, 110]), 'M4.0,106.0 L296.0,10.0 '],
  ['level ground', samples([7, 7, 7]), 'M4.0,58.0 L150.0,58.0 L296.0,58.0 '],
  [
    'a single moment',
    samples([1, 2]).map((sample) => ({ ...sample, time: 5 })),
    'M4.0,106.0 L4.0,10.0 ',
  ],
  [
    'a break',
    samples([0, 10, 10, 0], (index) => (index < 2 ? 1 : 2)),
    'M4.0,106.0 L101.3,10.0 M198.7,10.0 L296.0,106.0 ',
  ],
])('draws %s', (_name, series, line) => {
  expect(chartLine(series)?.line).toBe(line);
});

it('needs two samples', () => {
  expect(chartLine(samples([1]))).toBeNull();
});

it('thins out a long ride but keeps both sides of a break', () => {
  const series = samples(
    Array.from({ length: 1200 }, (_, index) => index),
    (index) => (index < 500 ? 1 : 2),
  );
  const { line, highest, durationMs } = chartLine(series)!;
  // Undoes the scaling of x: 4 is sample 0, and 296 is sample 1199.
  const drawn = line
    .match(/[ML][\d.]+/g)!
    .map((step) => Math.round(((Number(step.slice(1)) - 4) / 292) * 1199));
  // 1200 samples at 500 or fewer make a step of 3. None of the three extra ones is a multiple of
  // 3, so they are there only as edges of a segment.
  const expected = series.flatMap((_, index) =>
    index % 3 === 0 || [499, 500, 1199].includes(index) ? [index] : [],
  );
  // A tenth of a point is a little less than half a second here.
  drawn.forEach((index, place) =>
    expect(Math.abs(index - expected[place]!)).toBeLessThanOrEqual(1),
  );
  expect(drawn).toHaveLength(expected.length);
  expect([highest, durationMs]).toEqual([1199, 1_199_000]);
  expect(line.match(/M/g)).toHaveLength(2);
});

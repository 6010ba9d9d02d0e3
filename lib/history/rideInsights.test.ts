import { trackPoint } from '@/test/trackPoints';

import { rideInsights } from './rideInsights';

const START = trackPoint().timestamp;

/** A point a second with these altitudes; a number in `gaps` is the silence before that point. */
function climb(altitudes: readonly number[], gaps: Record<number, number> = {}) {
  let timestamp = START;
  return altitudes.map((alt, index) => {
    timestamp += gaps[index] ?? 1000;
    return trackPoint({ alt, timestamp });
  });
}

const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, step) => from + step);

it.each([
  ['zeros before the first fix', [0, 0, 120, 121, 122, 123], [121, 122, 122, 122], 0, 0],
  ['a start at the sea', [0, 0, 20, 21, 22, 23], [0, 20, 20, 21, 22, 22], 20, 0],
  ['a single spike', [100, 100, 140, 100, 100], [100, 100, 100, 100, 100], 0, 0],
  ['less than a step', [100, 102, 104], [102, 102, 102], 0, 0],
  [
    'a steady climb',
    range(100, 110),
    [101, 102, 102, 103, 104, 105, 106, 107, 108, 109, 109],
    6,
    0,
  ],
  ['one step up', [100, 100, 100, 104, 104, 104], [100, 100, 100, 104, 104, 104], 4, 0],
  ['only zeros', [0, 0, 0, 0], [], 0, 0],
  ['two samples', [100, 110], [], 0, 0],
  [
    'a height lost on the way',
    [100, 100, 100, 0, 0, 0, 0, 101, 101, 101],
    [100, 100, 100, 101, 101, 101],
    0,
    0,
  ],
  ['a height lost for good', [100, 100, 100, 0, 0, 0], [100, 100, 100], 0, 0],
  ['a ride down to the sea', [40, 40, 40, 20, 20, 20, 0, 0, 0], undefined, 0, 40],
  ['a sea crossed below a dam', [-40, -40, -40, 0, 0, 0, -40, -40, -40], undefined, 0, 0],
])('elevation: %s', (_name, altitudes, smoothed, ascent, descent) => {
  const insights = rideInsights(climb(altitudes));
  expect(insights).toMatchObject({ ascent, descent });
  const values = insights.elevation.map(({ value }) => value);
  if (smoothed) expect(values).toEqual(smoothed);
  expect(insights.hasElevation).toBe(values.length > 0);
});

it.each([
  ['up to 30 s', 9000, 60, 1],
  ['longer', 9001, 10, 2],
])('heights that are missing for %s', (_name, stepMs, ascent, segments) => {
  const altitudes = [100, 100, 100, 0, 0, 150, 150, 150, 160, 160, 160];
  const insights = rideInsights(climb(altitudes, { 3: stepMs, 4: stepMs, 5: 12_000 }));
  expect(insights.ascent).toBe(ascent);
  expect(new Set(insights.elevation.map(({ segment }) => segment)).size).toBe(segments);
  expect(new Set(insights.speed.map(({ segment }) => segment))).toEqual(new Set([1]));
});

it.each([
  ['more than 30 s', 30_001, 3],
  ['exactly 30 s', 30_000, 29],
])('silence of %s between two climbs', (_name, silence, ascent) => {
  const altitudes = [...range(100, 105), ...range(130, 133)];
  expect(rideInsights(climb(altitudes, { 6: silence })).ascent).toBe(ascent);
});

it('reads speeds in order, splits them at breaks and leaves out what cannot be', () => {
  const at = (second: number, changes = {}) =>
    trackPoint({ timestamp: START + second * 1000, ...changes });
  const track = [
    at(0, { speed: 10 }),
    at(0, { speed: 90 }),
    at(-5, { speed: 90 }),
    at(1, { speed: -1 }),
    at(2, { speed: 20, segmentStart: true }),
    at(3, { speed: 30, alt: NaN }),
    at(4, { speed: NaN }),
    at(5, { speed: 15 }),
  ];
  const { speed, maxSpeed } = rideInsights(track);
  expect(speed.map(({ value, segment }) => [value, segment])).toEqual([
    [10, 1],
    [20, 2],
    [30, 2],
    [15, 3],
  ]);
  expect(maxSpeed).toBe(30);
  expect(rideInsights([at(0, { speed: 0 })]).maxSpeed).toBe(0);
  expect(rideInsights([])).toEqual({
    speed: [],
    elevation: [],
    ascent: 0,
    descent: 0,
    hasElevation: false,
    maxSpeed: null,
  });
});

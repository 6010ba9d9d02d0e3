/*
 * Feeds `growClimb` successive lists of points, handing each result to the next call, and compares
 * the running climb with a full measurement or a known sum.
 */
import { recordingElevationGain } from '@/lib/track/geometry';
import { pointAt } from '@/test/trackPoints';

import { growClimb, type GrowingClimb } from './growingClimb';

test('always tells the climb of the whole ride, also after a late fix in between', () => {
  const points = [0, 12, 5, 9, 9, 30].map((alt, second) =>
    pointAt(second * 2, undefined, { alt, segmentStart: second === 3 || undefined }),
  );
  const late = pointAt(3, undefined, { alt: 20 });
  // The list with the late fix and the shorter one after it don't continue their predecessors, so
  // both are measured from the start.
  const lists = [
    [],
    points.slice(0, 1),
    points.slice(0, 4),
    points,
    [...points.slice(0, 2), late, ...points.slice(2)],
    points.slice(0, 2),
  ];
  let climb: GrowingClimb | null = null;
  for (const list of lists) {
    climb = growClimb(climb, list);
    expect(climb.gainM).toBeCloseTo(recordingElevationGain(list));
  }
  // 12 + 21: the rise from 5 to 9 crosses a segment start and isn't counted.
  expect(recordingElevationGain(points)).toBe(33);
});

// Zeros between 200 and 206 are gaps, giving 2 + 4; near sea level they are real altitudes.
test.each([
  ['in the mountains', [200, 0, 202, 0, 0, 206, 0], 6],
  ['on the way to the sea', [20, 0, 5, 0, -10, 0, 4], 5 + 10 + 4],
  ['before the first one', [0, 0, 150, 151], 1],
])('altitudes that are missing %s', (_name, altitudes, gainM) => {
  const points = altitudes.map((alt, second) => pointAt(second, undefined, { alt }));
  let climb: GrowingClimb | null = null;
  for (let length = 1; length <= points.length; length += 1) {
    climb = growClimb(climb, points.slice(0, length));
  }
  expect(climb?.gainM).toBe(gainM);
});

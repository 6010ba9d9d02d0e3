import { recordingElevationGain } from '@/lib/track/geometry';
import { pointAt } from '@/test/trackPoints';

import { growClimb, type GrowingClimb } from './growingClimb';

test('always tells the climb of the whole ride, also after a late fix in between', () => {
  const points = [0, 12, 5, 9, 9, 30].map((alt, second) =>
    pointAt(second * 2, undefined, { alt, segmentStart: second === 3 || undefined }),
  );
  const late = pointAt(3, undefined, { alt: 20 });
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
  expect(recordingElevationGain(points)).toBe(33);
});

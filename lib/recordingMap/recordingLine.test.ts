/*
 * Checks where the drawn track breaks, what the map's features hold and which direction the rider
 * is shown to face.
 */
import { growLine } from '@/lib/map/growingLine';
import { pointAt, trackPoint } from '@/test/trackPoints';

import { RECORDING_LINE, recordingBearing, recordingMapShape, ridingCourse } from './recordingLine';

test('pauses and a silence of GPS of more than 30 s are gaps, and nothing else', () => {
  // From 1 to 31 is exactly 30 s and still joined; 61.001 comes 30.001 s later and starts a new
  // part, as does the segment start at 63. The poor accuracy at 64 breaks nothing, hence 3, 2 and
  // 2 points.
  const ride = [
    ...[0, 1, 31].map((second) => pointAt(second)),
    pointAt(61.001),
    pointAt(62),
    pointAt(63, 630, { segmentStart: true }),
    pointAt(64, 640, { accuracy: 400 }),
  ];
  const parts = growLine(null, ride, RECORDING_LINE).pieces[0]?.shape.geometry.coordinates;
  expect(parts?.map((part) => part.length)).toEqual([3, 2, 2]);

  const { lng, lat } = ride.at(-1)!;
  expect(recordingMapShape(ride, true).features).toMatchObject([
    { properties: { kind: 'track' }, geometry: { coordinates: parts } },
    { properties: { kind: 'position', bearing: 0 }, geometry: { coordinates: [lng, lat] } },
  ]);
  expect(recordingMapShape([], true).features).toHaveLength(1);
});

test.each([
  [0, 0],
  [359.5, 359.5],
  [370, 10],
  [-1, undefined],
  [NaN, undefined],
  [Infinity, undefined],
])('a bearing of %d points to %p', (bearing, expected) => {
  expect(recordingBearing(trackPoint({ bearing }))).toBe(expected);
});

test('a rider who stops keeps the direction ridden last', () => {
  const east = pointAt(0, 0, { bearing: 90, speed: 30 });
  const standing = pointAt(1, 0, { bearing: 0, speed: 0 });
  expect(ridingCourse([east, standing, standing])).toBe(90);
  // A bearing of 0 at 30 km/h is truly north; at standstill it is skipped in favour of an earlier
  // point.
  expect(ridingCourse([east, standing, pointAt(2, 10, { bearing: 0, speed: 30 })])).toBe(0);
  expect(ridingCourse([standing])).toBeUndefined();
});

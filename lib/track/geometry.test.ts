import { pointAt, trackPoint } from '@/test/trackPoints';

import {
  bearingBetween,
  getPointQualityIssue,
  getPointStorageIssue,
  getSegmentQualityIssue,
  hasGpsBreakBetween,
  haversineDistance,
  recordingElevationGain,
  recordingSegmentDistance,
  totalDistance,
} from './geometry';

test.each([
  ['a good point', {}, null, null],
  ['the limits themselves', { accuracy: 30, speed: 150 }, null, null],
  ['the edge of the map', { lat: 90, lng: -180 }, null, null],
  ['beyond the pole', { lat: 90.0001 }, 'invalid-coordinate', 'invalid-coordinate'],
  ['no longitude', { lng: NaN }, 'invalid-coordinate', 'invalid-coordinate'],
  ['a time before 1970', { timestamp: -1 }, 'invalid-timestamp', 'invalid-timestamp'],
  ['a negative accuracy', { accuracy: -1 }, 'invalid-accuracy', 'invalid-accuracy'],
  ['an unknown accuracy', { accuracy: 999 }, 'poor-accuracy', null],
  ['a speed that is no number', { speed: NaN }, 'invalid-speed', 'invalid-speed'],
  ['too fast', { speed: 150.1 }, 'excessive-speed', null],
  ['no altitude', { alt: NaN }, 'invalid-motion', 'invalid-motion'],
  [
    'several faults, the first counts',
    { accuracy: 31, speed: -1 },
    'poor-accuracy',
    'invalid-speed',
  ],
] as const)('%s', (_name, changes, quality, storage) => {
  expect(getPointQualityIssue(trackPoint(changes))).toBe(quality);
  expect(getPointStorageIssue(trackPoint(changes))).toBe(storage);
});

test.each([
  ['one second', pointAt(1), null, 10],
  ['six seconds are a gap, but ridden', pointAt(6), 'gps-gap', 60],
  ['thirty seconds', pointAt(30), 'gps-gap', 300],
  ['a little more than thirty seconds', pointAt(30.001), 'gps-gap', 0],
  ['a segment start', pointAt(1, 10, { segmentStart: true }), null, 0],
  ['the same time', pointAt(0, 10), 'duplicate-timestamp', 0],
  ['back in time', pointAt(-1, 10), 'non-monotonic-timestamp', 0],
  ['a poor point', pointAt(1, 10, { accuracy: 31 }), 'invalid-point', 0],
  ['144 km/h beyond both error circles', pointAt(1, 50), null, 50],
  ['160 km/h beyond both error circles', pointAt(0.9, 50), 'implausible-speed', 0],
  ['far and long ago', pointAt(60, 5000), 'implausible-speed', 0],
])('a step of %s', (_name, next, issue, distance) => {
  const first = pointAt(0);
  expect(getSegmentQualityIssue(first, next)).toBe(issue);
  expect(recordingSegmentDistance(first, next)).toBeCloseTo(distance, 3);
});

test('climb adds every rise of a counted step and nothing else', () => {
  const track = [
    pointAt(0, 0, { alt: 100 }),
    pointAt(1, 10, { alt: 103 }),
    pointAt(2, 20, { alt: 101 }),
    pointAt(3, 30, { alt: 102 }),
    pointAt(4, 40, { alt: 150, segmentStart: true }),
    pointAt(5, 50, { alt: 151 }),
    pointAt(36, 360, { alt: 170 }),
  ];
  expect(recordingElevationGain(track)).toBe(3 + 1 + 1);
  expect(recordingElevationGain(track.slice(0, 1))).toBe(0);
});

test('distances and directions on the globe', () => {
  const origin = { lat: 0, lng: 0 };
  const east = { lat: 0, lng: 1 };
  expect(haversineDistance(origin, east)).toBeCloseTo(111_194.93, 2);
  expect(totalDistance([origin, east, origin])).toBeCloseTo(222_389.85, 2);
  expect(totalDistance([origin])).toBe(0);
  expect(bearingBetween(origin, east)).toBeCloseTo(90);
  expect(bearingBetween(origin, { lat: 0, lng: -1 })).toBeCloseTo(270);
  expect(bearingBetween(origin, origin)).toBe(0);
});

test('a break counts from after the first point up to the second', () => {
  const [first, second] = [pointAt(0), pointAt(10)];
  expect(hasGpsBreakBetween(first, second)).toBe(false);
  expect(hasGpsBreakBetween(first, second, [first.timestamp])).toBe(false);
  expect(hasGpsBreakBetween(first, second, [second.timestamp])).toBe(true);
});

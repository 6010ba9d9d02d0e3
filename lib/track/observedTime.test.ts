/*
 * Checks how many active seconds the GPS points back: each case hands `boundRecordedDuration` a
 * reported duration and some points, between a fixed start and an end 600 s later.
 */
import { pointAt } from '@/test/trackPoints';

import { boundRecordedDuration } from './observedTime';

const start = pointAt(0).timestamp;
const end = start + 600_000;
const everySecond = Array.from({ length: 601 }, (_, second) => pointAt(second));

// In the silence case 100 s, a gap of 120 s that counts as 30 s, and 380 s make 510.
test.each([
  ['no point at all', [], 600, 30],
  ['a point every second', everySecond, 600, 600],
  ['the clock paused in between', everySecond, 200, 200],
  ['two minutes of silence', everySecond.filter((_, s) => s <= 100 || s >= 220), 600, 510],
  ['points from outside the ride', [pointAt(-60), pointAt(700)], 600, 30],
  ['a repeated and an older point', [pointAt(20), pointAt(20), pointAt(10), pointAt(40)], 600, 70],
  [
    'a pause before a segment start',
    [pointAt(20), pointAt(40, 0, { segmentStart: true })],
    600,
    50,
  ],
  ['a clock that is no number', everySecond, NaN, 0],
])('%s', (_name, points, activeSec, expected) => {
  expect(boundRecordedDuration(activeSec, points, start, end)).toBe(expected);
});

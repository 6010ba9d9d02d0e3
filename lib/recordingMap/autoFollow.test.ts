/*
 * Drives the automatic return of the camera with a fake clock and a fix for each second. The
 * helper hands over a first fix before it starts the wait, and the tests count how often the
 * resume callback ran.
 */
import { resetDevice } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';
import { passTime, wallTime } from '@/test/platform/clock';
import { trackPoint } from '@/test/trackPoints';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { createAutoFollow } from './autoFollow';

const resume = jest.fn();

beforeEach(() => {
  resetDevice();
  resume.mockClear();
});

/** A map that the rider has just moved, while riding on. */
function movedMap(fix: Partial<TrackPoint> = {}) {
  const autoFollow = createAutoFollow();
  // A timestamp given in the fix replaces the moving clock, so such a fix only grows older.
  const ride = () => autoFollow.update(trackPoint({ timestamp: wallTime(), ...fix }), resume);
  ride();
  const stop = autoFollow.start();
  return {
    ...autoFollow,
    stop,
    /** A fix each second. */
    rideFor(seconds: number) {
      for (let second = 0; second < seconds; second += 1) {
        passTime(1000);
        ride();
      }
    },
  };
}

test('comes back once, 5 s after the last touch', () => {
  const map = movedMap();
  map.rideFor(3);
  map.interact();
  // Seven seconds have passed since the start but only four since the touch, which began the wait
  // again.
  map.rideFor(4);
  expect(resume).not.toHaveBeenCalled();
  map.rideFor(10);
  expect(resume).toHaveBeenCalledTimes(1);
});

test('a finger on the map holds it, however still', () => {
  const map = movedMap();
  map.touchStart();
  map.rideFor(20);
  expect(resume).not.toHaveBeenCalled();
  map.touchEnd();
  // Lifting the finger starts the 5 s anew, so six more are enough.
  map.rideFor(6);
  expect(resume).toHaveBeenCalledTimes(1);
});

test.each<[string, Partial<TrackPoint>]>([
  ['who stands', { speed: 2.9 }],
  ['whose place is uncertain', { accuracy: 31 }],
  ['who was last heard of 16 s ago', { timestamp: Date.UTC(2026, 4, 2, 7) - 16_000 }],
])('leaves the map to a rider %s', (_who, fix) => {
  movedMap(fix).rideFor(10);
  expect(resume).not.toHaveBeenCalled();
});

test('waits anew after the app was away, and no longer than asked', () => {
  const map = movedMap();
  map.rideFor(4);
  setAppActivity('background');
  map.rideFor(10);
  setAppActivity('active');
  // Coming back to the foreground restarts the wait: 4 s before and 4 s after don't add up to 5.
  map.rideFor(4);
  map.stop();
  map.rideFor(10);
  expect(resume).not.toHaveBeenCalled();
});

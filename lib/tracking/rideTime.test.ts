/*
 * Checks that the ride's time keeps going forward and that fixes get the right time in it, while
 * the tests move the wall clock separately from the time that passes. `rideTime` is one shared
 * object, so `begin` has to follow the device reset before each test.
 */
import { resetDevice } from '@/test/device';
import { passTime, setWallTime, wallTime } from '@/test/platform/clock';
import { fixAt } from '@/test/platform/location';

import { rideTime } from './rideTime';

const HOUR = 3_600_000;
const pointAt = (timestamp: number) => rideTime.pointOf(fixAt({ timestamp })).timestamp;

beforeEach(() => {
  resetDevice();
  rideTime.begin();
});

test('time goes on when the clock is set back, whichever clock dates the fixes', () => {
  const start = wallTime();
  expect(pointAt(start)).toBe(start);
  setWallTime(start - HOUR);
  passTime(10_000);
  expect(rideTime.now()).toBe(start + 10_000);
  // This fix is dated by the clock that was set back, so the hour is added to it. The next ones
  // carry the right time already; the same hour would put them in the future.
  expect(pointAt(wallTime())).toBe(start + 10_000);
  passTime(1000);
  expect(pointAt(start + 11_000)).toBe(start + 11_000);
  expect(pointAt(start + 5_000)).toBe(start + 5_000);
});

test('a fix that comes twice keeps its time, also when the clock is set in between', () => {
  const fixedAt = wallTime();
  expect(pointAt(fixedAt)).toBe(fixedAt);
  setWallTime(wallTime() - 6000);
  passTime(8000);
  // Dated anew, the fix would get the 6000 ms shift and land at `fixedAt + 6000`, which is still
  // before now at `fixedAt + 8000`. The remembered time prevents that.
  expect(pointAt(fixedAt)).toBe(fixedAt);
});

test('a ride that goes on continues after its last point', () => {
  const lastPoint = wallTime() + HOUR;
  rideTime.begin(lastPoint);
  passTime(1000);
  expect(rideTime.now()).toBe(lastPoint + 1000);
  expect(pointAt(wallTime())).toBe(lastPoint + 1000);
});

test('a clock that is set forward is believed', () => {
  setWallTime(wallTime() + HOUR);
  expect(rideTime.now()).toBe(wallTime());
});

describe('a fast clock that the network sets right', () => {
  const AHEAD_MS = 9000;
  /** Fixes of a device whose satellites know the right time. */
  const bySatellite = (lateMs = 0) => {
    const timestamp = wallTime() - (isSet ? 0 : AHEAD_MS) - lateMs;
    return [pointAt(timestamp), timestamp];
  };
  let isSet: boolean;
  beforeEach(() => {
    isSet = false;
    for (let second = 0; second < 5; second += 1) {
      passTime(1000);
      bySatellite();
    }
    setWallTime(wallTime() - AHEAD_MS);
    isSet = true;
  });

  test.each([[0], [2000], [30_000]])('a fix that is %d ms late keeps its time', (lateMs) => {
    passTime(1000);
    bySatellite();
    // Assuming a learned lead of 9000 ms, a fix has to be more than 1000 ms newer than the one
    // above to prove satellite dating. After that proof, even the fix that is 30 s late isn't
    // shifted.
    passTime(1500);
    for (const late of [0, lateMs, 0]) {
      const [time, expected] = bySatellite(late);
      expect(time).toBe(expected);
    }
  });

  test('the age of fixes is known before and after', () => {
    // The ride's clock now runs 9000 ms before the device's, so this holds only if the lead was
    // learned as 9000 ms.
    expect(rideTime.nowOfFixes()).toBe(wallTime());
  });
});

test('a remembered place does not pass for a clock that runs ahead', () => {
  pointAt(wallTime() - HOUR);
  for (let second = 0; second < 3; second += 1) {
    passTime(1000);
    pointAt(wallTime());
  }
  expect(rideTime.nowOfFixes()).toBe(wallTime());
});

test('fixes that a dark phone gathers do not pass for a clock that runs ahead', () => {
  for (let delivery = 0; delivery < 4; delivery += 1) {
    passTime(10_000);
    // Ages in a delivery run from 9 s down to 0; the fresh last fix shows that the clock isn't
    // ahead.
    for (let age = 9; age >= 0; age -= 1) pointAt(wallTime() - age * 1000);
  }
  expect(rideTime.nowOfFixes()).toBe(wallTime());
});

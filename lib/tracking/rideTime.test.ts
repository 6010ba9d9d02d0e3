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
  expect(pointAt(wallTime())).toBe(start + 10_000);
  passTime(1000);
  expect(pointAt(start + 11_000)).toBe(start + 11_000);
  expect(pointAt(start + 5_000)).toBe(start + 5_000);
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

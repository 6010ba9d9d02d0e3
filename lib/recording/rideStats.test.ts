/*
 * Checks the text of ride times, then all six figures of a ride, with a helper that fills in zeros
 * for whatever a case leaves out.
 */
import { formatRideTime, rideStats } from './rideStats';

test.each([
  [-5, '0:00'],
  [59.9, '0:59'],
  [65, '1:05'],
  [3599, '59:59'],
  [3600, '1:00:00'],
  [3725, '1:02:05'],
  [360_000, '100:00:00'],
])('%d seconds read %s', (seconds, text) => {
  expect(formatRideTime(seconds)).toBe(text);
});

const values = (ride: Partial<Parameters<typeof rideStats>[0]>) =>
  rideStats({
    elapsed: 0,
    total: 0,
    distance: 0,
    maxSpeed: 0,
    elevation: 0,
    accuracy: null,
    ...ride,
  }).map(({ value }) => value);

test('the six statistics of a ride', () => {
  expect(values({})).toEqual(['0:00', '0:00', '—', '0', '≈0', '—']);
  // 1000 m in 100 s is 10 m/s, times 3.6 gives 36.0; the pause is 160 - 100 = 60 s.
  expect(
    values({
      elapsed: 100,
      total: 160,
      distance: 1000,
      maxSpeed: 42.5,
      elevation: 12.4,
      accuracy: 4.5,
    }),
  ).toEqual(['2:40', '1:00', '36.0', '43', '≈12', '±5']);
  // The phone's clock was set back during the ride.
  expect(values({ elapsed: 100, total: 20 }).slice(0, 2)).toEqual(['1:40', '0:00']);
});

/*
 * Checks the plain functions behind the texts, the route figure and the period of health workouts,
 * without a store or database.
 */
import { periodRange } from './period';
import { routeDrawing } from './routeDrawing';
import { similarWorkout, workoutDistance, workoutDuration } from './workoutTexts';
import type { HealthWorkout } from './workouts';

// The unit is chosen before rounding: 59.6 is below 60, so it stays in seconds and reads 60.
// Minutes are cut, not rounded.
it.each([
  [0, '0 сек'],
  [59.6, '60 сек'],
  [60, '1 мин'],
  [3599, '59 мин'],
  [3600, '1 ч 0 мин'],
  [5400, '1 ч 30 мин'],
])('%d seconds are "%s"', (seconds, text) => expect(workoutDuration(seconds)).toBe(text));

it('writes a distance, or that there is none', () => {
  expect([null, 0, 1234].map(workoutDistance)).toEqual(['—', '0 км', '1,23 км']);
});

it('finds the same workout from another app, to the minute', () => {
  const workout = (id: string, startMs: number, durationSec: number) =>
    ({ id, startedAt: new Date(startMs).toISOString(), durationSec }) as HealthWorkout;
  const own = workout('a', 0, 600);
  // A workout isn't similar to itself, and a start 60,001 ms away is too far. Exactly a minute, in
  // start and in length, still counts.
  expect(similarWorkout(own, [own, workout('b', 60_001, 600)])).toBe(false);
  expect(similarWorkout(own, [workout('b', 60_000, 660)])).toBe(true);
});

const point = (longitude: number, latitude: number, minute = 0) => ({
  longitude,
  latitude,
  altitude: null,
  timestamp: minute * 60_000,
});

it('draws a route in one piece across the date line, and parts it at a long pause', () => {
  // The longitudes become 179.9, 180.1 and 180.2. Their extent of 0.3 fills 280 units, so x is 20,
  // 206.67 and 300. The third point comes after six minutes, beyond the five allowed, and its line
  // of one point is dropped, yet `end` keeps it.
  const across = routeDrawing([point(179.9, 0), point(-179.9, 0), point(-179.8, 0, 6)])!;
  expect(across.lines).toEqual(['20.00,110.00 206.67,110.00']);
  expect(across.end.x).toBeCloseTo(300);
  expect(routeDrawing([point(37, 55), point(37, 55)])?.start).toEqual({ x: 160, y: 110 });
  expect(routeDrawing([point(37, 55)])).toBeNull();
});

it('takes whole days, and only real ones', () => {
  const [start, end] = periodRange({ from: '2026-05-01', to: '2026-05-01' }, 0);
  expect(Date.parse(end) - Date.parse(start)).toBe(86_399_999);
  // A day that doesn't exist, a reversed pair and a date in another form.
  for (const [from, to] of [
    ['2026-02-30', '2026-03-05'],
    ['2026-05-02', '2026-05-01'],
    ['1.5.2026', '2026-05-02'],
  ] as const) {
    expect(() => periodRange({ from, to }, 0)).toThrow('invalid_range');
  }
});

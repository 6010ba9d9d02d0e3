/*
 * Checks the totals, comparison spans and weeks of a rider's activity, and the text for a change
 * between two totals. Dates are built from local parts with zero-based months, so the results hold
 * in the device's own time zone.
 */
import type { ActivityRide } from './activity';
import { activityChange, activitySummary } from './activitySummary';

let rides = 0;
/** An hour and 10 km, begun then in local time. */
function rideAt(...start: [number, number, number, number?, number?]): ActivityRide {
  rides += 1;
  const startedAt = new Date(...start).toISOString();
  return {
    id: String(rides),
    ownerId: 'anna',
    startedAt,
    finishedAt: startedAt,
    durationSec: 3600,
    distanceM: 10_000,
  };
}

const at = (...time: [number, number, number, number?, number?]) => new Date(...time).getTime();
const weekStarts = (period: 'month' | 'season' | 'all', now: number) =>
  activitySummary([], period, now).weeks.map(({ start }) => [
    start.getMonth() + 1,
    start.getDate(),
  ]);

it('compares a month with the same part of the month before, which can be shorter', () => {
  const summary = activitySummary(
    [
      rideAt(2026, 2, 31, 10, 15),
      rideAt(2026, 2, 31, 10, 16),
      rideAt(2026, 2, 1),
      { ...rideAt(2026, 2, 5), durationSec: null, distanceM: -1 },
      rideAt(2026, 1, 28, 10, 15),
      rideAt(2026, 1, 28, 10, 16),
      rideAt(2026, 1, 1),
      rideAt(2026, 0, 31, 23, 59),
    ],
    'month',
    at(2026, 2, 31, 10, 15),
  );
  // The ride at 10:16 comes a minute too late. The one without usable figures still counts as a
  // ride, but adds no hours or kilometres.
  expect(summary.current).toEqual({ rides: 3, hours: 2, km: 20 });
  // 31 March is cut to 28 February at the same time of day, so 10:15 is the last minute that
  // counts.
  expect(summary.previous).toEqual({ rides: 2, hours: 2, km: 20 });
});

it('compares a season with the same days a year before, also after February 29', () => {
  const march = [rideAt(2023, 1, 28, 12), rideAt(2023, 2, 1), rideAt(2024, 1, 29, 12)];
  const { current, previous } = activitySummary(march, 'season', at(2024, 1, 29, 12));
  // 29 February 2024 is compared up to 28 February 2023, 12:00, which leaves out the ride of 1
  // March 2023.
  expect([current.rides, previous?.rides]).toEqual([1, 1]);
  expect(activitySummary(march, 'all', at(2024, 1, 29, 12))).toMatchObject({
    current: { rides: 3 },
    previous: null,
  });
});

it('cuts periods into weeks from Monday on', () => {
  expect(weekStarts('month', at(2026, 5, 1))).toEqual([[6, 1]]);
  // 1 March 2026 is a Sunday, so its week starts on 23 February and the month touches six weeks.
  expect(weekStarts('month', at(2026, 2, 31))).toHaveLength(6);
  expect(weekStarts('all', at(2026, 0, 4, 23))).toHaveLength(12);
  expect(weekStarts('all', at(2026, 0, 4, 23)).at(-1)).toEqual([12, 29]);
  expect(weekStarts('season', at(2026, 10, 1))).toHaveLength(12);

  const newYear = activitySummary(
    [rideAt(2025, 11, 31), rideAt(2026, 0, 1)],
    'season',
    at(2026, 0, 3),
  );
  // The week starts in December, but the season's hours start on 1 January, so the ride of 31
  // December is left out.
  expect(newYear.weeks).toEqual([{ start: new Date(2025, 11, 29), hours: 1 }]);
});

// Halves round upwards, towards plus infinity: 12.5 becomes 13, but -12.5 becomes -12. A change of
// 0.4% rounds to none.
it.each([
  [5, 0, 'Раньше — 0'],
  [0, 0, 'Без изменений'],
  [100.4, 100, 'Без изменений'],
  [1.5, 1, '+50%'],
  [3, 4, '−25%'],
  [112.5, 100, '+13%'],
  [87.5, 100, '−12%'],
])('%s after %s: %s', (current, previous, text) => {
  expect(activityChange(current, previous)).toBe(text);
});

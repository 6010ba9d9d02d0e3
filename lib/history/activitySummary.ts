import { serverTime } from '@/lib/time/serverTime';

import type { ActivityRide } from './activity';
import { isFigure } from './rideFigures';

/*
 * A rider's totals by month, by season, which is the calendar year, and altogether. All dates are
 * those of the device's own time zone.
 */

export type ActivityPeriod = 'month' | 'season' | 'all';

export const ACTIVITY_PERIODS: Record<ActivityPeriod, string> = {
  month: 'Месяц',
  season: 'Сезон',
  all: 'Всё время',
};

export interface ActivityTotals {
  rides: number;
  hours: number;
  km: number;
}

export interface ActivityWeek {
  /** Midnight of its Monday. */
  start: Date;
  hours: number;
}

interface ActivitySummary {
  current: ActivityTotals;
  /** The same part of the month or year before; null for all time. */
  previous: ActivityTotals | null;
  /** At most the last twelve, oldest first. */
  weeks: ActivityWeek[];
}

const WEEKS = 12;

interface TimedRide {
  ride: ActivityRide;
  startMs: number;
}

export function activitySummary(
  rides: readonly ActivityRide[],
  period: ActivityPeriod,
  nowMs = serverTime(),
): ActivitySummary {
  const now = new Date(nowMs);
  const timed = rides.map((ride) => ({ ride, startMs: Date.parse(ride.startedAt) }));
  const start = periodStart(period, now);
  const previous = previousSpan(period, now);
  return {
    current: totalsBetween(timed, start.getTime(), nowMs),
    previous: previous && totalsBetween(timed, previous.start.getTime(), previous.end.getTime()),
    weeks: weeksOf(period, start, now).map((week) => ({
      start: week,
      hours: totalsBetween(
        timed,
        Math.max(week.getTime(), start.getTime()),
        Math.min(daysLater(week, 7).getTime() - 1, nowMs),
      ).hours,
    })),
  };
}

/** Both ends belong to the span. A ride counts where it began. */
function totalsBetween(rides: readonly TimedRide[], from: number, to: number): ActivityTotals {
  const totals: ActivityTotals = { rides: 0, hours: 0, km: 0 };
  for (const { ride, startMs } of rides) {
    if (!(startMs >= from && startMs <= to)) continue;
    totals.rides += 1;
    if (isFigure(ride.durationSec)) totals.hours += ride.durationSec / 3600;
    if (isFigure(ride.distanceM)) totals.km += ride.distanceM / 1000;
  }
  return totals;
}

function periodStart(period: ActivityPeriod, now: Date): Date {
  if (period === 'all') return new Date(0);
  return new Date(now.getFullYear(), period === 'month' ? now.getMonth() : 0, 1);
}

function previousSpan(period: ActivityPeriod, now: Date): { start: Date; end: Date } | null {
  if (period === 'all') return null;
  const year = now.getFullYear() - (period === 'season' ? 1 : 0);
  const month = now.getMonth() - (period === 'month' ? 1 : 0);
  // A shorter month ends the comparison on its last day, in place of running into the next one.
  const lastDay = new Date(year, month + 1, 0).getDate();
  const end = new Date(now);
  end.setFullYear(year, month, Math.min(now.getDate(), lastDay));
  return { start: new Date(year, period === 'month' ? month : 0, 1), end };
}

/** The calendar day, at midnight also where the clocks changed in between. */
function daysLater(day: Date, days: number): Date {
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + days);
}

function mondayOf(day: Date): Date {
  return daysLater(day, -((day.getDay() + 6) % 7));
}

function weeksOf(period: ActivityPeriod, start: Date, now: Date): Date[] {
  let week = daysLater(mondayOf(now), -7 * (WEEKS - 1));
  if (period !== 'all' && week < start) week = mondayOf(start);
  const weeks: Date[] = [];
  for (; week <= now; week = daysLater(week, 7)) weeks.push(week);
  return weeks;
}

/** How a total compares with the one before: "+50%", "−25%". */
export function activityChange(current: number, previous: number): string {
  if (previous === 0) return current > 0 ? 'Раньше — 0' : 'Без изменений';
  const percent = Math.round(((current - previous) / previous) * 100);
  if (percent === 0) return 'Без изменений';
  return percent > 0 ? `+${percent}%` : `−${-percent}%`;
}

import { calendarParts } from '@/lib/time/calendar';

import type { RiderPlan, VisibleSummary } from './riderActivity';

/** A calendar day is the same day everywhere; an instant is one on this phone. */
function dateOf(text: string): Date {
  const day = calendarParts(text);
  return day ? new Date(day[0], day[1] - 1, day[2], 12) : new Date(text);
}

/** "2 мая 2026 г." */
export function activityDay(text: string): string {
  return dateOf(text).toLocaleDateString('ru-RU', {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
  });
}

/** The day of a race, the start of an event by the clocks of its place. */
export function planDate({ date, starts_at: startsAt, timezone }: RiderPlan): string {
  if (startsAt === null) return activityDay(date);
  try {
    return new Date(startsAt).toLocaleString('ru-RU', {
      day: 'numeric',
      month: 'long',
      hour: '2-digit',
      minute: '2-digit',
      timeZone: timezone ?? undefined,
    });
  } catch {
    // This phone doesn't know the time zone.
    return activityDay(date);
  }
}

export function summaryCaption({ period, as_of: asOf }: VisibleSummary): string {
  if (period === 'all') return 'За всё время';
  const date = dateOf(asOf);
  if (period === 'season') return `${date.getFullYear()} год · с 1 января`;
  return date.toLocaleDateString('ru-RU', { month: 'long', year: 'numeric' });
}

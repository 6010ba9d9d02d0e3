import { EVENT_TIMEZONES } from '@/lib/events/eventZone';
import { shiftDay } from '@/lib/time/calendar';
import { serverTime } from '@/lib/time/serverTime';

import type { RequestData } from './records';

/*
 * Days are YYYY-MM-DD without a zone. To count and to write them they stand for their noon in UTC,
 * which no formatting moves to another day.
 */

const OFFER_MS = 48 * 3_600_000;
const MOST_DATES = 3;

const LONG_DATE = { day: 'numeric', month: 'long', year: 'numeric' } as const;

const noonOf = (day: string) => new Date(`${day}T12:00:00Z`);
const dayOf = (moment: Date) => moment.toISOString().slice(0, 10);
const isMoment = (moment: Date) => !Number.isNaN(moment.getTime());

function isCalendarDate(day: string): boolean {
  const noon = noonOf(day);
  return /^\d{4}-\d{2}-\d{2}$/.test(day) && isMoment(noon) && dayOf(noon) === day;
}

/** "5 июня 2026 г." */
export function calendarDate(day: string): string {
  const noon = noonOf(day);
  return isMoment(noon) ? noon.toLocaleDateString('ru-RU', { ...LONG_DATE, timeZone: 'UTC' }) : day;
}

/** Empty for what is no date, like one that hasn't been picked yet. */
export const shiftCalendarDate = (day: string, days: number) =>
  isCalendarDate(day) ? shiftDay(day, days) : '';

/** What is wrong with the days that a rider offers; undefined when nothing is. */
export function requestedDatesError(
  dates: readonly string[],
  now = new Date(serverTime()),
): string | undefined {
  if (dates.length < 1 || dates.length > MOST_DATES) {
    return 'Выберите от одной до трёх подходящих дат.';
  }
  if (new Set(dates).size < dates.length) return 'Подходящие даты не должны повторяться.';
  const today = dayOf(now);
  for (const day of dates) {
    if (!isCalendarDate(day)) return 'Выберите дату в календаре.';
    if (day < today) return 'Выберите сегодняшнюю или будущую дату.';
  }
  return undefined;
}

export function requestDatesLabel({
  requested_dates: days,
  dates,
}: Pick<RequestData, 'requested_dates' | 'dates'>): string {
  return days?.length ? days.map(calendarDate).join(' или ') : dates;
}

/** Until when a rider can accept an offer: for two days, but not beyond the start of the trip. */
export function offerDeadline(startsAt: string, now = serverTime()): string {
  const deadline = Math.min(Date.parse(startsAt), now + OFFER_MS);
  if (!(deadline > now)) throw new Error('Начало поездки должно быть в будущем.');
  return new Date(deadline).toISOString();
}

/** Day and time of an instant, as the clocks show it at the trip. */
export function tripDate(instant: string, zone: string): string {
  return new Date(instant).toLocaleString('ru-RU', {
    ...LONG_DATE,
    hour: '2-digit',
    minute: '2-digit',
    timeZone: zone,
  });
}

/** "Москва (UTC+03:00)" */
export function zoneLabel(zone: string): string {
  const known = EVENT_TIMEZONES.find((row) => row.zone === zone);
  return known ? `${known.label} (UTC${known.offset})` : zone;
}

import { calendarDay } from '@/lib/time/calendar';

import type { Race } from './race';
import { isRaceDate } from './raceDates';

/** A Saturday and the Sunday after it, as the digests of coming races name them. */
export interface RaceWeekend {
  from: string;
  to: string;
}

/** Null unless the dates are such a weekend. */
export function raceWeekend(from: unknown, to: unknown): RaceWeekend | null {
  if (!isRaceDate(from) || !isRaceDate(to)) return null;
  const isSaturday = new Date(from).getUTCDay() === 6;
  return isSaturday && calendarDay(to) - calendarDay(from) === 1 ? { from, to } : null;
}

/** The events tab with the races of that weekend. */
export function weekendRoute({ from, to }: RaceWeekend, weekendScope?: string) {
  return {
    pathname: '/(tabs)/events' as const,
    params: { weekendFrom: from, weekendTo: to, ...(weekendScope && { weekendScope }) },
  };
}

/** False for a race that was put off to nobody knows when, though its old dates still stand. */
export function weekendRaceAvailable({
  status,
  title,
  date_note: note,
}: Pick<Race, 'status' | 'title' | 'date_note'>): boolean {
  const text = `${title} ${note ?? ''}`.toLocaleLowerCase('ru-RU').replaceAll('ё', 'е');
  const isPutOff = /перенос|перенес/.test(text);
  return (
    status === 'announced' && !(isPutOff && /неизвест|не опубликован|не подтвержден/.test(text))
  );
}

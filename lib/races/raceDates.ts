import { calendarDay, calendarParts } from '@/lib/time/calendar';

/** The longest race, counting its first and its last day. */
export const MOST_RACE_DAYS = 31;

/** Whether it is a date written YYYY-MM-DD that the calendar has. Such dates compare as texts. */
export function isRaceDate(value: unknown): value is string {
  return typeof value === 'string' && calendarParts(value) !== null;
}

/** Counts both ends. */
export function daysBetween(from: string, to: string): number {
  return calendarDay(to) - calendarDay(from) + 1;
}

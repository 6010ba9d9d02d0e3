import { serverTime } from './serverTime';

const DAY_MS = 86_400_000;
const DATE = /^([0-9]{4})-([0-9]{2})-([0-9]{2})$/;
const TIMESTAMP =
  /^([0-9-]{10})T([0-9]{2}):([0-5][0-9]):([0-5][0-9])(?:\.([0-9]{1,9}))?(?:Z|([+-])([0-9]{2}):([0-5][0-9]))$/;

/** After 400 years the calendar repeats itself. */
const CYCLE_MS = 146_097 * DAY_MS;
const FIRST_MS = utcMidnight(1, 1, 1);
const END_MS = utcMidnight(10_000, 1, 1);

/** `Date.UTC` by itself takes the years 0 to 99 for those of the last century. */
function utcMidnight(year: number, month: number, day: number): number {
  return Date.UTC(year + 400, month - 1, day) - CYCLE_MS;
}

function lastDayOf(year: number, month: number): number {
  return (utcMidnight(year, month + 1, 1) - utcMidnight(year, month, 1)) / DAY_MS;
}

function dateText(year: number, month: number, day: number): string {
  return [
    String(year).padStart(4, '0'),
    ...[month, day].map((n) => String(n).padStart(2, '0')),
  ].join('-');
}

/** Year, month and day of a date written YYYY-MM-DD; null when there is no such day. */
export function calendarParts(text: string): [year: number, month: number, day: number] | null {
  const found = DATE.exec(text);
  if (!found) return null;
  const [year, month, day] = found.slice(1).map(Number) as [number, number, number];
  const hasMonth = year >= 1 && month >= 1 && month <= 12;
  return hasMonth && day >= 1 && day <= lastDayOf(year, month) ? [year, month, day] : null;
}

/** Days from 1970-01-01 to a valid date. */
export function calendarDay(date: string): number {
  return utcMidnight(...(calendarParts(date) ?? [NaN, 1, 1])) / DAY_MS;
}

/** The calendar date on this device at an instant in epoch milliseconds. */
export function localDate(ms: number): string {
  const date = new Date(ms);
  return dateText(date.getFullYear(), date.getMonth() + 1, date.getDate());
}

/** The calendar date on this device now. What draws takes the day from `useNow`. */
export const localToday = () => localDate(serverTime());

/** The date some days later or earlier. */
export function shiftDay(date: string, days: number): string {
  const noon = new Date(`${date}T12:00:00.000Z`);
  noon.setUTCDate(noon.getUTCDate() + days);
  return noon.toISOString().slice(0, 10);
}

/** Counts backwards with negative months; the 31st becomes the last day of a shorter month. */
export function addCalendarMonths(date: string, months: number): string {
  const parts = calendarParts(date);
  if (!parts || !Number.isInteger(months)) {
    throw new RangeError('Некорректная календарная дата или число месяцев');
  }
  const total = parts[0] * 12 + parts[1] - 1 + months;
  const year = Math.floor(total / 12);
  const month = total - year * 12 + 1;
  if (year < 1 || year > 9999) throw new RangeError('Дата выходит за допустимый календарь');
  return dateText(year, month, Math.min(parts[2], lastDayOf(year, month)));
}

/** The same for deadlines: one beyond the calendar is unknown. */
export function monthsAfter(date: string | null, months: number): string | null {
  try {
    return date && addCalendarMonths(date, months);
  } catch {
    return null;
  }
}

/** The instant of an ISO date-time in epoch milliseconds; null for any other text. */
export function instantOf(text: string): number | null {
  const found = TIMESTAMP.exec(text);
  const date = found && calendarParts(found[1]!);
  if (!found || !date) return null;
  const [hours, minutes, seconds] = found.slice(2, 5).map(Number) as [number, number, number];
  const [offsetHours, offsetMinutes] = [Number(found[7] ?? 0), Number(found[8] ?? 0)];
  if (hours > 23 || offsetHours > 23) return null;
  const offset = (offsetHours * 60 + offsetMinutes) * (found[6] === '-' ? -1 : 1);
  const ms =
    utcMidnight(...date) +
    ((hours * 60 + minutes - offset) * 60 + seconds) * 1000 +
    Number((found[5] ?? '').slice(0, 3).padEnd(3, '0'));
  // An offset can push it out of the years that can be written down again.
  return ms >= FIRST_MS && ms < END_MS ? ms : null;
}

export function isTimestamp(text: string): boolean {
  return instantOf(text) !== null;
}

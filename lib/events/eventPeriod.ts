/*
 * Turns an event's start and its length in minutes into local days, a readable period, the end of
 * a draft and rows for a schedule. The end is computed as an instant first and only then read on
 * the clocks of a zone, so clock changes are taken into account. Without a zone,
 * `formatEventPeriod` uses the device's own, while the other functions take the default zone.
 */
import { serverTime } from '@/lib/time/serverTime';

import { DEFAULT_TIMEZONE, eventInstant, eventLocalParts } from './eventZone';

/** The local days, YYYY-MM-DD, of an event's start and of its planned end. */
export interface EventPeriod {
  startDate: string;
  endDate: string;
}

const MINUTE_MS = 60_000;
const DEFAULT_MINUTES = 120;

/**
 * Throws a RangeError when the start can't be parsed or the sum is no valid date.
 */
export function plannedEnd(startsAt: string, minutes: number): string {
  return new Date(Date.parse(startsAt) + minutes * MINUTE_MS).toISOString();
}

export function eventDateRange(
  startsAt: string,
  minutes: number,
  zone?: string | null,
): EventPeriod {
  const day = (instant: string) => eventLocalParts(instant, zone ?? DEFAULT_TIMEZONE).date;
  return { startDate: day(startsAt), endDate: day(plannedEnd(startsAt, minutes)) };
}

/** "5 июня · 10:00–14:00", or "5 июня в 10:00 — 7 июня в 18:00"; in the zone of the event. */
export function formatEventPeriod(
  startsAt: string,
  minutes: number,
  zone?: string | null,
  now = serverTime(),
): string {
  const endsAt = plannedEnd(startsAt, minutes);
  const start = eventLocalParts(startsAt, zone);
  const end = eventLocalParts(endsAt, zone);
  const [startYear, endYear] = [start.date.slice(0, 4), end.date.slice(0, 4)];
  // From 31 December 2031, 22:00, 240 minutes lead into 2032, so both days carry their year.
  const hasYear = startYear !== endYear || Number(startYear) !== new Date(now).getFullYear();
  // An undefined zone means the device's here as in `eventLocalParts`, so day and time agree.
  const day = (instant: string) =>
    new Date(instant).toLocaleDateString('ru-RU', {
      timeZone: zone ?? undefined,
      day: 'numeric',
      month: 'long',
      year: hasYear ? 'numeric' : undefined,
    });
  return start.date === end.date
    ? `${day(startsAt)} · ${start.time}–${end.time}`
    : `${day(startsAt)} в ${start.time} — ${day(endsAt)} в ${end.time}`;
}

interface DraftTimes {
  date: string;
  time: string;
  timezone?: string;
  endDate?: string;
  endTime?: string;
  /** Minutes; drafts had it before they had an end. */
  duration?: unknown;
}

/**
 * A stored end wins; otherwise it is worked out from the start and the old duration.
 */
export function draftEnd(draft: DraftTimes): { endDate: string; endTime: string } {
  const { date, time, timezone = DEFAULT_TIMEZONE, endDate, endTime } = draft;
  // Both halves must be there, and they are returned unchecked.
  if (typeof endDate === 'string' && typeof endTime === 'string') return { endDate, endTime };
  const minutes = Number(draft.duration ?? DEFAULT_MINUTES);
  // Zero, negative or unreadable durations become 120 minutes: 10:00 with -5 ends at 12:00.
  const isUsable = Number.isFinite(minutes) && minutes > 0;
  try {
    const startsAt = eventInstant(date, time, timezone);
    const end = plannedEnd(startsAt, isUsable ? minutes : DEFAULT_MINUTES);
    const local = eventLocalParts(end, timezone);
    return { endDate: local.date, endTime: local.time };
  } catch {
    // Reached while date or time can't be read, or when the zone has no such moment; the form
    // still gets an end.
    return { endDate: date, endTime: '12:00' };
  }
}

interface ScheduleRow {
  date: string;
  local_time: string;
  label: string;
}

/** The day of an outing as races have it, for the weather at its hours. */
export function rideDaySchedule(
  startsAt: string,
  minutes: number,
  zone?: string | null,
): ScheduleRow[] {
  // Each row has its own date, since an outing may end on a later day.
  const row = (instant: string, label: string): ScheduleRow => {
    const { date, time } = eventLocalParts(instant, zone ?? DEFAULT_TIMEZONE);
    return { date, local_time: time, label };
  };
  return [row(startsAt, 'Начало'), row(plannedEnd(startsAt, minutes), 'Окончание')];
}

import { calendarDay } from '@/lib/time/calendar';

import type { Race, RaceScheduleItem } from './race';
import { daysBetween } from './raceDates';

const DAY_MS = 86_400_000;

interface RaceDay {
  date: string;
  /** "сб" */
  weekday: string;
  day: string;
  /** "сент" */
  month: string;
  items: RaceScheduleItem[];
}

/** What is planned, by day and then by time. */
export function raceProgramme({
  schedule_local: schedule,
}: Pick<Race, 'schedule_local'>): [date: string, items: RaceScheduleItem[]][] {
  const days = new Map<string, RaceScheduleItem[]>();
  const moment = ({ date, local_time: time }: RaceScheduleItem) => `${date} ${time}`;
  for (const item of [...schedule].sort((a, b) =>
    moment(a) === moment(b) ? 0 : moment(a) < moment(b) ? -1 : 1,
  )) {
    days.set(item.date, [...(days.get(item.date) ?? []), item]);
  }
  return [...days];
}

/** Noon keeps the date in every time zone of the device. */
function dateWords(date: string, options: Intl.DateTimeFormatOptions): string {
  return new Date(`${date}T12:00:00`).toLocaleDateString('ru-RU', options).replace('.', '');
}

/** "сб, 12 сентября" */
export function scheduleDate(date: string): string {
  return dateWords(date, { weekday: 'short', day: 'numeric', month: 'long' });
}

/** Every day of the race, also one without a programme. */
export function raceDays(
  race: Pick<Race, 'start_date' | 'end_date' | 'schedule_local'>,
): RaceDay[] {
  const programme = new Map(raceProgramme(race));
  const first = calendarDay(race.start_date);
  return Array.from({ length: daysBetween(race.start_date, race.end_date) }, (_, index) => {
    const date = new Date((first + index) * DAY_MS).toISOString().slice(0, 10);
    return {
      date,
      weekday: dateWords(date, { weekday: 'short' }),
      day: String(Number(date.slice(8))),
      month: dateWords(date, { month: 'short' }),
      items: programme.get(date) ?? [],
    };
  });
}

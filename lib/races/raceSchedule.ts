import type { Race, RaceScheduleItem } from './race';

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

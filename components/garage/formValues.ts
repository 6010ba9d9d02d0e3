import { calendarParts } from '@/lib/time/calendar';
import { parseHoursInput } from '@/lib/garage/hours';

/* What riders type, as values. A text that is none fails with the message to show. */

export function dateValue(text: string): string {
  const date = text.trim();
  if (!calendarParts(date)) throw new Error('Выберите существующую дату в календаре.');
  return date;
}

export function numberValue(text: string, label = 'Моточасы'): number {
  const value = parseHoursInput(text);
  if (value === null) {
    throw new Error(`${label}: введите число от 0 до 1 000 000. Можно использовать запятую.`);
  }
  return value;
}

/** Rides count by the second. Riders see and type hundredths of an hour. */
export function shownHours(hours: number | null): number | null {
  return hours && Number(hours.toFixed(2));
}

/** A stored number in an input. */
export function inputText(value: number | null | undefined): string {
  return value === null || value === undefined ? '' : String(value);
}

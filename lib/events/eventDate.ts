import { calendarParts, localDate } from '@/lib/time/calendar';

const formatters = new Map<string, Intl.DateTimeFormat>();

/** "13 июня в 10:00 MSK", in the zone of the event or, without one, of the device. */
export function formatEventDate(instant: string, zone?: string | null): string {
  const known = formatters.get(zone ?? '');
  const formatter =
    known ??
    new Intl.DateTimeFormat('ru-RU', {
      timeZone: zone ?? undefined,
      day: 'numeric',
      month: 'long',
      hour: '2-digit',
      minute: '2-digit',
      timeZoneName: 'short',
    });
  // The device's own zone may change at any time.
  if (zone) formatters.set(zone, formatter);
  return formatter.format(new Date(instant));
}

/** The day of an instant on this device, YYYY-MM-DD. */
export function eventDay(instant: string | number | Date): string {
  return localDate(new Date(instant).getTime());
}

const OFFSET = /^\+(?:0[2-9]|1[0-2]):00$/;

/** The instant of a date and time where the clocks are ahead of UTC by this much: "+03:00". */
export function parseEventDate(date: string, time: string, offset: string): string {
  const isWritten = /^\d{4}-\d{2}-\d{2}$/.test(date) && /^\d{2}:\d{2}$/.test(time);
  if (!isWritten || !OFFSET.test(offset)) {
    throw new Error('Укажите дату ГГГГ-ММ-ДД, время ЧЧ:ММ и часовой пояс от +02:00 до +12:00.');
  }
  // Some engines take the 31st of a shorter month for the 1st of the next.
  const hasClock = time < '24:00' && time.slice(3) < '60';
  if (!calendarParts(date) || !hasClock) throw new Error('Такой даты или времени нет.');
  return new Date(`${date}T${time}:00.000${offset}`).toISOString();
}

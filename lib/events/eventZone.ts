/** Where events take place, from west to east. The offset is for display only. */
export const EVENT_TIMEZONES = [
  { zone: 'Europe/Kaliningrad', label: 'Калининград', offset: '+02:00' },
  { zone: 'Europe/Moscow', label: 'Москва', offset: '+03:00' },
  { zone: 'Europe/Samara', label: 'Самара', offset: '+04:00' },
  { zone: 'Asia/Yekaterinburg', label: 'Екатеринбург', offset: '+05:00' },
  { zone: 'Asia/Omsk', label: 'Омск', offset: '+06:00' },
  { zone: 'Asia/Krasnoyarsk', label: 'Красноярск', offset: '+07:00' },
  { zone: 'Asia/Irkutsk', label: 'Иркутск', offset: '+08:00' },
  { zone: 'Asia/Yakutsk', label: 'Якутск', offset: '+09:00' },
  { zone: 'Asia/Vladivostok', label: 'Владивосток', offset: '+10:00' },
  { zone: 'Asia/Magadan', label: 'Магадан', offset: '+11:00' },
  { zone: 'Asia/Kamchatka', label: 'Камчатка', offset: '+12:00' },
] as const;

export const DEFAULT_TIMEZONE = 'Europe/Moscow';

export interface LocalParts {
  /** YYYY-MM-DD */
  date: string;
  /** HH:MM, from 00:00 to 23:59 */
  time: string;
}

const MINUTE_MS = 60_000;
const formatters = new Map<string, Intl.DateTimeFormat>();

function formatterOf(zone: string): Intl.DateTimeFormat {
  let formatter = formatters.get(zone);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat('en-GB', {
      calendar: 'gregory',
      timeZone: zone,
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      hour: '2-digit',
      minute: '2-digit',
      hourCycle: 'h23',
    });
    formatters.set(zone, formatter);
  }
  return formatter;
}

/** How far the clocks of the zone are ahead of UTC, in milliseconds. */
function readOffset(ms: number, zone: string): number {
  const parts = formatterOf(zone).formatToParts(new Date(ms));
  const part = (type: string) => parts.find((item) => item.type === type)?.value ?? '';
  // Some engines write midnight as 24.
  const hour = part('hour') === '24' ? '00' : part('hour');
  const date = `${part('year').padStart(4, '0')}-${part('month')}-${part('day')}`;
  const shown = Date.parse(asUtc({ date, time: `${hour}:${part('minute')}` }));
  return shown - Math.floor(ms / MINUTE_MS) * MINUTE_MS;
}

/**
 * Asking a zone takes a phone long, and a feed has thousands of dates. No zone changes its clocks
 * there and back within ten days, so equal offsets at both ends hold for all the time between.
 */
const SPAN_MS = 10 * 86_400_000;
const edgeOffsets = new Map<string, number>();

function edgeOffset(edge: number, zone: string): number {
  const key = `${zone} ${edge}`;
  let offset = edgeOffsets.get(key);
  if (offset === undefined) edgeOffsets.set(key, (offset = readOffset(edge * SPAN_MS, zone)));
  return offset;
}

function offsetOf(ms: number, zone: string): number {
  const span = Math.floor(ms / SPAN_MS);
  const offset = edgeOffset(span, zone);
  return offset === edgeOffset(span + 1, zone) ? offset : readOffset(ms, zone);
}

/** What clocks and calendars of the zone show at an instant; the device's own without a zone. */
export function eventLocalParts(instant: string | number, zone?: string | null): LocalParts {
  const date = new Date(instant);
  const ms = date.getTime();
  const offset = zone ? offsetOf(ms, zone) : -date.getTimezoneOffset() * MINUTE_MS;
  const [day = '', time = ''] = new Date(ms + offset).toISOString().split('T');
  return { date: day, time: time.slice(0, 5) };
}

const asUtc = ({ date, time }: LocalParts) => `${date}T${time}:00.000Z`;

/**
 * The instant at which the zone's clocks show this date and time. Where the clocks go back and show
 * it twice, one of the two.
 */
export function eventInstant(date: string, time: string, zone?: string | null): string {
  const wanted = asUtc({ date, time });
  const wall = Date.parse(wanted);
  if (Number.isNaN(wall) || new Date(wall).toISOString() !== wanted) {
    throw new Error('Выберите корректные дату и время.');
  }
  let guess = wall;
  for (let reading = 1; reading <= 3; reading += 1) {
    const shown = Date.parse(asUtc(eventLocalParts(guess, zone)));
    if (shown === wall) return new Date(guess).toISOString();
    guess += wall - shown;
  }
  throw new Error('В выбранном часовом поясе такого времени нет. Выберите другое время.');
}

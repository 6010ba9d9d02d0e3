const measured = (value: number) => Math.round(value * 10) / 10;

/** "12.3°C", or that nobody knows. */
export function measure(value: number | null, unit: string): string {
  return value === null ? 'нет данных' : `${measured(value)}${unit}`;
}

/** As short as the screen needs it: "12°". */
export function wholeDegrees(value: number | null): string {
  // Rounding -0.4 leaves a minus before the zero.
  return value === null ? '—' : `${Math.round(value) || 0}°`;
}

const dayWords = (date: string, options: Intl.DateTimeFormatOptions) =>
  new Date(`${date}T12:00:00Z`).toLocaleDateString('ru-RU', { timeZone: 'UTC', ...options });

/** "сб, 12 сент." */
export function weatherDayName(date: string): string {
  return dayWords(date, { weekday: 'short', day: 'numeric', month: 'short' });
}

/** "суббота, 12 сентября 2026 г", to begin a sentence that is read out. */
export function fullDayName(date: string): string {
  const options = { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' } as const;
  return dayWords(date, options).replace(/\.$/, '');
}

/** For a badge: "сб", "12", "сентября". */
export function dayParts(date: string): { weekday: string; day: string; month: string } {
  const [day, ...month] = dayWords(date, { day: 'numeric', month: 'long' }).split(/\s/);
  return { weekday: dayWords(date, { weekday: 'short' }), day: day!, month: month.join(' ') };
}

/** When a forecast was fetched, in its own zone. */
export function fetchTime(instant: number, zone: string): string {
  return new Date(instant).toLocaleString('ru-RU', {
    timeZone: zone,
    day: 'numeric',
    month: 'short',
    hour: '2-digit',
    minute: '2-digit',
  });
}

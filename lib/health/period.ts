const DAY_MS = 86_400_000;

/** The last so many days, or from one day to another as the rider has typed them. */
export type Period = { days: 30 | 90 | 365 } | { from: string; to: string };

function dayOf(text: string): Date {
  const [, year, month, day] = (/^(\d{4})-(\d{2})-(\d{2})$/.exec(text) ?? []).map(Number);
  const date = new Date(year ?? NaN, (month ?? NaN) - 1, day);
  // The 30th of February would pass for a day in March.
  if (date.getMonth() + 1 !== month || date.getDate() !== day) throw new Error('invalid_range');
  return date;
}

/** As two ISO-8601 times. */
export function periodRange(period: Period, now: number): [start: string, end: string] {
  if ('days' in period) {
    return [new Date(now - period.days * DAY_MS).toISOString(), new Date(now).toISOString()];
  }
  const start = dayOf(period.from);
  const end = dayOf(period.to);
  end.setHours(23, 59, 59, 999);
  if (start >= end) throw new Error('invalid_range');
  return [start.toISOString(), end.toISOString()];
}

const MOST_HOURS = 1_000_000;
const TYPED = /^(?:[0-9]+(?:[.,][0-9]*)?|[.,][0-9]+)$/;

/** Engine hours, fractions allowed. */
export function isHours(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value <= MOST_HOURS;
}

/** Keeps sums of fractions free of what binary numbers leave behind, such as 0.30000000000000004. */
export function roundHours(hours: number): number {
  return Math.round(hours * 1e9) / 1e9;
}

/** Engine hours as a rider types them, with a point or a comma; null when they are none. */
export function parseHoursInput(text: string): number | null {
  const typed = text.trim();
  if (!TYPED.test(typed)) return null;
  const hours = Number(typed.replace(',', '.'));
  return isHours(hours) ? hours : null;
}

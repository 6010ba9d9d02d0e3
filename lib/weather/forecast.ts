import { isRecord } from '@/lib/backend/record';
import { eventLocalParts } from '@/lib/events/eventZone';
import { calendarParts } from '@/lib/time/calendar';
import { serverTime } from '@/lib/time/serverTime';

/*
 * Forecasts as the backend sends them: a column of figures for each field, all in local time of the
 * place. °C, mm, % and m/s; null where nobody knows.
 */

export interface ForecastDay {
  /** YYYY-MM-DD */
  date: string;
  /** What the sky is like, by the international weather code. */
  code: number | null;
  min: number | null;
  max: number | null;
  probability: number | null;
  precipitation: number | null;
  wind: number | null;
}

export interface ForecastHour {
  /** YYYY-MM-DDTHH:00 */
  time: string;
  temperature: number | null;
  feelsLike: number | null;
  code: number | null;
  wind: number | null;
  gusts: number | null;
  probability: number | null;
  precipitation: number | null;
}

interface ForecastFigures {
  timezone: string;
  fetchedAt: number;
  /** From 1 to 16, in their order. */
  days: ForecastDay[];
  /** Empty when only the days are known. */
  hours: ForecastHour[];
}

export interface Forecast extends ForecastFigures {
  /** A newer one could not be had. */
  stale: boolean;
}

export const FORECAST_TTL = 1_800_000;
export const FORECAST_MAX_AGE = 21_600_000;
const CLOCK_SKEW_MS = 60_000;
const MOST_DAYS = 16;
const MOST_HOURS = 400;

const DAY_COLUMNS = {
  weather_code: 'code',
  temperature_2m_min: 'min',
  temperature_2m_max: 'max',
  precipitation_probability_max: 'probability',
  precipitation_sum: 'precipitation',
  wind_speed_10m_max: 'wind',
} as const satisfies Record<string, keyof ForecastDay>;

const HOUR_COLUMNS = {
  temperature_2m: 'temperature',
  apparent_temperature: 'feelsLike',
  weather_code: 'code',
  wind_speed_10m: 'wind',
  wind_gusts_10m: 'gusts',
  precipitation_probability: 'probability',
  precipitation: 'precipitation',
} as const satisfies Record<string, keyof ForecastHour>;

/** The columns of figures that a forecast has to have. */
export const fields = Object.keys(DAY_COLUMNS);
export const hourlyFields = Object.keys(HOUR_COLUMNS);

/** The figures of each row by their names here; null when a column is missing or damaged. */
function readRows(
  table: Record<string, unknown>,
  columns: Readonly<Record<string, string>>,
  length: number,
): Record<string, number | null>[] | null {
  const isFigure = (value: unknown) => value === null || Number.isFinite(value);
  const rows = Array.from({ length }, () => ({}) as Record<string, number | null>);
  for (const [column, name] of Object.entries(columns)) {
    const values = table[column];
    if (!Array.isArray(values) || values.length !== length || !values.every(isFigure)) return null;
    rows.forEach((row, index) => (row[name] = values[index]));
  }
  return rows;
}

function readHours(table: unknown): ForecastHour[] {
  if (!isRecord(table) || !Array.isArray(table.time) || table.time.length > MOST_HOURS) return [];
  const times: unknown[] = table.time;
  const rows = readRows(table, HOUR_COLUMNS, times.length) ?? [];
  return rows.flatMap((row, index) => {
    const time = times[index];
    const isHour =
      typeof time === 'string' &&
      /^\d{4}-\d{2}-\d{2}T\d{2}:00$/.test(time) &&
      !Number.isNaN(Date.parse(`${time}Z`));
    return isHour ? [{ time, ...row } as ForecastHour] : [];
  });
}

export function parseForecast(data: unknown, fetchedAt = serverTime()): ForecastFigures {
  if (!isRecord(data) || typeof data.timezone !== 'string' || !isRecord(data.daily)) {
    throw new Error('Некорректный прогноз');
  }
  const { timezone, daily } = data;
  // Fails for a zone that this device doesn't know: it could show no time of the forecast.
  eventLocalParts(fetchedAt, timezone);
  const { time: dates } = daily;
  if (!Array.isArray(dates) || dates.length < 1 || dates.length > MOST_DAYS) {
    throw new Error('Нет дней прогноза');
  }
  const rows = readRows(daily, DAY_COLUMNS, dates.length);
  if (!rows) throw new Error('Неполный прогноз');
  const inOrder = dates.every(
    (date, day) =>
      typeof date === 'string' && calendarParts(date) && (day === 0 || date > dates[day - 1]),
  );
  if (!inOrder) throw new Error('Некорректная дата прогноза');
  const days = rows.map((row, day) => ({ date: dates[day], ...row }) as ForecastDay);
  return { timezone, fetchedAt, days, hours: readHours(data.hourly) };
}

export function parseForecastEnvelope(answer: unknown, now = serverTime()): Forecast {
  const { version, fetchedAt, stale, data } = isRecord(answer) ? answer : {};
  const age = Number.isFinite(fetchedAt) ? now - (fetchedAt as number) : NaN;
  const isUsable = age >= -CLOCK_SKEW_MS && age < FORECAST_MAX_AGE;
  if (version !== 1 || !isUsable || typeof stale !== 'boolean') {
    throw new Error('Некорректный или устаревший прогноз VELQ');
  }
  return {
    ...parseForecast(data, fetchedAt as number),
    stale: stale || age >= FORECAST_TTL,
  };
}

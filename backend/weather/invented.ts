/*
 * Computes a forecast of sixteen days from a hash instead of asking a service. For each local hour
 * `hourAt` draws clouds, temperature and wind from smooth noise and derives rain, chance of rain
 * and weather code from them. The days are then summed up from those same hours, so the daily and
 * hourly tables agree. `columns` finally turns both sets of rows into the column layout of
 * `ForecastData`. Times are wall-clock times held as if they were UTC.
 */
import findZone from '@photostructure/tz-lookup';

import {
  DAILY_FIELDS,
  FORECAST_DAYS,
  HOURLY_FIELDS,
  type ForecastData,
  type ForecastSource,
  type Place,
} from './forecast';

/*
 * Weather for trying the app without a forecast service. It depends on nothing but the place and the
 * hour, so that everybody sees the same, also tomorrow.
 */

const HOUR_MS = 3_600_000;
/**
 * The codes rise with severity, because the daily figure takes the largest code of its hours.
 */
const WMO = { clear: 0, fair: 2, overcast: 3, drizzle: 53, rain: 63, snow: 73, thunder: 95 };

/** Evenly spread between 0 and 1, always the same for the same numbers. */
function chance(...seed: number[]): number {
  let hash = 2_166_136_261;
  // Rounding makes each seed whole, so nearby places fall into one cell: latitudes 60.15 and 60.2,
  // doubled by the caller, both become 120.
  for (const number of seed) hash = Math.imul(hash ^ Math.round(number), 16_777_619);
  hash = Math.imul(hash ^ (hash >>> 15), 2_246_822_519);
  hash = Math.imul(hash ^ (hash >>> 13), 3_266_489_917);
  // `>>> 0` makes the signed hash unsigned; without it half of the results would be negative. 1
  // itself is not reached.
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32;
}

/** Changes smoothly with the hours, from one chance to the next. */
function drift(hour: number, period: number, ...seed: number[]): number {
  const step = Math.floor(hour / period);
  const along = hour / period - step;
  // The curve is flat at both ends, so neighbouring steps join without a kink. For hour 21 and
  // period 14, step is 1, along 0.5 and ease 0.5: the mean of chances 1 and 2.
  const ease = along * along * (3 - 2 * along);
  return chance(step, ...seed) * (1 - ease) + chance(step + 1, ...seed) * ease;
}

const rounded = (value: number) => Math.round(value * 10) / 10;

type Hour = Record<(typeof HOURLY_FIELDS)[number], number>;

function hourAt(wallMs: number, { latitude, longitude }: Place): Hour {
  const hour = wallMs / HOUR_MS;
  const cell = [latitude * 2, longitude * 2];
  const time = new Date(wallMs);
  const yearDay = (wallMs - Date.UTC(time.getUTCFullYear(), 0, 1)) / (24 * HOUR_MS);
  // Warmest at the end of July in the north, half a year later in the south.
  const season = Math.cos(((yearDay - 205) / 365) * 2 * Math.PI) * Math.sign(latitude || 1);
  // 1 at 15:00 and -1 at 03:00. The UTC getter reads the local hour, since `wallMs` is wall time.
  const afternoon = Math.cos(((time.getUTCHours() - 15) / 24) * 2 * Math.PI);

  // The number after the period (1, 2, 3) keeps clouds, temperature and wind from following the
  // same curve.
  const clouds = drift(hour, 14, 1, ...cell);
  // At latitude 60 the base is 3 degrees, plus or minus 15 by season and 5 by drift. Clouds shrink
  // the daily swing from 5 degrees to 2.
  const temperature =
    27 -
    Math.abs(latitude) * 0.4 +
    season * Math.abs(latitude) * 0.25 +
    (drift(hour, 60, 2, ...cell) - 0.5) * 10 +
    afternoon * (5 - clouds * 3);
  const wind = 1 + drift(hour, 9, 3, ...cell) * 6 + clouds * 2;
  // Rain starts above 0.68 clouds: 0.78 gives about 1.2 mm, and full cover 3.84 mm.
  const precipitation = clouds > 0.68 ? (clouds - 0.68) * 12 : 0;
  return {
    temperature_2m: rounded(temperature),
    apparent_temperature: rounded(temperature - wind * 0.5),
    weather_code: codeOf(clouds, precipitation, temperature),
    wind_speed_10m: rounded(wind),
    wind_gusts_10m: rounded(wind * 1.7),
    precipitation_probability: Math.round(Math.min(1, Math.max(0, clouds * 1.5 - 0.45)) * 100),
    precipitation: rounded(precipitation),
  };
}

function codeOf(clouds: number, precipitation: number, temperature: number): number {
  if (precipitation === 0) {
    return clouds < 0.3 ? WMO.clear : clouds < 0.55 ? WMO.fair : WMO.overcast;
  }
  // Cold is asked first, so below 1 degree even a trace counts as snow and not as drizzle.
  if (temperature < 1) return WMO.snow;
  if (precipitation < 1) return WMO.drizzle;
  return temperature > 21 && clouds > 0.85 ? WMO.thunder : WMO.rain;
}

/** Midnight of the zone's present day, as if its clocks showed UTC. */
function localMidnight(now: number, timezone: string): number {
  // The Swedish locale writes dates as 2027-06-13, which `Date.parse` needs below. At 22:30 UTC on
  // 12 June it is already the 13th in Moscow.
  const day = new Date(now).toLocaleDateString('sv-SE', { timeZone: timezone });
  return Date.parse(`${day}T00:00:00Z`);
}

export function inventForecast(place: Place, now: number): ForecastData {
  const { latitude, longitude } = place;
  const timezone = place.timezone === 'auto' ? findZone(latitude, longitude) : place.timezone;
  const start = localMidnight(now, timezone);
  // Steps of fixed length give each day 24 entries, on which the slices below rely.
  const times = Array.from({ length: FORECAST_DAYS * 24 }, (_, hour) => start + hour * HOUR_MS);
  const hours = times.map((time) => hourAt(time, place));

  const days = Array.from({ length: FORECAST_DAYS }, (_, day) => {
    const values = (field: keyof Hour) =>
      hours.slice(day * 24, day * 24 + 24).map((hour) => hour[field]);
    // The sum of precipitation is rounded again, because adding tenths leaves tails such as
    // 0.30000000000000004.
    return {
      // The day is known for its worst hour.
      weather_code: Math.max(...values('weather_code')),
      temperature_2m_min: Math.min(...values('temperature_2m')),
      temperature_2m_max: Math.max(...values('temperature_2m')),
      precipitation_probability_max: Math.max(...values('precipitation_probability')),
      precipitation_sum: rounded(values('precipitation').reduce((sum, mm) => sum + mm, 0)),
      wind_speed_10m_max: Math.max(...values('wind_speed_10m')),
    };
  });
  // The strings are cut before their seconds and "Z", since they stand for local time.
  const isoTimes = times.map((time) => new Date(time).toISOString());
  return {
    timezone,
    daily: {
      time: isoTimes.filter((_, hour) => hour % 24 === 0).map((time) => time.slice(0, 10)),
      ...columns(DAILY_FIELDS, days),
    },
    hourly: { time: isoTimes.map((time) => time.slice(0, 16)), ...columns(HOURLY_FIELDS, hours) },
  };
}

function columns<Field extends string>(
  fields: readonly Field[],
  rows: readonly Record<Field, number>[],
): Record<Field, number[]> {
  const filled = fields.map((field) => [field, rows.map((row) => row[field])]);
  return Object.fromEntries(filled) as Record<Field, number[]>;
}

export const inventedForecasts: ForecastSource = async (place) => {
  const now = Date.now();
  return { fetchedAt: now, stale: false, data: inventForecast(place, now) };
};

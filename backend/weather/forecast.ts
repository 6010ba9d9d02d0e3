/** The figures of a day and of an hour, by the names that forecast services use. */
export const DAILY_FIELDS = [
  'weather_code',
  'temperature_2m_min',
  'temperature_2m_max',
  'precipitation_probability_max',
  'precipitation_sum',
  'wind_speed_10m_max',
] as const;
export const HOURLY_FIELDS = [
  'temperature_2m',
  'apparent_temperature',
  'weather_code',
  'wind_speed_10m',
  'wind_gusts_10m',
  'precipitation_probability',
  'precipitation',
] as const;

export const FORECAST_DAYS = 16;

/** A column for each field, and one with the local times. Wind in m/s. */
type Table<Field extends string> = Record<Field, (number | null)[]> & { time: string[] };

export interface ForecastData {
  /** A zone by its name; all times are local there. */
  timezone: string;
  daily: Table<(typeof DAILY_FIELDS)[number]>;
  hourly: Table<(typeof HOURLY_FIELDS)[number]>;
}

export interface Place {
  latitude: number;
  longitude: number;
  /** A zone by its name, or "auto" for the zone of the place. */
  timezone: string;
}

export interface ObtainedForecast {
  fetchedAt: number;
  stale: boolean;
  data: ForecastData;
}

export type ForecastSource = (place: Place) => Promise<ObtainedForecast>;

import {
  DAILY_FIELDS,
  FORECAST_DAYS,
  HOURLY_FIELDS,
  type ForecastData,
  type ForecastSource,
  type ObtainedForecast,
  type Place,
} from './forecast';

const FRESH_MS = 30 * 60_000;
/** The app refuses an older one. */
const USABLE_MS = 6 * 3_600_000 - 60_000;
const PATIENCE_MS = 8000;
const MOST_KEPT = 2000;

interface RelayOptions {
  readonly fetch?: typeof fetch;
  readonly now?: () => number;
}

/**
 * Forecasts of a service that answers like the one of Open-Meteo. Riders near each other share an
 * answer, and an old one stands in while the service is out of reach.
 */
export function createRelay(
  address: string,
  { fetch: request = fetch, now = Date.now }: RelayOptions = {},
): ForecastSource {
  const kept = new Map<string, ObtainedForecast>();
  const running = new Map<string, Promise<ObtainedForecast>>();

  async function obtain(query: string): Promise<ObtainedForecast> {
    // The address may end in a key of its own.
    const url = `${address}${address.includes('?') ? '&' : '?'}${query}`;
    const answer = await request(url, { signal: AbortSignal.timeout(PATIENCE_MS) });
    if (!answer.ok) throw new Error(`The forecast service answered ${answer.status}`);
    const { timezone, daily, hourly } = (await answer.json()) as ForecastData;
    const forecast = { fetchedAt: now(), stale: false, data: { timezone, daily, hourly } };
    kept.delete(query);
    kept.set(query, forecast);
    if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value!);
    return forecast;
  }

  return async (place) => {
    const query = queryOf(place);
    const known = kept.get(query);
    const age = known ? now() - known.fetchedAt : Infinity;
    if (known && age < FRESH_MS) return known;
    const work = running.get(query) ?? obtain(query).finally(() => running.delete(query));
    running.set(query, work);
    return work.catch((error: unknown) => {
      if (known && age < USABLE_MS) return { ...known, stale: true };
      throw error;
    });
  };
}

/** About a kilometre apart the weather is the same. */
const near = (degrees: number) => String(Math.round(degrees * 100) / 100);

function queryOf({ latitude, longitude, timezone }: Place): string {
  return new URLSearchParams({
    latitude: near(latitude),
    longitude: near(longitude),
    timezone,
    daily: DAILY_FIELDS.join(),
    hourly: HOURLY_FIELDS.join(),
    wind_speed_unit: 'ms',
    forecast_days: String(FORECAST_DAYS),
  }).toString();
}

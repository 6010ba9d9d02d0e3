import { WEATHER_ORIGIN } from '@/lib/config/settings';
import { isOnEarth, type GeoPoint } from '@/lib/geo/coordinate';
import { after } from '@/lib/platform/clock';
import { serverTime } from '@/lib/time/serverTime';

import { FORECAST_MAX_AGE, FORECAST_TTL, parseForecastEnvelope, type Forecast } from './forecast';

const PATIENCE_MS = 12_000;
/** After a failure an old forecast is shown for so long before the next try. */
const STALE_RECHECK_MS = 60_000;
const MOST_KEPT = 40;

interface Kept {
  forecast: Forecast;
  checkedAt: number;
}

/* Weather is nobody's secret: all accounts share what is known. */
const kept = new Map<string, Kept>();
const running = new Map<string, Promise<Forecast>>();

export function validLocation(place: GeoPoint | null | undefined): place is GeoPoint {
  return !!place && isOnEarth(place);
}

function keep(key: string, forecast: Forecast): Forecast {
  if (kept.size >= MOST_KEPT && !kept.has(key)) kept.delete(kept.keys().next().value!);
  kept.set(key, { forecast, checkedAt: serverTime() });
  return forecast;
}

function isFresh({ forecast, checkedAt }: Kept): boolean {
  const now = serverTime();
  return forecast.stale
    ? now - forecast.fetchedAt < FORECAST_MAX_AGE && now - checkedAt < STALE_RECHECK_MS
    : now - forecast.fetchedAt < FORECAST_TTL && now - checkedAt < FORECAST_TTL;
}

async function request(query: string): Promise<Forecast> {
  const abort = new AbortController();
  const stopWaiting = after(PATIENCE_MS, () => abort.abort());
  try {
    const url = `${WEATHER_ORIGIN}/weather/v1/forecast?${query}`;
    const answer = await fetch(url, { signal: abort.signal });
    if (!answer.ok) throw new Error('Сервис погоды VELQ временно недоступен');
    return parseForecastEnvelope(await answer.json());
  } finally {
    stopWaiting();
  }
}

/**
 * The forecast for a place, at most half an hour old. While none can be had, the last one stands in
 * for up to six hours and says that it is stale. `force` asks anew.
 */
export async function fetchForecast(
  place: GeoPoint | null | undefined,
  timezone = 'auto',
  force = false,
): Promise<Forecast> {
  if (!validLocation(place)) throw new Error('Не задано место');
  const { latitude, longitude } = place;
  const key = new URLSearchParams({
    latitude: String(latitude),
    longitude: String(longitude),
    timezone,
  }).toString();
  const known = kept.get(key);
  if (known && !force && isFresh(known)) return known.forecast;

  const work =
    running.get(key) ??
    request(key)
      .then((forecast) => keep(key, forecast))
      .catch((error: unknown) => {
        const isUsable = known && serverTime() - known.forecast.fetchedAt < FORECAST_MAX_AGE;
        if (!isUsable) throw error;
        return keep(key, { ...known.forecast, stale: true });
      })
      .finally(() => running.delete(key));
  running.set(key, work);
  return work;
}

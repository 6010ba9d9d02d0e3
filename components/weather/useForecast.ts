import { useEffect, useEffectEvent } from 'react';

import { useQuery } from '@/lib/backend/useQuery';
import type { GeoPoint } from '@/lib/geo/coordinate';
import { useNow } from '@/lib/time/useNow';
import { fetchForecast } from '@/lib/weather/fetchForecast';
import { FORECAST_MAX_AGE, type Forecast } from '@/lib/weather/forecast';

interface ForecastState {
  forecast: Forecast | undefined;
  loading: boolean;
  /** There may still be an older forecast. */
  failed: boolean;
  retry: () => void;
}

/** The forecast of a place, none without one. A greater `refreshKey` asks anew. */
export function useForecast(
  place: GeoPoint | undefined,
  timezone: string | undefined,
  refreshKey: number,
): ForecastState {
  const query = useQuery(
    place ? JSON.stringify([place.latitude, place.longitude, timezone]) : null,
    (_signal, isReload) => fetchForecast(place, timezone, isReload),
  );
  const reload = useEffectEvent(() => void query.reload());
  useEffect(() => {
    if (refreshKey > 0) reload();
  }, [refreshKey]);

  const now = useNow('minute');
  const isKept = query.data && now - query.data.fetchedAt < FORECAST_MAX_AGE;
  return {
    forecast: isKept ? query.data : undefined,
    loading: query.isLoading || query.isRefreshing,
    failed: !!query.error,
    retry: () => void query.reload(),
  };
}

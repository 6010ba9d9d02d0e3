import { useState } from 'react';
import { Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { DEFAULT_TIMEZONE, eventLocalParts } from '@/lib/events/eventZone';
import type { GeoPoint } from '@/lib/geo/coordinate';
import { useNow } from '@/lib/time/useNow';
import { validLocation } from '@/lib/weather/fetchForecast';
import type { WeatherPeriod } from '@/lib/weather/weatherDates';
import { isWeatherPast, weatherDays, type WeatherDay } from '@/lib/weather/weatherDays';

import { ForecastReach, ForecastTrouble } from './ForecastNotes';
import { HourlyWeatherSheet } from './HourlyWeatherSheet';
import type { WeatherScheduleRow } from './RaceWeatherDay';
import { useForecast } from './useForecast';
import { WeatherDayList } from './WeatherDayList';

interface EventWeatherProps {
  /** Where the event is; without a point there are only its days. */
  location?: GeoPoint | null;
  period: WeatherPeriod;
  /** The zone of the event; without one that of the place. */
  timezone?: string;
  /** An outing: its days are rows and open 14 at a time. */
  ride?: boolean;
  /** What is planned; the days are then rows with the first of it. */
  raceSchedule?: readonly WeatherScheduleRow[];
  /** For what is over or called off. */
  datesOnly?: boolean;
  /** An outing in short: only the days with a forecast, and no plan. */
  compact?: boolean;
  showHeading?: boolean;
  /** The point stands for a wider area. */
  approximate?: boolean;
  locationLabel?: string;
  /** Within a page that can be pulled down to refresh. */
  integrated?: boolean;
  /** Grows with every pull. */
  refreshKey?: number;
}

const RIDE_DAYS = 14;
const MOST_DAYS = 366;

/** The days of an event with their weather; a touch opens the hours of a day. */
export function EventWeather({ refreshKey = 0, ...event }: EventWeatherProps) {
  // Another place or period is another forecast: nothing of the old one may stay.
  return <WeatherCard key={JSON.stringify(event)} refreshKey={refreshKey} {...event} />;
}

function headingOf({ ride, raceSchedule, integrated }: EventWeatherProps, isSingle: boolean) {
  if (ride) return isSingle ? 'Погода' : 'Дни выезда';
  if (raceSchedule) return 'Дни гонки';
  return integrated ? 'Даты и погода' : 'Погода в дни события';
}

/** The line under the heading. */
function sourceOf(event: EventWeatherProps): string {
  if (event.locationLabel !== undefined) return event.locationLabel;
  if (event.datesOnly) return 'даты выезда';
  return event.approximate ? 'Прогноз для района катания' : 'По месту проведения';
}

/** The hour at which a day begins for those who take part. An outing only starts once. */
function startOf(event: EventWeatherProps, { date, index }: WeatherDay): string | undefined {
  const { period, timezone, ride, raceSchedule = [] } = event;
  if ('startsAt' in period) {
    const start = eventLocalParts(period.startsAt, timezone ?? DEFAULT_TIMEZONE);
    return start.date === date ? start.time : undefined;
  }
  if (ride && index > 0) return undefined;
  const times = raceSchedule.filter((row) => row.date === date).map((row) => row.local_time);
  return times.sort()[0];
}

function WeatherCard({ refreshKey = 0, ...event }: EventWeatherProps) {
  const { location, period, timezone, raceSchedule, showHeading = true } = event;
  const { ride = false, datesOnly = false, compact = false, integrated = false } = event;
  const [rideDays, setRideDays] = useState(RIDE_DAYS);
  const [opened, setOpened] = useState<WeatherDay>();
  const place = validLocation(location) ? location : undefined;
  const now = useNow('minute');
  const isAsked = !datesOnly && !isWeatherPast(period, timezone, now);
  const { forecast, loading, failed, retry } = useForecast(
    isAsked ? place : undefined,
    timezone,
    refreshKey,
  );
  const weather = weatherDays(period, timezone, forecast, ride ? rideDays : MOST_DAYS, now);
  const { dates, days, isPast } = weather;
  if (ride && isPast && !datesOnly) return null;

  const missing = (day: WeatherDay): string => {
    if (day.isPast) return 'День прошёл';
    if (datesOnly) return 'Без прогноза';
    if (!place) return 'Место уточняется';
    if (loading) return 'Загружаем…';
    return failed ? 'Нет прогноза' : 'Прогноз пока недоступен';
  };
  const isStale = !!forecast?.stale;
  const canRetry = place && !datesOnly && (!integrated || (ride && (failed || isStale)));

  return (
    <View style={{ gap: SPACE.s }}>
      {showHeading ? (
        <Text accessibilityRole="header" style={TYPE.section}>
          {headingOf(event, dates?.startDate === dates?.endDate)}
        </Text>
      ) : null}
      <Text style={TYPE.caption}>
        {`${ride && raceSchedule ? 'Местное время · ' : ''}${sourceOf(event)}`}
      </Text>
      {place || datesOnly ? null : <Text style={TYPE.caption}>Место на карте ещё не указано.</Text>}
      {loading ? (
        <Text accessibilityLiveRegion="polite" style={TYPE.caption}>
          Загружаем прогноз…
        </Text>
      ) : null}
      <ForecastTrouble forecast={forecast} failed={failed} />
      {isPast ? <Text style={TYPE.caption}>Событие уже прошло.</Text> : null}

      <WeatherDayList
        days={days}
        ride={ride}
        compact={compact}
        schedule={raceSchedule}
        loading={loading}
        missing={missing}
        opened={opened}
        onOpen={setOpened}
      />
      {ride && dates && days.at(-1)!.date < dates.endDate ? (
        <Button
          title="Показать следующие дни"
          kind="secondary"
          onPress={() => setRideDays(rideDays + RIDE_DAYS)}
        />
      ) : null}

      {forecast ? <ForecastReach forecast={forecast} weather={weather} ride={ride} /> : null}
      {canRetry ? (
        <Button
          title={failed || (ride && isStale) ? 'Повторить' : 'Обновить прогноз'}
          icon="refresh"
          kind="secondary"
          disabled={loading}
          onPress={retry}
        />
      ) : null}

      <OverlayPresence>
        {opened ? (
          <HourlyWeatherSheet
            day={opened}
            from={startOf(event, opened)}
            forecast={forecast}
            hasPlace={!!place}
            loading={loading}
            failed={failed}
            onClose={() => setOpened(undefined)}
          />
        ) : null}
      </OverlayPresence>
    </View>
  );
}

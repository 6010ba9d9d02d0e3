import { useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { ListPanel } from '@/components/ui/ListRow';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { GeoPoint } from '@/lib/geo/coordinate';
import { validLocation } from '@/lib/weather/fetchForecast';
import type { WeatherPeriod } from '@/lib/weather/weatherDates';
import { isWeatherPast, weatherDays, type WeatherDay } from '@/lib/weather/weatherDays';
import { fetchTime, weatherDayName } from '@/lib/weather/weatherTexts';

import { CompactWeatherDay } from './CompactWeatherDay';
import { HourlyWeatherSheet } from './HourlyWeatherSheet';
import { RaceWeatherDay, type WeatherScheduleRow } from './RaceWeatherDay';
import { useForecast } from './useForecast';
import { WeatherTile } from './WeatherTile';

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

function WeatherCard({
  location,
  period,
  timezone,
  ride = false,
  raceSchedule,
  datesOnly = false,
  compact = false,
  showHeading = true,
  approximate = false,
  locationLabel,
  integrated = false,
  refreshKey = 0,
}: EventWeatherProps) {
  const [rideDays, setRideDays] = useState(RIDE_DAYS);
  const [opened, setOpened] = useState<WeatherDay>();
  const place = validLocation(location) ? location : undefined;
  const isAsked = !datesOnly && !isWeatherPast(period, timezone);
  const { forecast, loading, failed, retry } = useForecast(
    isAsked ? place : undefined,
    timezone,
    refreshKey,
  );
  const weather = weatherDays(period, timezone, forecast, ride ? rideDays : MOST_DAYS);
  const { dates, days, isPast, isBeyond, isCovered } = weather;
  if (ride && isPast && !datesOnly) return null;

  // The short name of a month ends in a full stop of its own.
  const lastDay = forecast && weatherDayName(forecast.days.at(-1)!.date).replace(/\.$/, '');
  const isSingle = dates?.startDate === dates?.endDate;
  const heading = ride
    ? isSingle
      ? 'Погода'
      : 'Дни выезда'
    : raceSchedule
      ? 'Дни гонки'
      : integrated
        ? 'Даты и погода'
        : 'Погода в дни события';
  const source =
    locationLabel ??
    (datesOnly
      ? 'даты выезда'
      : approximate
        ? 'Прогноз для района катания'
        : 'По месту проведения');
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
    <View style={sheet.card}>
      {showHeading ? (
        <Text accessibilityRole="header" style={TYPE.section}>
          {heading}
        </Text>
      ) : null}
      <Text
        style={TYPE.caption}
      >{`${ride && raceSchedule ? 'Местное время · ' : ''}${source}`}</Text>
      {place || datesOnly ? null : <Text style={TYPE.caption}>Место на карте ещё не указано.</Text>}
      {loading ? (
        <Text accessibilityLiveRegion="polite" style={TYPE.caption}>
          Загружаем прогноз…
        </Text>
      ) : null}
      {failed ? (
        <ErrorText
          small
          tone="warning"
          text={
            forecast
              ? 'Не удалось обновить. Ниже — ранее загруженный прогноз.'
              : 'Не удалось загрузить погоду.'
          }
        />
      ) : null}
      {forecast?.stale ? (
        <ErrorText
          small
          tone="warning"
          text={`Не удалось получить свежую погоду. Сохранённый прогноз от ${fetchTime(forecast.fetchedAt, forecast.timezone)}.`}
        />
      ) : null}
      {isPast ? <Text style={TYPE.caption}>Событие уже прошло.</Text> : null}

      {ride && compact ? (
        days.map((day) =>
          day.forecast ? (
            <CompactWeatherDay
              key={day.date}
              forecast={day.forecast}
              singleDay={days.length === 1}
              canOpen={day.canOpen}
              onPress={() => setOpened(day)}
            />
          ) : null,
        )
      ) : ride || raceSchedule ? (
        <ListPanel>
          {days.map((day) => (
            <RaceWeatherDay
              key={day.date}
              ride={ride}
              date={day.date}
              index={day.index}
              singleDay={days.length === 1}
              schedule={raceSchedule ?? []}
              forecast={day.forecast}
              unavailable={missing(day)}
              canOpen={day.canOpen}
              expanded={opened?.date === day.date}
              onPress={() => setOpened(day)}
            />
          ))}
        </ListPanel>
      ) : days.length > 0 ? (
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          contentContainerStyle={sheet.tiles}
        >
          {days.map((day) => (
            <WeatherTile
              key={day.date}
              day={day}
              loading={loading}
              selected={opened?.date === day.date}
              onPress={() => setOpened(day)}
            />
          ))}
        </ScrollView>
      ) : null}
      {ride && dates && days.at(-1)!.date < dates.endDate ? (
        <Button
          title="Показать следующие дни"
          kind="secondary"
          onPress={() => setRideDays(rideDays + RIDE_DAYS)}
        />
      ) : null}

      {forecast && isBeyond ? (
        <Text style={TYPE.caption}>
          {isCovered ? 'Для остальных дней прогноз пока недоступен.' : 'До события ещё далеко.'}
          {` Прогноз доступен до ${lastDay}. Проверьте ближе к поездке.`}
        </Text>
      ) : null}
      {forecast && dates && !isPast && !isBeyond && !isCovered ? (
        <Text style={TYPE.caption}>На эти дни прогноза пока нет.</Text>
      ) : null}
      {!ride && isCovered ? (
        <Text style={TYPE.caption}>
          Суточный прогноз может измениться — проверьте его перед поездкой.
        </Text>
      ) : null}
      {!ride && forecast ? (
        <Text style={TYPE.caption}>
          {`Загружено ${fetchTime(forecast.fetchedAt, forecast.timezone)}`}
        </Text>
      ) : null}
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

const sheet = StyleSheet.create({
  card: { gap: SPACE.s },
  tiles: { gap: SPACE.s },
});

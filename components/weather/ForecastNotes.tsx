import { Text } from 'react-native';

import { ErrorText } from '@/components/ui/ErrorText';
import { TYPE } from '@/components/ui/tokens';
import type { Forecast } from '@/lib/weather/forecast';
import type { WeatherDays } from '@/lib/weather/weatherDays';
import { fetchTime, weatherDayName } from '@/lib/weather/weatherTexts';

/** Why the forecast is missing or old. */
export function ForecastTrouble({ forecast, failed }: { forecast?: Forecast; failed: boolean }) {
  return (
    <>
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
    </>
  );
}

interface ForecastReachProps {
  forecast: Forecast;
  weather: WeatherDays;
  ride: boolean;
}

/** How far the forecast reaches into the event, and how much it is worth. */
export function ForecastReach({ forecast, weather, ride }: ForecastReachProps) {
  const { dates, isPast, isBeyond, isCovered } = weather;
  // The short name of a month ends in a full stop of its own.
  const lastDay = weatherDayName(forecast.days.at(-1)!.date).replace(/\.$/, '');
  return (
    <>
      {isBeyond ? (
        <Text style={TYPE.caption}>
          {isCovered ? 'Для остальных дней прогноз пока недоступен.' : 'До события ещё далеко.'}
          {` Прогноз доступен до ${lastDay}. Проверьте ближе к поездке.`}
        </Text>
      ) : null}
      {dates && !isPast && !isBeyond && !isCovered ? (
        <Text style={TYPE.caption}>На эти дни прогноза пока нет.</Text>
      ) : null}
      {!ride && isCovered ? (
        <Text style={TYPE.caption}>
          Суточный прогноз может измениться — проверьте его перед поездкой.
        </Text>
      ) : null}
      {ride ? null : (
        <Text style={TYPE.caption}>
          {`Загружено ${fetchTime(forecast.fetchedAt, forecast.timezone)}`}
        </Text>
      )}
    </>
  );
}

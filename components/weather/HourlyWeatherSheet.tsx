import { useRef } from 'react';
import { ScrollView, StyleSheet, Text, View, type LayoutChangeEvent } from 'react-native';

import { Sheet } from '@/components/ui/Sheet';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Forecast, ForecastHour } from '@/lib/weather/forecast';
import { weatherLabel } from '@/lib/weather/weatherCodes';
import type { WeatherDay } from '@/lib/weather/weatherDays';
import { measure, weatherDayName } from '@/lib/weather/weatherTexts';

interface HourlyWeatherSheetProps {
  day: WeatherDay;
  /** HH:MM: from then on the weather matters. */
  from?: string;
  forecast: Forecast | undefined;
  hasPlace: boolean;
  loading: boolean;
  failed: boolean;
  onClose: () => void;
}

/** One day hour by hour; it opens at the start, the hours before are above. */
export function HourlyWeatherSheet(props: HourlyWeatherSheetProps) {
  const { day, from, forecast, onClose } = props;
  const list = useRef<ScrollView>(null);
  const hours = forecast?.hours.filter(({ time }) => time.startsWith(day.date)) ?? [];
  const whole = forecast?.days.find(({ date }) => date === day.date);
  return (
    <Sheet
      title={weatherDayName(day.date)}
      subtitle="Погода по местному времени"
      onClose={onClose}
      bodyRef={list}
      closeText="Закрыть ✕"
      closeLabel="Закрыть подробный прогноз"
      backdropLabel="Закрыть прогноз"
    >
      {whole ? (
        <View>
          <Text style={sheet.range}>
            {`${measure(whole.min, '°')} … ${measure(whole.max, '°C')}`}
          </Text>
          <Text style={TYPE.body}>{weatherLabel(whole.code)}</Text>
          <Text style={TYPE.caption}>
            {`За день: осадки ${measure(whole.precipitation, ' мм')} · вероятность до ${measure(whole.probability, '%')}`}
          </Text>
        </View>
      ) : null}
      <Text accessibilityRole="header" style={TYPE.title}>
        По часам
      </Text>
      {hours.length > 0 ? (
        hours.map((hour) => {
          const isFirst = !!from && hour.time.slice(11, 13) === from.slice(0, 2);
          const showFirst = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
            list.current?.scrollTo({ y: layout.y, animated: false });
          return <HourRow key={hour.time} hour={hour} onLayout={isFirst ? showFirst : undefined} />;
        })
      ) : (
        <Text style={TYPE.body}>{missingText(props)}</Text>
      )}
      {forecast ? (
        <Text style={TYPE.caption}>
          {`Обновлено ${new Date(forecast.fetchedAt).toLocaleString('ru-RU', { timeZone: forecast.timezone })}. Прогноз может измениться.`}
        </Text>
      ) : null}
    </Sheet>
  );
}

function missingText({ day, forecast, hasPlace, loading, failed }: HourlyWeatherSheetProps) {
  if (day.isPast) return 'Этот день уже прошёл.';
  if (!hasPlace) return 'Для прогноза нужно уточнить место на карте.';
  if (loading) return 'Загружаем прогноз…';
  return failed && !forecast
    ? 'Не удалось загрузить погоду. Потяните карточку вниз, чтобы обновить.'
    : 'Почасовой прогноз на эту дату пока недоступен. Проверьте ближе к событию.';
}

interface HourRowProps {
  hour: ForecastHour;
  onLayout?: (event: LayoutChangeEvent) => void;
}

function HourRow({ hour, onLayout }: HourRowProps) {
  return (
    <View accessible onLayout={onLayout} style={sheet.hour}>
      <Text style={sheet.time}>{`${hour.time.slice(11, 13)}:00`}</Text>
      <View style={sheet.figures}>
        <Text style={sheet.temperature}>{measure(hour.temperature, '°C')}</Text>
        <Text style={TYPE.body}>
          {`${weatherLabel(hour.code)} · ощущается ${measure(hour.feelsLike, '°C')}`}
        </Text>
        <Text style={TYPE.caption}>
          {`Осадки: ${measure(hour.probability, '%')} · ${measure(hour.precipitation, ' мм')}`}
        </Text>
        <Text style={TYPE.caption}>
          {`Ветер ${measure(hour.wind, ' м/с')} · порывы ${measure(hour.gusts, ' м/с')}`}
        </Text>
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  range: { ...TYPE.screen, ...TABULAR },
  hour: {
    flexDirection: 'row',
    gap: SPACE.l,
    paddingTop: SPACE.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  time: { ...TYPE.title, ...TABULAR, minWidth: 52, fontWeight: '400' },
  figures: { flex: 1, gap: 2 },
  temperature: { ...TYPE.title, ...TABULAR },
});

import { StyleSheet, Text } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { OPACITY, RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { weatherLabel } from '@/lib/weather/weatherCodes';
import type { WeatherDay } from '@/lib/weather/weatherDays';
import { measure, weatherDayName } from '@/lib/weather/weatherTexts';

interface WeatherTileProps {
  day: WeatherDay;
  loading: boolean;
  selected: boolean;
  onPress: () => void;
}

/** One of several days beside each other. */
export function WeatherTile({ day, loading, selected, onPress }: WeatherTileProps) {
  const { date, index, isPast, forecast, canOpen } = day;
  const name = weatherDayName(date);
  const missing = isPast ? 'День прошёл' : loading ? 'Загружаем…' : 'Прогноз пока недоступен';
  return (
    <Tap
      accessibilityLabel={`Прогноз на ${name}`}
      accessibilityState={{ selected }}
      disabled={!canOpen}
      onPress={onPress}
      style={({ pressed }) => [
        sheet.tile,
        selected && sheet.selected,
        pressed && { opacity: OPACITY.pressed },
      ]}
    >
      <Text style={TYPE.caption}>{`День ${index + 1}`}</Text>
      <Text style={TYPE.strong}>{name}</Text>
      {forecast ? (
        <>
          <Text style={sheet.range}>
            {`${measure(forecast.min, '°')} … ${measure(forecast.max, '°C')}`}
          </Text>
          <Text style={TYPE.body}>{weatherLabel(forecast.code)}</Text>
          <Text style={TYPE.caption}>{`Осадки: ${measure(forecast.probability, '%')}`}</Text>
          <Text style={TYPE.caption}>{`Ветер до ${measure(forecast.wind, ' м/с')}`}</Text>
        </>
      ) : (
        <Text style={TYPE.caption}>{missing}</Text>
      )}
      {canOpen ? <Text style={sheet.link}>По часам ›</Text> : null}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  tile: {
    width: 184,
    gap: SPACE.xs,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.surface,
    backgroundColor: COLORS.surface,
  },
  selected: { borderColor: COLORS.accent },
  range: { ...TYPE.section, ...TABULAR },
  link: { ...TYPE.strong, color: COLORS.accent, marginTop: 'auto', paddingTop: SPACE.xs },
});

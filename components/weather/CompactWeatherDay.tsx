/*
 * Draws the forecast of one day as a heading, the range of temperatures with the sky, then rain
 * and wind. It keeps no state and loads nothing: the caller hands it the day and decides whether
 * its hours can be opened.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Action } from '@/components/ui/Action';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import type { ForecastDay } from '@/lib/weather/forecast';
import { weatherLabel } from '@/lib/weather/weatherCodes';
import { measure, weatherDayName } from '@/lib/weather/weatherTexts';

interface CompactWeatherDayProps {
  forecast: ForecastDay;
  /** There is no other day to tell it from. */
  singleDay: boolean;
  /**
   * Chooses between two things that never show together: the button to the hours, or a line saying
   * that they aren't available yet.
   */
  canOpen: boolean;
  onPress: () => void;
}

/** The weather of one day in a few lines, for a place that says by itself what is planned. */
export function CompactWeatherDay({
  forecast,
  singleDay,
  canOpen,
  onPress,
}: CompactWeatherDayProps) {
  // Needed even for a single day, whose title leaves the name out: the label of the button still
  // says which day it opens.
  const name = weatherDayName(forecast.date);
  return (
    <View>
      <View style={sheet.head}>
        <Text style={sheet.title}>{singleDay ? 'Прогноз за день' : `${name} · за день`}</Text>
        {canOpen ? (
          <Action
            title="По часам ›"
            accessibilityLabel={`Погода по часам: ${name}`}
            onPress={onPress}
          />
        ) : null}
      </View>
      <Text style={sheet.figures}>
        {`${measure(forecast.min, '°C')} … ${measure(forecast.max, '°C')} · ${weatherLabel(forecast.code)}`}
      </Text>
      <Text style={TYPE.caption}>
        {`Осадки: ${measure(forecast.probability, '%')} · ${measure(forecast.precipitation, ' мм')}`}
      </Text>
      <Text style={TYPE.caption}>{`Ветер до ${measure(forecast.wind, ' м/с')}`}</Text>
      {canOpen ? null : <Text style={TYPE.caption}>Почасовой прогноз пока недоступен.</Text>}
    </View>
  );
}

const sheet = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  title: { ...TYPE.strong, flex: 1 },
  figures: { ...TYPE.body, ...TABULAR },
});

/*
 * Lays out two cards, elevation and speed over the ride, side by side or stacked as
 * `ResultColumns` decides. The insights arrive already measured; here they are just rounded and
 * handed to `RideChart`, with the speed figures added from the caller.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { RideInsights as Insights } from '@/lib/history/rideInsights';

import { ResultColumns } from './ResultPage';
import { RideChart } from './RideChart';
import { StatItem } from './StatItem';

interface RideInsightsProps {
  insights: Insights;
  /** km/h. */
  avgSpeed: number | null;
  /**
   * The caller's resolved figure, which can differ from the peak among the samples. Taking it from
   * there makes the chart label agree with the statistics at the top of the page.
   */
  maxSpeed: number | null;
}

export function RideInsights({ insights, avgSpeed, maxSpeed }: RideInsightsProps) {
  // `hasElevation` decides for the whole elevation card: without it neither climb, descent nor
  // chart appears, just an explanation. The speed card has no such switch, because `RideChart`
  // itself shows a text when its samples make no line.
  const { ascent, descent, elevation, hasElevation, speed } = insights;
  return (
    <ResultColumns>
      <Card style={sheet.card}>
        <Text accessibilityRole="header" style={TYPE.title}>
          Высота по маршруту
        </Text>
        {hasElevation ? (
          <>
            <View style={sheet.row}>
              <StatItem label="Набор высоты" value={`↗ ${Math.round(ascent)} м`} />
              <StatItem label="Спуск" value={`↘ ${Math.round(descent)} м`} />
            </View>
            <RideChart samples={elevation} unit="м" />
            <Text style={TYPE.caption}>
              Примерно, по GPS · мелкие колебания сглажены. По горизонтали — время, включая паузы;
              разрывы записи не соединяются.
            </Text>
          </>
        ) : (
          <Text style={TYPE.caption}>
            В этой записи недостаточно данных о высоте. Профиль, набор и спуск появятся в заездах с
            сохранённой высотой.
          </Text>
        )}
      </Card>
      <Card style={sheet.card}>
        <Text accessibilityRole="header" style={TYPE.title}>
          Скорость в течение заезда
        </Text>
        <RideChart
          samples={speed}
          unit="км/ч"
          speedStats={{ average: avgSpeed, maximum: maxSpeed }}
        />
        <Text style={TYPE.caption}>По горизонтали — время от первой GPS-точки, включая паузы.</Text>
      </Card>
    </ResultColumns>
  );
}

/**
 * In landscape the cards stand in columns of equal height, and growing lets the shorter card fill
 * its column.
 */
const sheet = StyleSheet.create({
  card: { flexGrow: 1 },
  row: { flexDirection: 'row', gap: SPACE.l },
});

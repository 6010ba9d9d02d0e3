/*
 * Draws a line chart of ride samples with a label row above and below it. `chartLine` turns the
 * samples into an SVG path and yields the extremes and the duration for the labels; if it yields
 * nothing, a short text takes the chart's place.
 */
import { StyleSheet, Text, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';

import { TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { formatRideDuration, formatRideSpeed } from '@/lib/history/rideFigures';
import type { InsightSample } from '@/lib/history/rideInsights';
import { CHART_BOX, chartLine } from '@/lib/session/chartLine';

interface RideChartProps {
  samples: readonly InsightSample[];
  unit: 'м' | 'км/ч';
  /** The ride's own figures, in place of the lowest and highest value. */
  speedStats?: { average: number | null; maximum: number | null };
}

export function RideChart({ samples, unit, speedStats }: RideChartProps) {
  const chart = chartLine(samples);
  if (!chart) return <Text style={TYPE.body}>Недостаточно точек для графика</Text>;
  const { line, lowest, highest, durationMs } = chart;
  const duration = formatRideDuration(durationMs / 1000);
  // Given figures replace both upper labels, while the line is still drawn from the samples. The
  // label may thus name a maximum of 62 km/h above a track that peaks at 36. Without them the
  // extremes are rounded, so 207.6 reads as 208.
  const [left, right] = speedStats
    ? [
        `Средняя ${formatRideSpeed(speedStats.average)}`,
        `Макс. ${formatRideSpeed(speedStats.maximum)}`,
      ]
    : [`Мин. ${Math.round(lowest)} ${unit}`, `Макс. ${Math.round(highest)} ${unit}`];
  // The whole chart is one accessible element whose label carries the figures, since the path says
  // nothing to a screen reader. The drawing stretches to the full width without keeping its
  // proportions, and the non-scaling stroke keeps the line equally thick in spite of that.
  return (
    <View accessible accessibilityLabel={`${left}. ${right}. Длительность ${duration}`}>
      <Labels left={left} right={right} />
      <Svg
        width="100%"
        height={CHART_BOX.height}
        viewBox={`0 0 ${CHART_BOX.width} ${CHART_BOX.height}`}
        preserveAspectRatio="none"
      >
        <Path d={`M4 ${CHART_BOX.ground} H296`} stroke={COLORS.border} />
        <Path
          d={line}
          fill="none"
          stroke={COLORS.accent}
          strokeWidth={2}
          strokeLinejoin="round"
          vectorEffect="non-scaling-stroke"
        />
      </Svg>
      <Labels left="Начало" right={duration} />
    </View>
  );
}

function Labels({ left, right }: { left: string; right: string }) {
  return (
    <View style={sheet.labels}>
      <Text style={sheet.label}>{left}</Text>
      <Text style={sheet.label}>{right}</Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  labels: { flexDirection: 'row', justifyContent: 'space-between' },
  label: { ...TYPE.caption, ...TABULAR },
});

/*
 * Explains the colours of the route: three speeds stand above a bar made of SPEED_ROUTE_COLORS,
 * and a line for unknown speed follows only when the route has such pieces. For a screen reader
 * the whole legend is one element whose label says the same in words.
 */
import { StyleSheet, Text, View } from 'react-native';

import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { SPEED_ROUTE_COLORS, UNKNOWN_SPEED_COLOR } from '@/lib/session/speedColors';
import type { SpeedRoute } from '@/lib/session/speedRoute';

type SpeedLegendProps = Pick<SpeedRoute, 'maxSpeed' | 'hasUnknownSpeed'>;

export function SpeedLegend({ maxSpeed, hasUnknownSpeed }: SpeedLegendProps) {
  // With a maxSpeed of 60 the labels read 0, 30 and 60. The half is not rounded, so 45 gives 22.5.
  const half = maxSpeed / 2;
  // Starts with a full stop because it is appended to the label's first sentence; empty, it leaves
  // that sentence as it is.
  const unknown = hasUnknownSpeed ? '. Серый — нет данных скорости' : '';
  return (
    <View
      accessible
      accessibilityLabel={`Скорость на маршруте: синий — 0, жёлтый — ${half}, красный — ${maxSpeed} км/ч${unknown}`}
      style={sheet.legend}
    >
      <View style={sheet.labels}>
        <Text style={[sheet.label, sheet.side]}>0</Text>
        <Text style={sheet.label}>{half}</Text>
        <Text style={[sheet.label, sheet.side, sheet.end]}>{maxSpeed} км/ч</Text>
      </View>
      <View style={sheet.scale}>
        {SPEED_ROUTE_COLORS.map((backgroundColor) => (
          <View key={backgroundColor} style={[sheet.color, { backgroundColor }]} />
        ))}
      </View>
      {hasUnknownSpeed ? (
        <Text style={sheet.label}>
          <Text style={{ color: UNKNOWN_SPEED_COLOR }}>● </Text>
          Нет данных скорости
        </Text>
      ) : null}
    </View>
  );
}

/**
 * Each colour takes an equal share of the bar, whatever their number, and the bar's hidden
 * overflow rounds its outer ends.
 */
const sheet = StyleSheet.create({
  legend: { gap: SPACE.xs },
  labels: { flexDirection: 'row' },
  label: { ...TYPE.caption, ...TABULAR, lineHeight: 16 },
  // Both sides are equally wide, so that the half stands over the middle of the scale.
  side: { flex: 1 },
  end: { textAlign: 'right' },
  scale: { height: 6, borderRadius: 3, overflow: 'hidden', flexDirection: 'row' },
  color: { flex: 1 },
});

import { StyleSheet, View } from 'react-native';

import { FitText } from '@/components/ui/FitText';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { rideStats, type RideFigures, type RideStat } from '@/lib/recording/rideStats';

/** What fits a narrow cell where the full label doesn't. */
const SHORT: Record<string, string> = { 'Точность GPS, м': 'Точность, м' };

interface RideStatsProps extends RideFigures {
  columns?: 2 | 3;
}

export function RideStats({ columns = 2, ...figures }: RideStatsProps) {
  const stats = rideStats(figures);
  const rows: RideStat[][] = [];
  for (let first = 0; first < stats.length; first += columns) {
    rows.push(stats.slice(first, first + columns));
  }
  const tight = columns === 3;
  return (
    <View style={sheet.rows}>
      {rows.map((row) => (
        <View key={row[0]!.label} style={sheet.row}>
          {row.map(({ label, value }) => (
            <View
              key={label}
              accessible
              accessibilityLabel={`${label}: ${value}`}
              style={[sheet.cell, tight && sheet.tightCell]}
            >
              <FitText style={[sheet.label, tight && sheet.tightLabel]}>
                {tight ? (SHORT[label] ?? label) : label}
              </FitText>
              <FitText style={sheet.value}>{value}</FitText>
            </View>
          ))}
        </View>
      ))}
    </View>
  );
}

const sheet = StyleSheet.create({
  rows: { gap: SPACE.s },
  row: { flexDirection: 'row', gap: SPACE.s },
  cell: {
    flex: 1,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.background,
  },
  tightCell: { paddingHorizontal: SPACE.s, paddingVertical: 6 },
  label: { ...TYPE.caption },
  tightLabel: { fontSize: 11, lineHeight: 15 },
  value: { ...TABULAR, fontSize: 24, lineHeight: 30, fontWeight: '700', color: COLORS.text },
});

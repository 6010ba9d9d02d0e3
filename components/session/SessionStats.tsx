/*
 * Shows four figures of a ride in one card, two to a row with a hairline between the rows. The
 * figures arrive as plain numbers and become text in the formatters of rideFigures; StatItem then
 * lays out each text with its label.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { formatRideDistance, formatRideDuration, formatRideSpeed } from '@/lib/history/rideFigures';

import { StatItem } from './StatItem';

/**
 * Each figure may be absent or null. It is handed on unchanged, so what a missing value looks like
 * is decided by the formatters alone.
 */
interface SessionStatsProps {
  /** Seconds. */
  elapsed?: number | null;
  /** Metres. */
  distance?: number | null;
  /** km/h. */
  avgSpeed?: number | null;
  /**
   * In the same unit as avgSpeed, since both go through formatRideSpeed.
   */
  maxSpeed?: number | null;
}

export function SessionStats({ elapsed, distance, avgSpeed, maxSpeed }: SessionStatsProps) {
  return (
    <Card>
      <View style={sheet.row}>
        <StatItem label="Время записи" value={formatRideDuration(elapsed)} />
        <StatItem label="Дистанция" value={formatRideDistance(distance)} />
      </View>
      <View style={sheet.divider} />
      <View style={sheet.row}>
        <StatItem label="Средняя скорость" value={formatRideSpeed(avgSpeed)} />
        <StatItem label="Максимальная" value={formatRideSpeed(maxSpeed)} />
      </View>
      <Text style={TYPE.caption}>
        Время без ручных пауз · средняя скорость по дистанции и времени записи
      </Text>
    </Card>
  );
}

const sheet = StyleSheet.create({
  row: { flexDirection: 'row', gap: SPACE.l },
  divider: { height: StyleSheet.hairlineWidth, backgroundColor: COLORS.border },
});

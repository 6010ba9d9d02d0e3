import { StyleSheet, Text, View } from 'react-native';

import { AttendanceSummary } from '@/components/events/AttendanceSummary';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { unbroken } from '@/components/ui/unbroken';
import { COLORS } from '@/lib/config/palette';
import type { AttendanceRow } from '@/lib/events/attendance';
import type { Race } from '@/lib/races/race';
import { disciplineLabel, raceDateLabel, raceLocationLabel } from '@/lib/races/raceLabels';
import { localDate } from '@/lib/time/calendar';
import { useNow } from '@/lib/time/useNow';

import { PosterAttempt } from './PosterAttempt';

interface RaceCardProps {
  race: Race;
  attendance?: AttendanceRow;
  onPress: () => void;
}

/** A race in a list. */
export function RaceCard({ race, attendance, onPress }: RaceCardProps) {
  const cancelled = race.status === 'cancelled';
  const location = raceLocationLabel(race);
  const today = localDate(useNow('day'));
  const source =
    race.entry_fee?.summary ||
    (race.source_kind === 'federation_calendar' ? 'Календарь МФР' : 'Анонс гонки');
  return (
    <Tap
      accessibilityLabel={`${race.title}. ${cancelled ? 'Гонка отменена. ' : ''}${raceDateLabel(race, true)}. ${location}. Открыть анонс`}
      onPress={onPress}
      style={sheet.card}
    >
      <PosterAttempt key={`${race.id} ${race.poster?.url}`} race={race} variant="card" />
      <View style={sheet.content}>
        <View style={sheet.row}>
          <Text style={sheet.discipline}>{disciplineLabel(race.discipline)}</Text>
          <Icon name="outward" size={18} color={COLORS.textSecondary} />
        </View>
        <Text style={TYPE.title}>{race.title}</Text>
        {cancelled ? <Text style={sheet.cancelled}>Гонка отменена</Text> : null}
        <View style={sheet.fact}>
          <Icon name="place" size={16} color={COLORS.textSecondary} />
          <Text style={sheet.factText}>{location}</Text>
        </View>
        <View style={sheet.foot}>
          <View style={sheet.fact}>
            <Icon name="calendar" size={16} color={COLORS.text} />
            <Text style={TYPE.strong}>{unbroken(raceDateLabel(race))}</Text>
          </View>
          <Text numberOfLines={1} style={sheet.source}>
            {source}
          </Text>
        </View>
        {cancelled ? null : race.end_date < today ? (
          <Text style={TYPE.caption}>Гонка завершена</Text>
        ) : (
          <AttendanceSummary value={attendance} />
        )}
      </View>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  card: { borderRadius: RADIUS.card, overflow: 'hidden', backgroundColor: COLORS.surface },
  content: { gap: SPACE.s, padding: SPACE.l },
  row: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center' },
  discipline: { ...TYPE.caption, fontWeight: '600', color: COLORS.accent },
  cancelled: { ...TYPE.strong, fontWeight: '700', color: COLORS.danger },
  fact: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s, flexShrink: 1 },
  factText: { ...TYPE.body, flexShrink: 1, color: COLORS.textSecondary },
  foot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    alignItems: 'center',
    columnGap: SPACE.m,
    marginTop: SPACE.xs,
    paddingTop: SPACE.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
  source: { ...TYPE.caption, flexShrink: 1 },
});

import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Race } from '@/lib/races/race';
import { raceProgramme, scheduleDate } from '@/lib/races/raceSchedule';

import { RaceSection } from './RaceSection';

export function RaceProgramme({ race }: { race: Race }) {
  const days = raceProgramme(race);
  if (days.length === 0) return null;
  const badge = (
    <View style={sheet.badge}>
      <Icon name="clock" size={14} color={COLORS.textSecondary} />
      <Text style={TYPE.caption}>Местное время</Text>
    </View>
  );
  return (
    <RaceSection title="Программа" badge={badge}>
      <Card>
        {days.map(([date, items]) => (
          <View key={date} style={sheet.day}>
            <Text style={sheet.date}>{scheduleDate(date)}</Text>
            {items.map(({ local_time: time, label }, index) => (
              <View key={index} style={sheet.item}>
                <Text style={sheet.time}>{time}</Text>
                <View style={sheet.dot} />
                <Text style={sheet.label}>{label}</Text>
              </View>
            ))}
          </View>
        ))}
      </Card>
      <Text style={TYPE.caption}>Программа может измениться — проверьте её перед поездкой.</Text>
    </RaceSection>
  );
}

const sheet = StyleSheet.create({
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.xs,
    paddingHorizontal: SPACE.s,
    paddingVertical: SPACE.xs,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.surface,
  },
  day: { gap: SPACE.s, paddingBottom: SPACE.xs },
  date: { ...TYPE.strong, color: COLORS.accent },
  item: { flexDirection: 'row', gap: SPACE.m },
  time: { ...TYPE.strong, ...TABULAR },
  dot: {
    width: 6,
    height: 6,
    marginTop: 8,
    borderRadius: 3,
    backgroundColor: COLORS.textSecondary,
  },
  label: { ...TYPE.body, flex: 1 },
});

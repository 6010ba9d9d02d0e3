import { StyleSheet, Text, View } from 'react-native';

import { ListPanel } from '@/components/ui/ListRow';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { Race } from '@/lib/races/race';
import { raceDays } from '@/lib/races/raceSchedule';

import { RaceSection } from './RaceSection';

/** When the race is held: a row for each day, with what comes first. */
export function RaceDays({ race }: { race: Race }) {
  const days = raceDays(race);
  return (
    <RaceSection title="Дни гонки">
      <ListPanel>
        {days.map(({ date, weekday, day, month, items }, index) => (
          <View key={date} style={sheet.row}>
            <View style={sheet.date}>
              <Text style={sheet.weekday}>{weekday}</Text>
              <Text style={sheet.day}>{day}</Text>
              <Text style={sheet.month}>{month}</Text>
            </View>
            <View style={sheet.texts}>
              <Text style={TYPE.title}>
                {days.length === 1 ? 'День гонки' : `${index + 1}-й день гонки`}
              </Text>
              <Text style={sheet.programme}>
                {items[0] ? `${items[0].local_time} · ${items[0].label}` : 'Программа уточняется'}
              </Text>
              {items.length > 1 ? <Text style={TYPE.caption}>Полная программа ниже</Text> : null}
            </View>
          </View>
        ))}
      </ListPanel>
    </RaceSection>
  );
}

const sheet = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.l,
    padding: SPACE.m,
    backgroundColor: COLORS.surface,
  },
  date: {
    minWidth: 64,
    alignItems: 'center',
    paddingVertical: SPACE.s,
    paddingHorizontal: SPACE.xs,
    borderRadius: RADIUS.small,
    backgroundColor: COLORS.surfaceLight,
  },
  weekday: { ...TYPE.caption, color: COLORS.text },
  day: { ...TYPE.section, ...TABULAR, fontWeight: '700' },
  month: { ...TYPE.caption, color: COLORS.text },
  texts: { flex: 1, gap: 2 },
  programme: { ...TYPE.body, ...TABULAR },
});

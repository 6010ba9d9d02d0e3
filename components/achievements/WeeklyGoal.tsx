/*
 * Shows the days ridden this week against the nearest higher target, as a sentence and as a row of
 * segments that is hidden from screen readers.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { SPACE, TYPE } from '@/components/ui/tokens';
import type { AchievementSeries } from '@/lib/achievements/achievementSnapshot';
import { COLORS } from '@/lib/config/palette';

import { GOLD } from './medals';

/** How far this week is from the next badge for days ridden in a week. */
export function WeeklyGoal({ series }: { series: AchievementSeries }) {
  const { currentValue, tiers } = series;
  // The target must be higher, not equal: with targets of 3 and 5, the third day moves the goal on
  // to 5 and shows five segments, three of them filled. The tiers must rise for the first match to
  // be the nearest. With no higher target the segments count the ridden days instead, and there
  // are at most 7 in either case.
  const goal = tiers.find(({ target }) => target > currentValue)?.target;
  return (
    <Card>
      <Text style={TYPE.strong}>
        {goal === undefined
          ? `Цель недели выполнена · дней катания: ${currentValue}`
          : `На этой неделе: ${currentValue} из ${goal} дней катания`}
      </Text>
      <View aria-hidden importantForAccessibility="no-hide-descendants" style={sheet.days}>
        {Array.from({ length: Math.min(goal ?? currentValue, 7) }, (_, day) => (
          <View key={day} style={[sheet.day, day < currentValue && sheet.ridden]} />
        ))}
      </View>
      <Text style={TYPE.caption}>Неделя считается по московскому времени.</Text>
    </Card>
  );
}

const sheet = StyleSheet.create({
  days: { flexDirection: 'row', gap: SPACE.xs },
  day: { flex: 1, height: 12, borderRadius: 6, backgroundColor: COLORS.border },
  ridden: { backgroundColor: GOLD },
});

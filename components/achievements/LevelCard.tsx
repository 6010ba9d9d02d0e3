/*
 * Shows the rider's level, points and progress to the next level. A single call turns the raw
 * points into all the figures on the card. Whether there is a next level then decides both the
 * bar's label and the line below it: the points still to go, or the news that the highest level is
 * reached.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { Icon } from '@/components/ui/Icon';
import { ProgressBar } from '@/components/ui/ProgressBar';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { achievementLevel } from '@/lib/achievements/achievementLevel';
import { formatPoints } from '@/lib/achievements/achievementTexts';

import { GOLD, WARM } from './medals';

/**
 * The prop is renamed to leave the name xp to the figure that comes back from the level
 * calculation. That one is displayed; the raw value, which may be null or undefined, is only
 * passed on.
 */
export function LevelCard({ xp: points }: { xp: number | null | undefined }) {
  // The remaining points are shown only while there is a next level, but the progress drives the
  // bar in both cases. It is a fraction, rounded for the label: 0.456 becomes 46 percent.
  const { xp, current, next, remaining, progress } = achievementLevel(points);
  return (
    <Card style={sheet.card}>
      <View style={sheet.head}>
        <View style={sheet.trophy}>
          <Icon name="trophy" size={28} color={GOLD} />
        </View>
        <View style={sheet.texts}>
          <View style={sheet.line}>
            <Text style={sheet.caption}>ВАШ УРОВЕНЬ</Text>
            <Text style={sheet.points}>{formatPoints(xp)} XP</Text>
          </View>
          <Text style={sheet.level}>{current.label}</Text>
        </View>
      </View>
      <ProgressBar
        label={next ? `Прогресс до уровня ${next.label}` : 'Максимальный уровень'}
        progress={progress}
        percent={Math.round(progress * 100)}
        color={GOLD}
        height={12}
      />
      {next ? (
        <Text style={TYPE.body}>
          Ещё <Text style={sheet.gold}>{formatPoints(remaining)} XP</Text> до уровня «{next.label}»
        </Text>
      ) : (
        <Text style={TYPE.body}>Высший уровень достигнут</Text>
      )}
    </Card>
  );
}

/**
 * Overrides such as the level's font size must stay after the spread text style, or the style
 * would win. The line wraps, so a long number of points moves below the caption on a narrow
 * screen.
 */
const sheet = StyleSheet.create({
  card: { borderWidth: 1, borderColor: WARM.border, backgroundColor: WARM.surface },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  trophy: {
    width: 56,
    height: 56,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 28,
    backgroundColor: WARM.border,
  },
  texts: { flex: 1 },
  line: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between' },
  caption: { ...TYPE.caption, letterSpacing: 0.8 },
  level: { ...TYPE.screen, fontSize: 24, lineHeight: 30 },
  points: { ...TYPE.strong, ...TABULAR, color: GOLD },
  gold: { color: GOLD, fontWeight: '600' },
});

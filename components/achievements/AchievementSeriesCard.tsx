/*
 * Renders one series as a card: a medal with the name on top, the progress towards one chosen tier
 * in the middle, and a row for each tier at the bottom. The tier is picked once, and its order,
 * target and description then feed the medal, the step line, the bar and the condition text. The
 * rows get the series as well and work out their own progress from it.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { ProgressBar } from '@/components/ui/ProgressBar';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import type { AchievementSeries } from '@/lib/achievements/achievementSnapshot';
import { formatResult, tierLabel } from '@/lib/achievements/achievementTexts';

import { AchievementTierRow } from './AchievementTierRow';
import { Medal } from './Medal';
import { GOLD, medalColor } from './medals';

/** What counts anew each week or month, so the best result may lie behind. */
const PERIODIC = ['weekly_days', 'monthly_days', 'streak_weeks'];

/** A series of badges, with the one to ride for on top. */
export function AchievementSeriesCard({ series }: { series: AchievementSeries }) {
  const { name, description, metric, value, currentValue, tiers } = series;
  // Nothing is sorted here, so the tiers must come from the lowest up for the first unearned one
  // to be the nearest. When all are earned this is undefined, and no row below is marked as next.
  const next = tiers.find((tier) => !tier.earned);
  // A finished series falls back to its last tier, so its card still has a medal and a target.
  // Only an empty list leaves nothing to show.
  const current = next ?? tiers.at(-1);
  if (!current) return null;
  // Kept within 0 and 1 for the ring and the bar: 5 of 20 gives 0.25, and 30 of 20 gives 1.5,
  // which is cut to 1.
  const progress = Math.min(Math.max(value / current.target, 0), 1);
  const color = medalColor(current.tierOrder);
  return (
    <Card>
      <View style={sheet.head}>
        <Medal tier={current} progress={progress} />
        <View style={sheet.texts}>
          <Text style={TYPE.title}>{name}</Text>
          <Text style={TYPE.caption}>{description}</Text>
        </View>
      </View>
      <View style={sheet.progress}>
        <View style={sheet.step}>
          <Text style={[sheet.tier, { color }]}>Ступень {tierLabel(current.tierOrder)}</Text>
          <Text style={sheet.value}>
            {formatResult(value)} из {formatResult(current.target)}
          </Text>
        </View>
        <ProgressBar
          label={`Прогресс «${name}»`}
          progress={progress}
          percent={Math.round(progress * 100)}
          color={GOLD}
        />
        {PERIODIC.includes(metric) ? (
          <Text style={TYPE.caption}>
            Текущий период: {formatResult(currentValue)} · Лучший результат: {formatResult(value)}
          </Text>
        ) : null}
        <Text style={TYPE.body}>{current.description || 'Условие получения пока не указано.'}</Text>
      </View>
      <View style={sheet.tiers}>
        {tiers.map((tier) => (
          <AchievementTierRow key={tier.id} tier={tier} series={series} isNext={tier === next} />
        ))}
      </View>
    </Card>
  );
}

const sheet = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1 },
  progress: { gap: SPACE.s },
  step: {
    flexDirection: 'row',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    gap: SPACE.s,
  },
  tier: { ...TYPE.caption, fontWeight: '600', letterSpacing: 0.8, textTransform: 'uppercase' },
  value: { ...TYPE.title, ...TABULAR },
  tiers: { gap: SPACE.s },
});

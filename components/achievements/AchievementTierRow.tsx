/*
 * Renders one tier of a series as a row with its icon, texts, figures and a thin bar along the
 * bottom edge. The tier says whether it is earned and what its target is, while the value reached
 * comes from the series, so rows of one series differ only by their tiers. From these two the row
 * derives the capped value, the bar's progress and the words for what is left.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { ProgressBar } from '@/components/ui/ProgressBar';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import type { AchievementSeries, AchievementTier } from '@/lib/achievements/achievementSnapshot';
import { formatRemaining, formatResult, UNIT_WORDS } from '@/lib/achievements/achievementTexts';
import { COLORS } from '@/lib/config/palette';

import { BadgeIcon } from './BadgeIcon';
import { GOLD, medalColor, WARM } from './medals';

interface AchievementTierRowProps {
  tier: AchievementTier;
  /**
   * Only these two fields are read, so a caller can pass a whole series or a smaller object.
   */
  series: Pick<AchievementSeries, 'value' | 'unit'>;
  /** The one to ride for. */
  isNext: boolean;
}

export function AchievementTierRow({ tier, series, isNext }: AchievementTierRowProps) {
  const { earned, target, name, description, tierOrder } = tier;
  const unit = UNIT_WORDS[series.unit];
  // Capped for display, so that a result of 25 against a target of 20 reads as 20 of 20.
  const shown = Math.min(series.value, target);
  // The earned mark outranks the figures: an earned tier has a full bar even if the value is below
  // its target. The percent is rounded down, so 199 of 200 reads as 99 and not as 100.
  const progress = earned ? 1 : shown / target;
  // Takes the uncapped value. A null for a tier that isn't earned yet switches the row to the text
  // that the condition is met and the award is still to come.
  const left = formatRemaining(target, series.value);
  const color = medalColor(tierOrder);
  return (
    <View style={[sheet.row, earned && sheet.earned, isNext && { borderColor: color }]}>
      <View style={sheet.head}>
        <BadgeIcon badge={tier} size={20} />
        <View style={sheet.texts}>
          <Text style={TYPE.strong}>{name}</Text>
          <Text style={TYPE.caption}>{description || 'Условие пока не указано.'}</Text>
        </View>
        <Icon
          name={earned ? 'check' : 'lock'}
          size={20}
          color={earned ? color : COLORS.textSecondary}
        />
      </View>
      <View style={sheet.figures}>
        <Text style={sheet.figure}>
          {earned
            ? `Получено · ${formatResult(target)} ${unit}`
            : `${formatResult(shown)} из ${formatResult(target)} ${unit}`}
        </Text>
        {earned ? null : (
          <Text style={[sheet.figure, isNext && sheet.left]}>
            {left === null
              ? 'Условие выполнено · ожидается начисление'
              : `Осталось ${left} ${unit}`}
          </Text>
        )}
      </View>
      <View style={sheet.edge}>
        <ProgressBar
          label={`Прогресс награды «${name}»`}
          progress={progress}
          percent={Math.floor(progress * 100)}
          color={GOLD}
          height={4}
        />
      </View>
    </View>
  );
}

/**
 * The border is there in each state and only changes colour, so a row keeps its size when it
 * becomes earned or next. The bar lies outside the layout, and the 4 added to the bottom padding
 * make up for its height; the hidden overflow cuts its ends to the rounded corners.
 */
const sheet = StyleSheet.create({
  row: {
    overflow: 'hidden',
    gap: SPACE.xs,
    padding: SPACE.m,
    paddingBottom: SPACE.m + 4,
    borderWidth: 1,
    borderColor: COLORS.background,
    borderRadius: RADIUS.small,
    backgroundColor: COLORS.background,
  },
  earned: { borderColor: WARM.surface, backgroundColor: WARM.surface },
  edge: { position: 'absolute', left: 0, right: 0, bottom: 0 },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1 },
  figures: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    gap: SPACE.xs,
  },
  figure: { ...TYPE.caption, ...TABULAR },
  left: { color: GOLD, fontWeight: '600' },
});

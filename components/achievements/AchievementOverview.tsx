/*
 * Shows the rider's level, the weekly goal and the collection of achievements. The level needs
 * only `xp` and is drawn even without a snapshot; the rest is read from the snapshot. Without one,
 * a message tells whether it is loading, has failed or is unavailable. The folded state is the
 * only state kept here, and it lives in `Collection`.
 */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Icon } from '@/components/ui/Icon';
import { SkeletonCards } from '@/components/ui/Skeleton';
import { RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import type { AchievementSnapshot } from '@/lib/achievements/achievementSnapshot';
import { formatAsOf } from '@/lib/achievements/achievementTexts';

import { AchievementSeriesCard } from './AchievementSeriesCard';
import { LevelCard } from './LevelCard';
import { GOLD, WARM } from './medals';
import { WeeklyGoal } from './WeeklyGoal';

interface AchievementOverviewProps {
  xp: number | null | undefined;
  snapshot: AchievementSnapshot | null | undefined;
  /**
   * This and `error` count only while there is no snapshot, so a reload doesn't replace
   * achievements already on show. When both are set, the loading text wins.
   */
  loading?: boolean;
  error?: boolean;
  /** The snapshot was saved earlier and couldn't be confirmed. */
  offline?: boolean;
}

/** How many series are on show before the rider asks for all. */
const FOLDED = 2;
/**
 * The height of each loading placeholder, of which there are as many as a folded list has cards. A
 * value far from the real card height makes the page jump when the cards arrive.
 */
const CARD_HEIGHT = 440;

export function AchievementOverview({
  xp,
  snapshot,
  loading = false,
  error = false,
  offline = false,
}: AchievementOverviewProps) {
  // A missing snapshot becomes an empty list, which hides the counter and the weekly goal without
  // further tests.
  const series = snapshot?.series ?? [];
  // The counter is about tiers, not series, and ignores folding: two series with 3 and 4 tiers, 2
  // of them earned, read "2 из 7".
  const tiers = series.flatMap((one) => one.tiers);
  // The weekly series isn't taken out of the list, so it feeds the goal card and also has its
  // place in the collection.
  const weekly = series.find(({ metric }) => metric === 'weekly_days');
  return (
    <View style={sheet.overview}>
      <View style={sheet.head}>
        <Text accessibilityRole="header" style={TYPE.section}>
          Достижения
        </Text>
        {tiers.length > 0 ? (
          <View style={sheet.counter}>
            <Icon name="award" size={16} color={GOLD} />
            <Text style={sheet.count}>
              {tiers.filter(({ earned }) => earned).length} из {tiers.length}
            </Text>
          </View>
        ) : null}
      </View>
      <LevelCard xp={xp} />
      {weekly ? <WeeklyGoal series={weekly} /> : null}
      {snapshot ? (
        <Collection snapshot={snapshot} offline={offline} />
      ) : (
        <Text style={sheet.message}>
          {loading
            ? 'Загружаем достижения…'
            : error
              ? 'Не удалось загрузить достижения. Потяните вниз, чтобы повторить.'
              : 'Достижения пока недоступны.'}
        </Text>
      )}
      {loading && !snapshot ? <SkeletonCards count={FOLDED} height={CARD_HEIGHT} /> : null}
    </View>
  );
}

/**
 * Shows the series in the order of the snapshot, without sorting them. `slice(0, undefined)`
 * returns the whole list, which is how unfolding works. The button needs more than `FOLDED`
 * series: with exactly 2 there is nothing to unfold. The list folds again whenever this part is
 * mounted anew, for example after the snapshot was missing for a while.
 */
function Collection({ snapshot, offline }: { snapshot: AchievementSnapshot; offline: boolean }) {
  const [expanded, setExpanded] = useState(false);
  const { series, asOf } = snapshot;
  return (
    <>
      <View style={sheet.saved}>
        {offline ? (
          <Text style={sheet.savedText}>Показаны сохранённые достижения · {formatAsOf(asOf)}</Text>
        ) : null}
      </View>
      {series.slice(0, expanded ? undefined : FOLDED).map((one) => (
        <AchievementSeriesCard key={one.id} series={one} />
      ))}
      {series.length === 0 ? (
        <Text style={sheet.message}>Достижения пока не настроены.</Text>
      ) : null}
      <Text style={TYPE.caption}>
        Завершённый заезд от 10 минут записи и 1 км. Прогресс обновляется после синхронизации. Для
        недели, месяца и серии недель учитывается лучший результат.
      </Text>
      {series.length > FOLDED ? (
        <Button
          title={expanded ? 'Свернуть коллекцию' : 'Все достижения и условия'}
          kind="secondary"
          endIcon={expanded ? 'collapse' : 'expand'}
          expanded={expanded}
          onPress={() => setExpanded(!expanded)}
        />
      ) : null}
    </>
  );
}

/**
 * The negative margin of `saved` takes back part of the gap on both sides of that line, since the
 * line holds its height even when it is empty.
 */
const sheet = StyleSheet.create({
  overview: { gap: SPACE.m },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  counter: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.xs,
    paddingHorizontal: SPACE.m,
    paddingVertical: SPACE.xs,
    borderRadius: RADIUS.pill,
    backgroundColor: WARM.surface,
  },
  count: { ...TYPE.strong, ...TABULAR, color: GOLD },
  message: { ...TYPE.body, paddingVertical: SPACE.m },
  // Keeps its place: the line goes as soon as the server has answered.
  saved: { minHeight: TYPE.caption.lineHeight, marginVertical: -SPACE.xs },
  savedText: { ...TYPE.caption, color: GOLD },
});

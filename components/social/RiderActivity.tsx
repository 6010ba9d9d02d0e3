/*
 * Shows what a rider rides: a summary for a chosen period, then the upcoming and the recent rides.
 * The period is kept in the outer component and passed to the summary alone, so the other two
 * sections do not depend on it. The summary loads its data, shows feedback or a notice in its
 * place when there is nothing to draw, and otherwise hands the totals to the figures and the weeks
 * to the bar chart.
 */
import { useCallback, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Card } from '@/components/ui/Card';
import { FitText } from '@/components/ui/FitText';
import { Section } from '@/components/ui/Section';
import { Segments } from '@/components/ui/Segments';
import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { ACTIVITY_PERIODS, type ActivityPeriod } from '@/lib/history/activitySummary';
import { formatFigure } from '@/lib/history/rideFigures';
import { activityDay, summaryCaption } from '@/lib/social/activityTexts';
import { getRiderSummary, type VisibleSummary } from '@/lib/social/riderActivity';
import { useRiderResource } from '@/lib/social/useRiderResource';

import { Feedback, Hidden, type ActivitySectionProps } from './ActivityFeedback';
import { RecentRides } from './RecentRides';
import { Upcoming } from './Upcoming';

/** What a rider rides, as far as the rider shows it. */
export function RiderActivity({ owner, id }: ActivitySectionProps) {
  const [period, setPeriod] = useState<ActivityPeriod>('month');
  return (
    <>
      <Section title="Активность">
        <Segments label="Период" options={ACTIVITY_PERIODS} value={period} onChange={setPeriod} />
        <Summary owner={owner} id={id} period={period} />
      </Section>
      <Upcoming owner={owner} id={id} />
      <RecentRides owner={owner} id={id} />
    </>
  );
}

function Summary({ owner, id, period }: ActivitySectionProps & { period: ActivityPeriod }) {
  // The loader changes its identity only with the owner, the rider or the period, so a new
  // function stands for a new question and a plain render does not make one.
  const load = useCallback(
    (signal: AbortSignal) => getRiderSummary(owner, id, period, { signal }),
    [owner, id, period],
  );
  const { data, error, run } = useRiderResource(owner, load);
  // No data means waiting or failure, and the error handed on tells which. Once there is data, an
  // error beside it is not shown here.
  if (!data) return <Feedback error={error} retry={() => void run()} height={246} />;
  // A hidden summary has to leave before the totals are read, as the check also narrows the type
  // to the visible one.
  if (data.visibility === 'hidden') return <Hidden label="Активность скрыта" />;
  // Totals come in metres and seconds and are turned into kilometres and hours below: 12500 m
  // becomes 12.5, and 5400 s becomes 1.5. With no rides a sentence takes the place of the chart.
  const { totals } = data;
  return (
    <Card>
      <Text style={TYPE.caption}>{summaryCaption(data)}</Text>
      <View style={sheet.figures}>
        <Figure value={totals.rides} label="заездов" />
        <Figure value={totals.distance_m / 1000} label="километров" />
        <Figure value={totals.duration_sec / 3600} label="часов езды" />
      </View>
      {totals.rides > 0 ? (
        <Weeks summary={data} />
      ) : (
        <Text style={TYPE.body}>За этот период пока нет записанных поездок.</Text>
      )}
      <Text style={TYPE.caption}>Синхронизированные поездки VELQ</Text>
    </Card>
  );
}

function Figure({ value, label }: { value: number; label: string }) {
  return (
    <View style={sheet.figure}>
      <FitText style={sheet.value}>{formatFigure(value)}</FitText>
      <Text style={TYPE.caption}>{label}</Text>
    </View>
  );
}

/**
 * Height of the chart and of its tallest bar. The scaling and the style both use it, so a full bar
 * just fills the chart.
 */
const BAR_HEIGHT = 56;

/**
 * Draws a bar for each week, scaled to the longest one. With weeks of 7200 and 3600 seconds the
 * bars are 56 and 28 high. A week of 60 seconds would get 0.47 and is raised to 3 so that it can
 * be seen, while a week without riding gets a faint line of 2.
 */
function Weeks({ summary: { period, weeks, as_of: asOf } }: { summary: VisibleSummary }) {
  // The 1 gives a result for an empty list, where Math.max alone would return -Infinity, and keeps
  // the divisor above zero when no week has any riding.
  const most = Math.max(1, ...weeks.map(({ duration_sec: seconds }) => seconds));
  // Undefined for an empty list, which leaves the left date blank. The first week labels the left
  // end of the chart and the bars keep the order given, so the weeks are expected oldest first.
  const [first] = weeks;
  return (
    <>
      <Text style={TYPE.strong}>
        Часы по неделям{period === 'month' ? '' : ' · последние 12 недель'}
      </Text>
      <View>
        <View style={sheet.chart}>
          {weeks.map(({ start_date: start, duration_sec: seconds }) => (
            <View
              key={start}
              accessible
              accessibilityLabel={`Неделя с ${activityDay(start)}: ${formatFigure(seconds / 3600)} часов`}
              style={sheet.week}
            >
              <View
                style={
                  seconds > 0
                    ? [sheet.bar, { height: Math.max(3, (seconds / most) * BAR_HEIGHT) }]
                    : [sheet.bar, sheet.none]
                }
              />
            </View>
          ))}
        </View>
        <View style={sheet.dates}>
          <Text style={TYPE.caption}>{first ? activityDay(first.start_date) : ''}</Text>
          <Text style={TYPE.caption}>{activityDay(asOf)}</Text>
        </View>
      </View>
    </>
  );
}

const sheet = StyleSheet.create({
  figures: { flexDirection: 'row', gap: SPACE.m },
  figure: { flex: 1 },
  value: { ...TYPE.screen, ...TABULAR },
  chart: { flexDirection: 'row', gap: SPACE.xs, height: BAR_HEIGHT },
  // A month may have begun with a single week.
  week: { flex: 1, maxWidth: 28, justifyContent: 'flex-end' },
  bar: { borderTopLeftRadius: 3, borderTopRightRadius: 3, backgroundColor: COLORS.accent },
  none: { height: 2, opacity: 0.15 },
  dates: { flexDirection: 'row', justifyContent: 'space-between', paddingTop: SPACE.xs },
});

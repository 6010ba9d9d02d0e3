import { useRef } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { ActivityWeek } from '@/lib/history/activitySummary';
import { formatFigure } from '@/lib/history/rideFigures';

const BAR_HEIGHT = 76;
export const CHART_HEIGHT = BAR_HEIGHT + 2 * (TYPE.caption.lineHeight + SPACE.xs);

/** Hours of riding, a bar a week. */
export function ActivityChart({ weeks }: { weeks: readonly ActivityWeek[] }) {
  const scroller = useRef<ScrollView>(null);
  const most = Math.max(1, ...weeks.map(({ hours }) => hours));
  return (
    <ScrollView
      ref={scroller}
      horizontal
      showsHorizontalScrollIndicator={false}
      // This week is what the rider looks for; it stands at the end.
      onContentSizeChange={() => scroller.current?.scrollToEnd({ animated: false })}
      contentContainerStyle={sheet.chart}
    >
      {weeks.map(({ start, hours }) => (
        <View
          key={start.getTime()}
          accessible
          accessibilityLabel={`Неделя с ${start.toLocaleDateString('ru-RU')}: ${formatFigure(hours)} часов езды`}
          style={sheet.week}
        >
          <Text style={sheet.hours}>{formatFigure(hours)}</Text>
          <View style={sheet.track}>
            <View
              style={
                hours > 0
                  ? [sheet.bar, { height: Math.max(3, (hours / most) * BAR_HEIGHT) }]
                  : [sheet.bar, sheet.none]
              }
            />
          </View>
          <Text style={sheet.date}>
            {start.toLocaleDateString('ru-RU', { day: '2-digit', month: '2-digit' })}
          </Text>
        </View>
      ))}
    </ScrollView>
  );
}

const sheet = StyleSheet.create({
  chart: { flexGrow: 1, gap: SPACE.s },
  week: { flexGrow: 1, minWidth: 40, alignItems: 'center', gap: SPACE.xs },
  hours: { ...TYPE.caption, ...TABULAR, color: COLORS.text },
  track: { width: 28, height: BAR_HEIGHT, justifyContent: 'flex-end' },
  bar: { borderTopLeftRadius: 4, borderTopRightRadius: 4, backgroundColor: COLORS.accent },
  none: { height: 1, opacity: 0.2 },
  date: { ...TYPE.caption, ...TABULAR },
});

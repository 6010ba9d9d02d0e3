/*
 * Draws the lines that tell a rider what is being searched and what could not be loaded. Neither
 * component keeps state: props decide which lines appear, and taps go back through callbacks, so a
 * line goes away only when the caller changes its props. One describes the event scope and offers
 * ways to change it, while the other reports failures without replacing the results. They share
 * one style sheet, in which each tappable line is at least TARGET.least high.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

export interface EventContextLineProps {
  /**
   * Both undefined and an empty string give the default summary, since || tests for truth.
   */
  filterSummary?: string;
  areaLabel?: string;
  /**
   * Doesn't decide whether the area is shown: areaLabel alone does, so pass the two together.
   */
  onClearArea?: () => void;
  /**
   * When left out, the link for editing the filters isn't drawn.
   */
  onEditFilters?: () => void;
}

/** Which events are searched, and how to change that. */
export function EventContextLine(props: EventContextLineProps) {
  const { filterSummary, areaLabel, onClearArea, onEditFilters } = props;
  return (
    <View style={sheet.context}>
      <Text style={sheet.summary}>{filterSummary || 'Предстоящие события · Все дисциплины'}</Text>
      {onEditFilters ? (
        <Tap
          accessibilityLabel="Изменить фильтры поиска"
          onPress={onEditFilters}
          style={sheet.target}
        >
          <Text style={sheet.link}>Изменить фильтры</Text>
        </Tap>
      ) : null}
      {areaLabel ? (
        <Tap
          accessibilityLabel="Убрать выбранную территорию"
          onPress={onClearArea}
          style={[sheet.target, sheet.area]}
        >
          <Text style={TYPE.body}>{areaLabel} ×</Text>
        </Tap>
      ) : null}
    </View>
  );
}

interface SearchNoticesProps {
  /**
   * An empty string counts as no error.
   */
  error?: string;
  citiesFailed: boolean;
  onRetryCities: () => void;
  /** A low screen has no room for a long reason. */
  compact: boolean;
}

/** What is missing from the results, while the others stay. */
export function SearchNotices(props: SearchNoticesProps) {
  // Both notices can show at once, the error first. Only the one about towns is a button, because
  // it is the only failure with a retry here.
  const { error, citiesFailed, onRetryCities, compact } = props;
  return (
    <>
      {error ? (
        <View role="alert" accessibilityLiveRegion="polite" style={sheet.notice}>
          <Icon name="alert" size={20} color={COLORS.warning} />
          <Text numberOfLines={compact ? 3 : undefined} style={sheet.noticeText}>
            {`Часть данных недоступна: ${error}`}
          </Text>
        </View>
      ) : null}
      {citiesFailed ? (
        <Tap
          accessibilityLabel="Повторить загрузку городов"
          onPress={onRetryCities}
          style={sheet.notice}
        >
          <Icon name="refresh" size={20} color={COLORS.warning} />
          <Text style={sheet.noticeText}>
            Города не загрузились. Нажмите, чтобы повторить. Остальные результаты доступны.
          </Text>
        </Tap>
      ) : null}
    </>
  );
}

/**
 * flexWrap lets the link and the area label move to the next line on a narrow screen, and
 * flexShrink lets a long summary wrap.
 */
const sheet = StyleSheet.create({
  context: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACE.m },
  summary: { ...TYPE.caption, flexShrink: 1 },
  target: { minHeight: TARGET.least, justifyContent: 'center' },
  link: { ...TYPE.strong, color: COLORS.accent },
  area: {
    paddingHorizontal: SPACE.l,
    borderRadius: RADIUS.pill,
    backgroundColor: COLORS.surfaceLight,
  },
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    minHeight: TARGET.least,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  noticeText: { ...TYPE.body, flex: 1 },
});

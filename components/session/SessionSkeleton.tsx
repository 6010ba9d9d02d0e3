/*
 * Draws grey placeholders in the layout of a ride's result, so that little moves when the real
 * content takes their place. Both skeletons build on ResultColumns: one stands for the heading,
 * figures and map, the other for two cards.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';

import { Skeleton } from '@/components/ui/Skeleton';
import { RADIUS, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { TrackMapSkeleton } from './AnimatedTrackMap';
import { ResultBar, ResultColumns } from './ResultPage';

/** The shape of a result that is still on its way. */
export function SessionSkeleton() {
  // The second column is a single accessible element, so a screen reader meets one busy label
  // there instead of the map placeholder and the spinner. The spinner comes after the placeholder
  // because later siblings are painted on top.
  return (
    <ResultColumns>
      <View style={sheet.part}>
        <ResultBar>
          <View style={sheet.heading}>
            <Skeleton width="52%" height={30} />
            <Skeleton width="76%" height={17} />
          </View>
        </ResultBar>
        <Skeleton width="80%" height={18} />
        <Skeleton height={237} radius={RADIUS.card} />
      </View>
      <View accessible accessibilityLabel="Загружаем заезд" accessibilityState={{ busy: true }}>
        <TrackMapSkeleton />
        <View style={sheet.indicator}>
          <ActivityIndicator size="large" color={COLORS.accent} />
        </View>
      </View>
    </ResultColumns>
  );
}

export function InsightsSkeleton() {
  return (
    <ResultColumns>
      <Skeleton height={320} radius={RADIUS.card} />
      <Skeleton height={260} radius={RADIUS.card} />
    </ResultColumns>
  );
}

const sheet = StyleSheet.create({
  part: { gap: SPACE.m },
  heading: { gap: SPACE.s },
  indicator: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
  },
});

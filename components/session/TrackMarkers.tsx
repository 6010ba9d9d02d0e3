/*
 * Three markers for the map of a ride: its start, its finish and the rider during playback. The
 * first two stay at the point they are given, while the rider's place and speed are worked out
 * from the points and the time on each render. They share the white-rimmed dot of the sheet.
 */
import { StyleSheet, Text, View } from 'react-native';

import { MarkerView } from '@/components/map/MarkerView';
import { Icon } from '@/components/ui/Icon';
import { RADIUS, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { formatRideSpeed } from '@/lib/history/rideFigures';
import { playbackMoment } from '@/lib/session/playback';
import type { TrackPoint } from '@/lib/track/trackPoint';

/**
 * DOT and LABEL also make up the rider's height and its anchor, so the three change together.
 */
const DOT = 20;
const LABEL = 24;

/**
 * The map takes longitude first, the reverse of how the two are usually said. Swapped, the marker
 * would land somewhere else entirely.
 */
export function StartMarker({ lat, lng }: TrackPoint) {
  return (
    <MarkerView coordinate={[lng, lat]} allowOverlap>
      <View accessible accessibilityLabel="Старт" style={[sheet.dot, sheet.start]} />
    </MarkerView>
  );
}

export function FinishMarker({ lat, lng }: TrackPoint) {
  return (
    <MarkerView coordinate={[lng, lat]} allowOverlap>
      <View accessible accessibilityLabel="Финиш" style={[sheet.dot, sheet.finish]}>
        <Icon name="flag" size={14} />
      </View>
    </MarkerView>
  );
}

interface RiderMarkerProps {
  points: readonly TrackPoint[];
  /** Since the first point. */
  timeMs: number;
}

/** Where the rider is at this moment of the playback, and how fast. */
export function RiderMarker({ points, timeMs }: RiderMarkerProps) {
  // The coordinate is used even when isSilent is set; only the speed gives way to the text that
  // there is no GPS.
  const { coordinate, speed, isSilent } = playbackMoment(points, timeMs);
  // The anchor is a share of the marker's height: 10 of 44, about 0.23, which is the centre of the
  // dot. This holds only while the rider's height is fixed, hence the single line and the limit on
  // font scaling in the label.
  return (
    <MarkerView
      coordinate={coordinate}
      // The dot marks the place, not the middle of dot and label.
      anchor={{ x: 0.5, y: DOT / 2 / (DOT + LABEL) }}
      allowOverlap
    >
      <View style={sheet.rider}>
        <View style={[sheet.dot, sheet.accent]} />
        <View style={sheet.label}>
          <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={sheet.text}>
            {isSilent ? 'Нет GPS' : formatRideSpeed(speed)}
          </Text>
        </View>
      </View>
    </MarkerView>
  );
}

/**
 * Dot and label take 20 each of the rider's 44, and space-between leaves the remaining 4 as the
 * gap. The finish overrides the size of the dot, so it must come after it in the style array.
 */
const sheet = StyleSheet.create({
  dot: {
    width: DOT,
    height: DOT,
    borderRadius: DOT / 2,
    borderWidth: 3,
    borderColor: '#FFFFFF',
  },
  start: { backgroundColor: COLORS.success },
  // The flag tells it from the rider, whose colour is close.
  finish: {
    width: 28,
    height: 28,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.danger,
  },
  accent: { backgroundColor: COLORS.accent },
  rider: { height: DOT + LABEL, alignItems: 'center', justifyContent: 'space-between' },
  label: {
    height: LABEL - 4,
    paddingHorizontal: 8,
    borderRadius: RADIUS.pill,
    justifyContent: 'center',
    backgroundColor: '#111111E6',
  },
  text: { ...TYPE.caption, ...TABULAR, fontWeight: '600', color: COLORS.text },
});

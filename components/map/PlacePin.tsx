/*
 * Draws a round pin in a given color, or the accent color, as the content of a point annotation.
 */
import { StyleSheet, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import type { PointAnnotationProps } from './mapProps';
import { PointAnnotation } from './PointAnnotation';

/**
 * Without children, since the pin brings its own.
 */
interface PlacePinProps extends Omit<PointAnnotationProps, 'children'> {
  color?: string;
}

/** Marks the place that somebody has picked. */
export function PlacePin({ color = COLORS.accent, ...point }: PlacePinProps) {
  return (
    <PointAnnotation {...point}>
      <View style={[sheet.pin, { backgroundColor: color }]} />
    </PointAnnotation>
  );
}

/**
 * A radius of half the width makes it a circle; the border leaves 20 of the 28 for the color.
 */
const sheet = StyleSheet.create({
  pin: { width: 28, height: 28, borderRadius: 14, borderWidth: 4, borderColor: COLORS.text },
});

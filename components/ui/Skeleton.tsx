import { useEffect, useState } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import type { DimensionValue, StyleProp, ViewStyle } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { MOTION, RADIUS, SPACE } from './tokens';
import { useReducedMotion } from './useReducedMotion';

interface SkeletonProps {
  width?: DimensionValue;
  height?: number;
  radius?: number;
  style?: StyleProp<ViewStyle>;
}

/** The place of something that is still loading, in its later size. */
export function Skeleton({ width = '100%', height = 16, radius = 6, style }: SkeletonProps) {
  const reduced = useReducedMotion();
  const [glow] = useState(() => new Animated.Value(1));
  useEffect(() => {
    if (reduced !== false) return;
    const half = (toValue: number) =>
      Animated.timing(glow, {
        toValue,
        duration: 700,
        easing: Easing.inOut(Easing.quad),
        useNativeDriver: MOTION.nativeDriver,
        isInteraction: false,
      });
    const loop = Animated.loop(Animated.sequence([half(0.5), half(1)]));
    loop.start();
    return () => {
      loop.stop();
      glow.setValue(1);
    };
  }, [glow, reduced]);
  return (
    <Animated.View
      style={[sheet.piece, { width, height, borderRadius: radius, opacity: glow }, style]}
    />
  );
}

/** Rows of a list that is still loading. */
export function SkeletonRows({ count = 5, picture = 52 }: { count?: number; picture?: number }) {
  return (
    <View accessible accessibilityLabel="Загрузка…" accessibilityState={{ busy: true }}>
      {Array.from({ length: count }, (_, row) => (
        <View key={row} style={sheet.row}>
          <Skeleton width={picture} height={picture} radius={picture / 2} />
          <View style={sheet.lines}>
            <Skeleton width="64%" height={18} />
            <Skeleton width="40%" height={14} />
          </View>
        </View>
      ))}
    </View>
  );
}

/** Cards of a list that is still loading. */
export function SkeletonCards({ count = 3, height = 132 }: { count?: number; height?: number }) {
  return (
    <View
      accessible
      accessibilityLabel="Загрузка…"
      accessibilityState={{ busy: true }}
      style={sheet.cards}
    >
      {Array.from({ length: count }, (_, card) => (
        <Skeleton key={card} height={height} radius={RADIUS.card} />
      ))}
    </View>
  );
}

const sheet = StyleSheet.create({
  piece: { backgroundColor: COLORS.surfaceLight },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.m, paddingVertical: SPACE.m },
  lines: { flex: 1, gap: SPACE.s },
  cards: { gap: SPACE.m },
});

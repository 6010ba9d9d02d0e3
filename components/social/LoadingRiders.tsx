/*
 * Fills the place of a list of riders during its first load with a spinner, a short note and six
 * placeholder rows.
 */
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { SkeletonRows } from '@/components/ui/Skeleton';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/**
 * Brings its own `PAGE` padding, so the lists that use it must not wrap it in another.
 */
export function LoadingRiders() {
  return (
    <View style={PAGE}>
      <View style={sheet.note}>
        <ActivityIndicator color={COLORS.accent} />
        <Text style={TYPE.caption}>Загружаем райдеров…</Text>
      </View>
      <SkeletonRows count={6} picture={50} />
    </View>
  );
}

const sheet = StyleSheet.create({
  note: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s, paddingVertical: SPACE.s },
});

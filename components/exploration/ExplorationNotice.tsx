import { router } from 'expo-router';
import { Pressable, StyleSheet, Text } from 'react-native';

import { OPACITY, SPACE, TARGET, TYPE } from '@/components/ui/tokens';

/** How far the exploration is, under a map that shows it. No areas are computed yet. */
export function ExplorationNotice() {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Открыть паспорт исследователя"
      onPress={() => router.push('/exploration')}
      style={({ pressed }) => [sheet.notice, pressed && { opacity: OPACITY.pressed }]}
    >
      <Text maxFontSizeMultiplier={1.6} style={TYPE.strong}>
        Исследование пока недоступно →
      </Text>
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  notice: { minHeight: TARGET.least, marginHorizontal: SPACE.l, justifyContent: 'center' },
});

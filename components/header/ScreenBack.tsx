import { Pressable, StyleSheet, Text } from 'react-native';

import { OPACITY, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { safeBack } from './safeBack';

/** The way back on screens that draw their own head. */
export function ScreenBack() {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Назад"
      hitSlop={12}
      onPress={safeBack}
      style={({ pressed }) => [sheet.button, pressed && { opacity: OPACITY.pressed }]}
    >
      <Text style={sheet.text}>‹ Назад</Text>
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  button: { alignSelf: 'flex-start' },
  text: { ...TYPE.title, color: COLORS.accent },
});

import { Pressable, StyleSheet, Text } from 'react-native';

import { OPACITY, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { safeBack } from './safeBack';

/** The way back on screens that draw their own head. */
export function ScreenBack() {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Назад"
      onPress={safeBack}
      style={({ pressed }) => [sheet.button, pressed && { opacity: OPACITY.pressed }]}
    >
      <Text style={sheet.text}>‹ Назад</Text>
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  // Higher than its text without moving what stands below.
  button: {
    alignSelf: 'flex-start',
    minHeight: TARGET.least,
    marginVertical: (TYPE.title.lineHeight - TARGET.least) / 2,
    justifyContent: 'center',
  },
  text: { ...TYPE.title, color: COLORS.accent },
});

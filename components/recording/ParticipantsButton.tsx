import { Pressable, StyleSheet, Text } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';

interface ParticipantsButtonProps {
  /** Unknown before the ride has joined them. */
  count?: number;
  onPress: () => void;
}

export function ParticipantsButton({ count, onPress }: ParticipantsButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [sheet.button, pressed && sheet.pressed]}
    >
      <Text maxFontSizeMultiplier={1.2} style={TYPE.strong}>
        {count === undefined ? 'Участники' : `Участники · ${count}`}
      </Text>
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  button: { ...MAP_CONTROL_STYLE, width: undefined, paddingHorizontal: SPACE.m },
  pressed: { opacity: OPACITY.pressed },
});

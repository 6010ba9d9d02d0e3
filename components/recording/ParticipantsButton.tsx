import { StyleSheet, Text } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';

interface ParticipantsButtonProps {
  /** Unknown before the ride has joined them. */
  count?: number;
  onPress: () => void;
}

export function ParticipantsButton({ count, onPress }: ParticipantsButtonProps) {
  return (
    <Tap onPress={onPress} style={sheet.button}>
      <Text maxFontSizeMultiplier={1.2} style={TYPE.strong}>
        {count === undefined ? 'Участники' : `Участники · ${count}`}
      </Text>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  button: { ...MAP_CONTROL_STYLE, width: undefined, paddingHorizontal: SPACE.m },
});

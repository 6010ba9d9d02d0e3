/*
 * Draws a text button in the style of the map controls and adds the number of riders when it is
 * known. Zero counts as known and shows as "· 0"; only undefined drops the number.
 */
import { StyleSheet } from 'react-native';

import { MAP_CONTROL_STYLE } from '@/components/map/mapControlStyle';
import { FitText } from '@/components/ui/FitText';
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
      <FitText maxFontSizeMultiplier={1.2} style={sheet.text}>
        {count === undefined ? 'Участники' : `Участники · ${count}`}
      </FitText>
    </Tap>
  );
}

/**
 * The width is cleared after the spread, so the button takes the width of its text instead of a
 * shared fixed one, and may shrink in a narrow row.
 */
const sheet = StyleSheet.create({
  button: { ...MAP_CONTROL_STYLE, width: undefined, flexShrink: 1, paddingHorizontal: SPACE.m },
  text: { ...TYPE.strong, maxWidth: '100%' },
});

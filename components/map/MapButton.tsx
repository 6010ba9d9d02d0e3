import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY } from '@/components/ui/tokens';
import { useSpokenValue } from '@/components/ui/useSpokenValue';
import { COLORS } from '@/lib/config/palette';

import { MAP_CONTROL_STYLE } from './mapControlStyle';

interface MapButtonProps {
  icon: IconName;
  label: string;
  onPress: () => void;
  /** What assistive technologies read after the label. */
  value?: string;
  /** Under the icon, where that alone wouldn't say it. */
  word?: string;
  /** What it stands for is on. */
  selected?: boolean;
  /** For a button that unfolds something. */
  expanded?: boolean;
  /** What it started still runs: it says so and can't be pressed again. */
  busy?: boolean;
  /** In place of the usual one. */
  color?: string;
  /** By how many degrees the icon is turned. */
  turn?: number;
  style?: StyleProp<ViewStyle>;
}

/** A square button on a map. */
export function MapButton({
  icon,
  label,
  onPress,
  value,
  word,
  selected,
  expanded,
  busy = false,
  color = selected || expanded ? COLORS.accent : COLORS.text,
  turn = 0,
  style,
}: MapButtonProps) {
  const spoken = useSpokenValue(value);
  return (
    <Tap
      accessibilityLabel={label}
      {...spoken.props}
      accessibilityState={{ selected, expanded, busy }}
      aria-pressed={selected}
      aria-expanded={expanded}
      aria-busy={busy}
      disabled={busy}
      onPress={onPress}
      style={({ pressed }) => [
        MAP_CONTROL_STYLE,
        selected && sheet.selected,
        style,
        pressed && sheet.pressed,
      ]}
    >
      {busy ? (
        <ActivityIndicator color={COLORS.accent} />
      ) : (
        <View style={{ transform: [{ rotate: `${turn}deg` }] }}>
          <Icon name={icon} size={word ? 20 : 24} color={color} />
        </View>
      )}
      {word ? (
        <Text maxFontSizeMultiplier={1.2} style={sheet.word}>
          {word}
        </Text>
      ) : null}
      {spoken.text}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  selected: { borderColor: COLORS.accent },
  pressed: { opacity: OPACITY.pressed },
  word: { fontSize: 11, lineHeight: 13, fontWeight: '600', color: COLORS.text },
});

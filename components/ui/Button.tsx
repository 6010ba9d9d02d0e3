import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Icon, type IconName } from './Icon';
import { Tap } from './Tap';
import { OPACITY, RADIUS, SPACE, TARGET, TYPE } from './tokens';
import { unbroken } from './unbroken';

interface ButtonProps {
  title: string;
  onPress: () => void;
  /** `primary` is the one next step of a screen. */
  kind?: 'primary' | 'secondary' | 'accent' | 'danger';
  icon?: IconName;
  /** After the title, for a step onwards. */
  endIcon?: IconName;
  /** The work it started still runs: it says so and can't be pressed again. */
  busy?: boolean;
  disabled?: boolean;
  /** For a button that unfolds something. */
  expanded?: boolean;
  hint?: string;
  /** Where the title changes while it works. */
  accessibilityLabel?: string;
  /** Where there is no room for the largest letters. */
  maxFontSizeMultiplier?: number;
  style?: StyleProp<ViewStyle>;
}

const TEXT_COLOR = {
  primary: COLORS.text,
  secondary: COLORS.text,
  accent: COLORS.accent,
  danger: COLORS.danger,
} as const;

export function Button({
  title,
  onPress,
  kind = 'primary',
  icon,
  endIcon,
  busy = false,
  disabled = false,
  expanded,
  hint,
  accessibilityLabel = title,
  maxFontSizeMultiplier,
  style,
}: ButtonProps) {
  const inert = busy || disabled;
  const color = TEXT_COLOR[kind];
  return (
    <Tap
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={hint}
      accessibilityState={{ busy, expanded }}
      aria-busy={busy}
      aria-expanded={expanded}
      disabled={inert}
      onPress={onPress}
      style={({ pressed }) => [
        sheet.button,
        sheet[kind],
        pressed && sheet.pressed,
        disabled && !busy && sheet.disabled,
        style,
      ]}
    >
      {busy ? (
        <ActivityIndicator color={color} size="small" />
      ) : icon ? (
        <Icon name={icon} color={color} size={20} />
      ) : null}
      <View style={sheet.label}>
        <Text
          maxFontSizeMultiplier={maxFontSizeMultiplier}
          style={[sheet.text, { color }, !!(icon || busy) && sheet.besideIcon]}
        >
          {unbroken(title)}
        </Text>
      </View>
      {endIcon ? <Icon name={endIcon} color={color} size={20} /> : null}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  button: {
    minHeight: 52,
    minWidth: TARGET.least,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
    borderRadius: RADIUS.card,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.s,
  },
  primary: { backgroundColor: COLORS.accent },
  secondary: { borderWidth: 1, borderColor: COLORS.border, backgroundColor: COLORS.surface },
  accent: { borderWidth: 1, borderColor: COLORS.border, backgroundColor: COLORS.surface },
  // Red on a filled grey would be too faint to read.
  danger: { borderWidth: 1, borderColor: COLORS.danger },
  pressed: { opacity: OPACITY.pressed },
  disabled: { opacity: OPACITY.disabled },
  label: { flexShrink: 1 },
  text: { ...TYPE.title, textAlign: 'center' },
  // Two lines in the middle would stand apart from it.
  besideIcon: { textAlign: 'left' },
});

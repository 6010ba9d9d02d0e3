import { Pressable, StyleSheet, type StyleProp, type ViewStyle } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Icon, type IconName } from './Icon';
import { OPACITY, TARGET } from './tokens';

interface IconButtonProps {
  /** Says what the icon alone can't. */
  label: string;
  icon: IconName;
  onPress: () => void;
  disabled?: boolean;
  /** On a disc of its own, where it lies over a picture or a map. */
  raised?: boolean;
  color?: string;
  style?: StyleProp<ViewStyle>;
}

/** A button that is only an icon. */
export function IconButton({
  label,
  icon,
  onPress,
  disabled = false,
  raised = false,
  color,
  style,
}: IconButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityState={{ disabled }}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        sheet.button,
        raised && sheet.raised,
        pressed && sheet.pressed,
        disabled && sheet.disabled,
        style,
      ]}
    >
      <Icon name={icon} color={color} />
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  button: {
    width: TARGET.least,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
  },
  raised: { borderRadius: TARGET.least / 2, backgroundColor: COLORS.surface },
  pressed: { opacity: OPACITY.pressed },
  disabled: { opacity: OPACITY.disabled },
});

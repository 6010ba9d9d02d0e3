import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native';

import { OPACITY } from './tokens';

interface TapProps extends Omit<PressableProps, 'style'> {
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** Whatever can be pressed: it fades under the finger, and while nothing can be done with it. */
export function Tap({ disabled = false, accessibilityState, style, ...props }: TapProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityState={{ ...accessibilityState, disabled }}
      disabled={disabled}
      style={({ pressed }) => [
        style,
        pressed && { opacity: OPACITY.pressed },
        disabled && { opacity: OPACITY.disabled },
      ]}
      {...props}
    />
  );
}

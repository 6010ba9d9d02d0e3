import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native';

import { after } from '@/lib/platform/clock';
import { prolongTap, takeTap } from '@/lib/platform/taps';

import { OPACITY } from './tokens';

export interface TapProps extends Omit<PressableProps, 'style'> {
  disabled?: boolean;
  /** A function draws by itself what fades otherwise. */
  style?: StyleProp<ViewStyle> | ((state: { pressed: boolean }) => StyleProp<ViewStyle>);
  /** For what is pressed again and again, like a stepper. Otherwise a second tap does nothing. */
  quick?: boolean;
  /** For a way back: the page below has its own at the same place, and may be left at once, too. */
  leadsBack?: boolean;
}

/** Whatever can be pressed: it fades under the finger, and while nothing can be done with it. */
export function Tap({
  disabled = false,
  accessibilityState,
  style,
  quick = false,
  leadsBack = false,
  onPress,
  ...props
}: TapProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityState={{ ...accessibilityState, disabled }}
      disabled={disabled}
      onPress={
        onPress &&
        ((event) => {
          if (!takeTap(event, leadsBack) && !quick) return;
          // What the press opens may take long to draw, and only then lies under the finger.
          const endTap = prolongTap();
          onPress(event);
          after(0, endTap);
        })
      }
      style={
        typeof style === 'function'
          ? style
          : ({ pressed }) => [
              style,
              pressed && { opacity: OPACITY.pressed },
              disabled && { opacity: OPACITY.disabled },
            ]
      }
      {...props}
    />
  );
}

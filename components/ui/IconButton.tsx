import { StyleSheet, type StyleProp, type ViewStyle } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Icon, type IconName } from './Icon';
import { Tap, type TapProps } from './Tap';
import { TARGET } from './tokens';

interface IconButtonProps extends Pick<TapProps, 'quick'> {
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
  quick,
  style,
}: IconButtonProps) {
  return (
    <Tap
      accessibilityLabel={label}
      disabled={disabled}
      quick={quick}
      // A quick arrow turns pictures or months.
      leadsBack={icon === 'back' && !quick}
      onPress={onPress}
      style={[sheet.button, raised && sheet.raised, style]}
    >
      <Icon name={icon} color={color} />
    </Tap>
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
});

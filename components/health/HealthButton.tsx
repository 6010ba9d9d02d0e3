/*
 * Draws a text button whose label is both what is seen and what a screen reader says; `secondary`
 * changes the style of the frame and leaves that of the text.
 */
import { Text } from 'react-native';

import { Tap } from '@/components/ui/Tap';

import { healthStyles } from './healthStyles';

interface HealthButtonProps {
  label: string;
  onPress: () => void;
  disabled?: boolean;
  secondary?: boolean;
}

export function HealthButton({
  label,
  onPress,
  disabled = false,
  secondary = false,
}: HealthButtonProps) {
  return (
    <Tap
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={secondary ? healthStyles.secondaryButton : healthStyles.button}
    >
      <Text style={healthStyles.buttonText}>{label}</Text>
    </Tap>
  );
}

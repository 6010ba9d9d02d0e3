import { StyleSheet, Text } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { TYPE } from './tokens';

interface ErrorTextProps {
  /** Nothing is drawn without one. */
  text: string | null | undefined;
  /** Under a field, where it belongs to what stands above. */
  small?: boolean;
  tone?: 'danger' | 'warning';
  /** Read out at once: the rider waits for what has just failed. */
  urgent?: boolean;
}

/** What went wrong, announced when it appears. */
export function ErrorText({
  text,
  small = false,
  tone = 'danger',
  urgent = false,
}: ErrorTextProps) {
  if (!text) return null;
  return (
    <Text
      role="alert"
      accessibilityLiveRegion={urgent ? 'assertive' : 'polite'}
      style={[small ? TYPE.caption : TYPE.body, sheet[tone]]}
    >
      {text}
    </Text>
  );
}

const sheet = StyleSheet.create({
  danger: { color: COLORS.danger },
  warning: { color: COLORS.warning },
});

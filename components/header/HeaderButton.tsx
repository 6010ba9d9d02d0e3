import { StyleSheet } from 'react-native';

import { CountBadge } from '@/components/ui/CountBadge';
import { Icon, type IconName } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { TARGET } from '@/components/ui/tokens';
import { useSpokenValue } from '@/components/ui/useSpokenValue';
import { COLORS } from '@/lib/config/palette';

interface HeaderButtonProps {
  label: string;
  icon: IconName;
  onPress: () => void;
  hint?: string;
  /** What assistive technologies read after the label. */
  value?: string;
  /** How much waits there. */
  count?: number;
  /** What the icon stands for is on. */
  selected?: boolean;
  disabled?: boolean;
}

/** An icon of a header; its touch area is larger than it looks. */
export function HeaderButton({
  label,
  icon,
  onPress,
  hint,
  value,
  count = 0,
  selected,
  disabled = false,
}: HeaderButtonProps) {
  const spoken = useSpokenValue(value);
  return (
    <Tap
      accessibilityLabel={label}
      accessibilityHint={hint}
      {...spoken.props}
      accessibilityState={{ selected }}
      disabled={disabled}
      leadsBack={icon === 'back'}
      onPress={onPress}
      style={({ pressed }) => [sheet.button, (pressed || disabled) && sheet.faint]}
    >
      <Icon name={icon} color={selected ? COLORS.accent : undefined} filled={selected} />
      <CountBadge count={count} style={sheet.badge} />
      {spoken.text}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  // Wide enough for a gloved finger, though it takes less room in the row.
  button: {
    width: TARGET.least,
    height: TARGET.least,
    marginHorizontal: -2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  faint: { opacity: 0.5 },
  badge: { position: 'absolute', top: 4, left: 24 },
});

import { StyleSheet, Text } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface LinkRowProps {
  title: string;
  label?: string;
  /** False where the title ends in one itself. */
  arrow?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

/** A row that leads out of the app. */
export function LinkRow({
  title,
  label = title,
  arrow = true,
  disabled = false,
  onPress,
}: LinkRowProps) {
  return (
    <Tap
      accessibilityRole="link"
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [sheet.row, pressed && { opacity: OPACITY.pressed }]}
    >
      <Text style={sheet.text}>{title}</Text>
      {arrow ? <Icon name="external" size={18} color={COLORS.accent} /> : null}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  row: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
    backgroundColor: COLORS.surface,
  },
  text: { ...TYPE.title, fontWeight: '400', flex: 1 },
});

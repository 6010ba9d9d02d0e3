import { Pressable, StyleSheet, Text, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { COLORS } from '@/lib/config/palette';

interface HeaderButtonProps {
  label: string;
  icon: IconName;
  onPress: () => void;
  hint?: string;
  /** What assistive technologies read after the label. */
  value?: string;
  badge?: string;
  disabled?: boolean;
}

/** An icon of a header; its touch area is larger than it looks. */
export function HeaderButton({
  label,
  icon,
  onPress,
  hint,
  value,
  badge,
  disabled = false,
}: HeaderButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      accessibilityHint={hint}
      accessibilityValue={value === undefined ? undefined : { text: value }}
      accessibilityState={{ disabled }}
      disabled={disabled}
      hitSlop={4}
      onPress={onPress}
      style={({ pressed }) => [sheet.button, (pressed || disabled) && sheet.faint]}
    >
      <Icon name={icon} />
      {badge ? (
        <View style={sheet.badge}>
          <Text allowFontScaling={false} style={sheet.badgeText}>
            {badge}
          </Text>
        </View>
      ) : null}
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  button: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  faint: { opacity: 0.5 },
  badge: {
    position: 'absolute',
    top: 2,
    left: 22,
    minWidth: 18,
    height: 18,
    paddingHorizontal: 4,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.accent,
  },
  badgeText: { fontSize: 11, lineHeight: 14, fontWeight: '600', color: COLORS.background },
});

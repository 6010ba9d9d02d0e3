import { ActivityIndicator, StyleSheet } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, TARGET } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface BookmarkButtonProps {
  /** Given where several stand on one screen. */
  placeName?: string;
  saved: boolean;
  saving: boolean;
  disabled: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

export function BookmarkButton(props: BookmarkButtonProps) {
  const { placeName, saved, saving, disabled, onPress, style } = props;
  const label = saved ? 'Убрать из сохранённых' : 'Сохранить место';
  const inert = saving || disabled;
  return (
    <Tap
      accessibilityLabel={placeName ? `${label}: ${placeName}` : label}
      accessibilityState={{ selected: saved, busy: saving }}
      aria-pressed={saved}
      disabled={inert}
      onPress={onPress}
      style={({ pressed }) => [sheet.button, pressed && { opacity: OPACITY.pressed }, style]}
    >
      {saving ? (
        <ActivityIndicator color={COLORS.accent} size="small" />
      ) : (
        <Icon name="bookmark" color={saved ? COLORS.accent : COLORS.textSecondary} filled={saved} />
      )}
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
});

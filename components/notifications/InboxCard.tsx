import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { OPACITY, RADIUS, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface InboxCardProps {
  /** All that the card says, for a screen reader. */
  label: string;
  artwork: ReactNode;
  children: ReactNode;
  disabled: boolean;
  onPress: () => void;
}

/** The frame of everything that waits for the rider: one large button. */
export function InboxCard({ label, artwork, children, disabled, onPress }: InboxCardProps) {
  return (
    <Tap
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [sheet.card, pressed && sheet.pressed]}
    >
      {artwork}
      <View style={sheet.texts}>{children}</View>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  card: {
    flexDirection: 'row',
    gap: SPACE.m,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  pressed: { opacity: OPACITY.pressed },
  texts: { flex: 1, gap: 2 },
});

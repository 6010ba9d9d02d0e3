import { Pressable, StyleSheet, Text } from 'react-native';

import { OPACITY, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface ChatBannerProps {
  text: string;
  /** Says that something went wrong. */
  urgent?: boolean;
  onPress: () => void;
}

/** News of the chat as a whole, below its header. */
export function ChatBanner({ text, urgent = false, onPress }: ChatBannerProps) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [sheet.banner, pressed && { opacity: OPACITY.pressed }]}
    >
      <Text role={urgent ? 'alert' : undefined} style={urgent ? sheet.error : sheet.news}>
        {text}
      </Text>
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  banner: {
    minHeight: TARGET.least,
    justifyContent: 'center',
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.s,
    backgroundColor: COLORS.surface,
  },
  error: { ...TYPE.body, textAlign: 'center' },
  news: { ...TYPE.strong, textAlign: 'center', color: COLORS.accent },
});

import { StyleSheet, Text } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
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
    <Tap onPress={onPress} style={sheet.banner}>
      <Text role={urgent ? 'alert' : undefined} style={urgent ? sheet.error : sheet.news}>
        {text}
      </Text>
    </Tap>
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

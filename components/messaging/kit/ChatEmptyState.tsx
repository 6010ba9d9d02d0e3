import { StyleSheet, Text } from 'react-native';

import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** Stands in the place of the messages while there are none. */
export function ChatEmptyState({ loading, error }: { loading: boolean; error: boolean }) {
  return (
    <Text accessibilityLiveRegion="polite" style={sheet.text}>
      {loading
        ? 'Загружаем сообщения…'
        : error
          ? 'История пока недоступна'
          : 'Сообщений пока нет. Начните разговор.'}
    </Text>
  );
}

const sheet = StyleSheet.create({
  text: {
    ...TYPE.body,
    padding: SPACE.xl,
    textAlign: 'center',
    color: COLORS.textSecondary,
  },
});

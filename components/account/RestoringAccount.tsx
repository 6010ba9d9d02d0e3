import { StyleSheet, Text, View } from 'react-native';

import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** Shows for a moment, while the profile of the signed-in rider is on its way. */
export function RestoringAccount() {
  return (
    <View style={sheet.screen}>
      <Text accessibilityLiveRegion="polite" style={sheet.text}>
        Восстанавливаем ваш аккаунт…
      </Text>
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: SPACE.xl,
    backgroundColor: COLORS.background,
  },
  text: { ...TYPE.body, color: COLORS.textSecondary, textAlign: 'center' },
});

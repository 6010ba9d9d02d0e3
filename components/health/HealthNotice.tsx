/*
 * Fills a health page that has nothing to show on this device with a title, a heart and one
 * sentence, and leaves only the way back in the header.
 */
import { StyleSheet, Text, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { Icon } from '@/components/ui/Icon';
import { SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { healthStyles } from './healthStyles';

/** A screen that only says where its content is. */
export function HealthNotice({ title, text }: { title: string; text: string }) {
  return (
    <View style={healthStyles.screen}>
      <AppHeader title={title} showBack showActions={false} />
      <View style={[healthStyles.content, sheet.notice]}>
        <Icon name="heart" size={32} color={COLORS.textSecondary} />
        <Text style={[healthStyles.muted, sheet.text]}>{text}</Text>
      </View>
    </View>
  );
}

/**
 * Comes second in the style arrays, so these values win over the same keys in healthStyles.
 */
const sheet = StyleSheet.create({
  notice: { alignItems: 'center', paddingTop: SPACE.xxl },
  text: { textAlign: 'center' },
});

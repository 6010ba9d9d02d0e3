import { StyleSheet, Text, View } from 'react-native';

import { AppHeader } from '@/components/header/AppHeader';
import { Icon } from '@/components/ui/Icon';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** A screen that only says where its content is. */
export function HealthNotice({ title, text }: { title: string; text: string }) {
  return (
    <View style={sheet.screen}>
      <AppHeader title={title} showBack showActions={false} />
      <View style={sheet.content}>
        <Icon name="heart" size={32} color={COLORS.textSecondary} />
        <Text style={sheet.text}>{text}</Text>
      </View>
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, alignItems: 'center', gap: SPACE.m, paddingTop: SPACE.xxl },
  text: { ...TYPE.body, color: COLORS.textSecondary, textAlign: 'center' },
});

/*
 * Tells the rider that the page doesn't exist and offers one way out, a link to the map tab. With
 * `dismissTo` the link goes back to a map that is already in the stack, and otherwise replaces
 * this screen, so it doesn't stay behind.
 */
import { Link, Stack } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

export function NotFoundScreen() {
  return (
    <View style={sheet.screen}>
      <Stack.Screen options={{ title: 'Не найдено' }} />
      <Text accessibilityRole="header" style={sheet.title}>
        Страница не найдена
      </Text>
      <Link href="/(tabs)/map" dismissTo style={sheet.link}>
        На главную
      </Link>
    </View>
  );
}

const sheet = StyleSheet.create({
  screen: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.m,
    padding: SPACE.xl,
    backgroundColor: COLORS.background,
  },
  title: { ...TYPE.section, textAlign: 'center' },
  link: {
    ...TYPE.title,
    minHeight: TARGET.least,
    paddingVertical: SPACE.m,
    color: COLORS.accent,
  },
});

import { router } from 'expo-router';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { OPACITY, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { OPEN_LAND } from './explorationColors';

/** The way from the rider's profile to the passport. */
export function ExplorationEntry() {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Мои исследования"
      onPress={() => router.push('/exploration')}
      style={({ pressed }) => [sheet.card, pressed && sheet.pressed]}
    >
      <View style={sheet.badge}>
        <Icon name="compass" color={OPEN_LAND} />
      </View>
      <View style={sheet.texts}>
        <Text style={TYPE.title}>Мои исследования</Text>
        <Text style={TYPE.caption}>Карта открытых мест, города и достижения</Text>
        <Text style={sheet.open}>Открыть →</Text>
      </View>
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  badge: {
    width: 48,
    height: 48,
    borderRadius: 24,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surfaceLight,
  },
  texts: { flex: 1, gap: SPACE.xs },
  open: { ...TYPE.strong, color: COLORS.accent },
  pressed: { opacity: OPACITY.pressed },
});

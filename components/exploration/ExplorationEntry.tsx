/*
 * Draws a card that pushes the /exploration route when it is tapped. It takes no props and reads
 * no state, so it can stand on a page before any exploration has been loaded.
 */
import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { OPEN_LAND } from './explorationColors';

/** The way from the rider's profile to the passport. */
export function ExplorationEntry() {
  return (
    <Tap
      accessibilityLabel="Мои исследования"
      onPress={() => router.push('/exploration')}
      style={sheet.card}
    >
      <View style={sheet.badge}>
        <Icon name="compass" color={OPEN_LAND} />
      </View>
      <View style={sheet.texts}>
        <Text style={TYPE.title}>Мои исследования</Text>
        <Text style={TYPE.caption}>Карта открытых мест, города и достижения</Text>
        <Text style={sheet.open}>Открыть →</Text>
      </View>
    </Tap>
  );
}

/**
 * The badge is a circle because its radius, 24, is half of its side of 48. The texts take the
 * width that is left beside it, so a long caption wraps inside the card and doesn't run past its
 * edge.
 */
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
});

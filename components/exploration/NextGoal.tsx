/*
 * Shows one badge as a card that is a single button, with its name, progress text and progress
 * bar. Passport chooses the badge and decides what a tap does. While there is no goal yet and data
 * is loading, Passport draws a skeleton of GOAL_HEIGHT in the same spot.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { badgeProgressLabel } from '@/lib/exploration/badges';
import type { ExplorationBadge } from '@/lib/exploration/records';

import { BadgeProgress } from './BadgeProgress';
import { OPEN_LAND } from './explorationColors';

/** Of the card whose badge has a short name. */
export const GOAL_HEIGHT = 123;

/** The badge that is nearest. Opens all of them. */
export function NextGoal({ badge, onPress }: { badge: ExplorationBadge; onPress: () => void }) {
  return (
    <Tap accessibilityLabel={`Следующая цель: ${badge.name}`} onPress={onPress} style={sheet.card}>
      <View style={sheet.row}>
        <Icon name="flag" size={20} color={OPEN_LAND} />
        <Text style={sheet.caption}>СЛЕДУЮЩАЯ ЦЕЛЬ</Text>
      </View>
      <View style={sheet.row}>
        <Text style={sheet.name}>{badge.name}</Text>
        <Icon name="chevron" size={20} color={COLORS.textSecondary} />
      </View>
      <Text style={TYPE.caption}>{badgeProgressLabel(badge)}</Text>
      <BadgeProgress badge={badge} />
    </Tap>
  );
}

/**
 * GOAL_HEIGHT is a plain number that doesn't follow these styles. A change to the gap, padding or
 * text sizes here needs a new value there, or the page jumps when the card replaces its skeleton.
 */
const sheet = StyleSheet.create({
  card: {
    gap: SPACE.s,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  caption: { ...TYPE.caption, letterSpacing: 1, fontWeight: '600' },
  name: { ...TYPE.title, flex: 1 },
});

/*
 * Puts its children on a padded, rounded surface with even gaps between them; a `style` from the
 * caller comes last in the list and so overrides the card's own values.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { StyleProp, ViewStyle } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { RADIUS, SPACE } from './tokens';

export function Card({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  return <View style={[sheet.card, style]}>{children}</View>;
}

const sheet = StyleSheet.create({
  card: {
    padding: SPACE.l,
    gap: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
});

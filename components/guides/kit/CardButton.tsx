import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text } from 'react-native';

import { Card } from '@/components/ui/Card';
import { OPACITY, TYPE } from '@/components/ui/tokens';

interface CardButtonProps {
  title: string;
  onPress: () => void;
  /** Above the title. */
  picture?: ReactNode;
  children?: ReactNode;
}

/** A card that opens what it tells of. */
export function CardButton({ title, onPress, picture, children }: CardButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => pressed && sheet.pressed}
    >
      <Card style={sheet.card}>
        {picture}
        <Text style={TYPE.title}>{title}</Text>
        {children}
      </Card>
    </Pressable>
  );
}

const sheet = StyleSheet.create({
  pressed: { opacity: OPACITY.pressed },
  card: { gap: 6 },
});

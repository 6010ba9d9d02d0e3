/*
 * Wraps a card in a `Tap`, so the whole card is one press target, with the picture, the title and
 * further content from top to bottom.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text } from 'react-native';

import { Card } from '@/components/ui/Card';
import { Tap } from '@/components/ui/Tap';
import { TYPE } from '@/components/ui/tokens';

interface CardButtonProps {
  title: string;
  onPress: () => void;
  /** Above the title. */
  picture?: ReactNode;
  /**
   * Lies inside the press target, so a control placed here would be nested in another one.
   */
  children?: ReactNode;
}

/** A card that opens what it tells of. */
export function CardButton({ title, onPress, picture, children }: CardButtonProps) {
  return (
    <Tap onPress={onPress}>
      <Card style={sheet.card}>
        {picture}
        <Text style={TYPE.title}>{title}</Text>
        {children}
      </Card>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  card: { gap: 6 },
});

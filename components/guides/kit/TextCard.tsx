/*
 * Puts a heading, an optional text and further children into one card, in that order.
 */
import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { Card } from '@/components/ui/Card';
import { TYPE } from '@/components/ui/tokens';

interface TextCardProps {
  title: string;
  /**
   * Left out or empty, it adds no line, so a card may hold only its heading and children.
   */
  text?: string;
  children?: ReactNode;
}

/** Something to know, under its heading. */
export function TextCard({ title, text, children }: TextCardProps) {
  return (
    <Card>
      <Text accessibilityRole="header" style={TYPE.title}>
        {title}
      </Text>
      {text ? <Text style={TYPE.body}>{text}</Text> : null}
      {children}
    </Card>
  );
}

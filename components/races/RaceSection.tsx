/*
 * Lays out a titled block: a heading row with an optional icon, the title and an optional badge,
 * then the children below. It holds no state, and the spacing comes from the sheet.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Icon, type IconName } from '@/components/ui/Icon';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface RaceSectionProps {
  title: string;
  icon?: IconName;
  /** Stands behind the title. */
  badge?: ReactNode;
  children: ReactNode;
}

export function RaceSection({ title, icon, badge, children }: RaceSectionProps) {
  return (
    <View style={sheet.section}>
      <View style={sheet.heading}>
        {icon ? <Icon name={icon} size={20} color={COLORS.textSecondary} /> : null}
        <Text accessibilityRole="header" style={TYPE.section}>
          {title}
        </Text>
        {badge}
      </View>
      {children}
    </View>
  );
}

/**
 * The heading wraps, so a badge with no room beside a long title moves to the next line.
 */
const sheet = StyleSheet.create({
  section: { gap: SPACE.m },
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.s },
});

/*
 * Puts a heading above its children and, if `link` is given, a pressable text in the same row, at
 * the far end.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View, type StyleProp, type ViewStyle } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Tap } from './Tap';
import { SPACE, TARGET, TYPE } from './tokens';

interface SectionProps {
  title: string;
  /** To all of what the section shows a part of. */
  link?: { title: string; accessibilityLabel?: string; onPress: () => void };
  children: ReactNode;
  /**
   * Comes after the section's own style, so it can override the gap.
   */
  style?: StyleProp<ViewStyle>;
}

/** A part of a page under its own heading. */
export function Section({ title, link, children, style }: SectionProps) {
  // Made once for both layouts, so that the heading is the same with a link and without.
  const heading = (
    <Text accessibilityRole="header" style={TYPE.section}>
      {title}
    </Text>
  );
  return (
    <View style={[sheet.section, style]}>
      {link ? (
        <View style={sheet.head}>
          {heading}
          <Tap
            accessibilityRole="link"
            accessibilityLabel={link.accessibilityLabel}
            onPress={link.onPress}
            style={sheet.link}
          >
            <Text style={sheet.linkText}>{link.title}</Text>
          </Tap>
        </View>
      ) : (
        heading
      )}
      {children}
    </View>
  );
}

/**
 * `head` wraps, so a link that does not fit beside a long title goes below it. Only the gap
 * between columns is set, which adds no space between wrapped lines.
 */
const sheet = StyleSheet.create({
  section: { gap: SPACE.m },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: SPACE.m,
  },
  link: { minHeight: TARGET.least, justifyContent: 'center' },
  linkText: { ...TYPE.strong, color: COLORS.accent },
});

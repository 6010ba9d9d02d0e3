/*
 * Folds a section of content under a pressable heading. The heading row stays in place and toggles
 * the open state, which is kept here and not reported to the parent. The summary and the content
 * never show together: one stands for the other.
 */
import { useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Tap } from './Tap';
import { SPACE, TARGET, TYPE } from './tokens';

interface DisclosureProps {
  title: string;
  /** What is inside, in a few words, while it is closed. */
  summary?: string;
  /**
   * Mounted only while open, so any state inside is lost on closing and effects run again on the
   * next opening.
   */
  children: ReactNode;
  defaultOpen?: boolean;
}

/** A part of a page that most riders can pass over. */
export function Disclosure({ title, summary, children, defaultOpen = false }: DisclosureProps) {
  // `defaultOpen` counts on the first render only; changing it later neither opens nor closes the
  // section.
  const [open, setOpen] = useState(defaultOpen);
  return (
    <View style={sheet.section}>
      <Tap
        accessibilityLabel={title}
        accessibilityState={{ expanded: open }}
        aria-expanded={open}
        onPress={() => setOpen(!open)}
        style={sheet.row}
      >
        <View style={sheet.texts}>
          <Text style={TYPE.title}>{title}</Text>
          {!open && summary ? (
            <Text numberOfLines={2} style={TYPE.caption}>
              {summary}
            </Text>
          ) : null}
        </View>
        <Text style={sheet.mark}>{open ? '−' : '+'}</Text>
      </Tap>
      {open ? <View style={sheet.content}>{children}</View> : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  section: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: COLORS.border },
  row: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingVertical: SPACE.m,
  },
  texts: { flex: 1, gap: 2 },
  mark: { ...TYPE.section, color: COLORS.textSecondary },
  content: { gap: SPACE.m, paddingBottom: SPACE.m },
});

/*
 * Frames one thing the composer holds, with a close button at its side. Quotes and points come as
 * title and text, while attached files come as children. The box keeps no state: it goes when the
 * parent, told through `onClose`, stops rendering it.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { IconButton } from '@/components/ui/IconButton';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface ComposerBoxProps {
  /**
   * Missing or empty, it takes no line at all. The same holds for `text`, and both are cut to one
   * line.
   */
  title?: string;
  text?: string;
  children?: ReactNode;
  /**
   * Required, since the button shows only an icon and screen readers need to hear what is being
   * removed.
   */
  closeLabel: string;
  onClose: () => void;
}

/** Something that the next message carries, with a way to take it back. */
export function ComposerBox({ title, text, children, closeLabel, onClose }: ComposerBoxProps) {
  return (
    <View style={sheet.box}>
      <View style={sheet.content}>
        {title ? (
          <Text numberOfLines={1} style={sheet.title}>
            {title}
          </Text>
        ) : null}
        {text ? (
          <Text numberOfLines={1} style={TYPE.body}>
            {text}
          </Text>
        ) : null}
        {children}
      </View>
      <IconButton icon="close" label={closeLabel} onPress={onClose} />
    </View>
  );
}

/**
 * `minWidth: 0` lets the content shrink, so that a long title is cut and doesn't push the close
 * button out.
 */
const sheet = StyleSheet.create({
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  content: { flex: 1, minWidth: 0, gap: 2, paddingVertical: SPACE.s },
  title: { ...TYPE.caption, fontWeight: '600', color: COLORS.accent },
});

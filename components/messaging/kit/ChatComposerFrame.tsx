import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { KeyboardFooter } from '@/components/ui/keyboard';
import { COLUMN, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** Holds the rows of a composer at the lower edge of a chat. */
export function ChatComposerFrame({ children }: { children: ReactNode }) {
  return (
    <KeyboardFooter least={SPACE.s} style={sheet.frame}>
      <View style={sheet.rows}>{children}</View>
    </KeyboardFooter>
  );
}

const sheet = StyleSheet.create({
  frame: {
    paddingTop: 10,
    paddingHorizontal: 10,
    borderTopWidth: 1,
    borderTopColor: COLORS.surfaceLight,
    backgroundColor: COLORS.background,
  },
  rows: { ...COLUMN, gap: SPACE.s },
});

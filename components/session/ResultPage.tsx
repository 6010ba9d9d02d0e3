/*
 * Provides the frame of the ride result: a scrolling page, a pair of columns and a bar with the
 * way back. The page and the columns each read the orientation from `useMapLayout`, so they switch
 * together: one narrow column when upright, a wider page with children side by side in landscape.
 */
import { Children, type ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { safeBack } from '@/components/header/safeBack';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { COLUMN, RADIUS, SCREEN_EDGE, SPACE, TARGET } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { useMapLayout } from '@/lib/map/mapLayout';

interface ResultPageProps {
  /** The rider has begun to use the page. */
  onUse?: () => void;
  children: ReactNode;
}

/**
 * `onUse` is tied to both the first touch and the start of a drag, so a single scroll gesture can
 * call it twice. The callback has to bear being repeated.
 */
export function ResultPage({ onUse, children }: ResultPageProps) {
  const insets = useSafeAreaInsets();
  const { landscape } = useMapLayout();
  return (
    <ScrollView
      style={sheet.page}
      onTouchStart={onUse}
      onScrollBeginDrag={onUse}
      contentContainerStyle={{
        paddingTop: insets.top + SPACE.s,
        paddingBottom: insets.bottom + SPACE.xl,
        paddingLeft: insets.left + SCREEN_EDGE,
        paddingRight: insets.right + SCREEN_EDGE,
      }}
    >
      <View style={[sheet.content, landscape && sheet.wide]}>{children}</View>
    </ScrollView>
  );
}

/** Below each other on an upright screen, side by side on a wide one. */
export function ResultColumns({ children }: { children: ReactNode }) {
  const { landscape } = useMapLayout();
  // Each direct child gets a box of its own, and in landscape the boxes share the row equally. A
  // fragment counts as one child. A null child is still wrapped and would take up a share of the
  // row, so callers should leave out a column rather than pass null.
  return (
    <View style={landscape ? sheet.columns : sheet.column}>
      {Children.map(children, (child) => (
        <View style={landscape && sheet.half}>{child}</View>
      ))}
    </View>
  );
}

/** The way back, which every state of the screen has, and what stands beside it. */
export function ResultBar({ children }: { children?: ReactNode }) {
  // The chevron icon is turned by 180 degrees to point back. Children are optional, and the box
  // beside the button stays even when it is empty.
  return (
    <View style={sheet.bar}>
      <Tap leadsBack accessibilityLabel="Назад" onPress={safeBack} style={sheet.back}>
        <View style={sheet.left}>
          <Icon name="chevron" />
        </View>
      </Tap>
      <View style={sheet.beside}>{children}</View>
    </View>
  );
}

const sheet = StyleSheet.create({
  page: { flex: 1, backgroundColor: COLORS.background },
  content: { ...COLUMN, gap: SPACE.m },
  wide: { maxWidth: 1080 },
  column: { gap: SPACE.m },
  columns: { flexDirection: 'row', gap: SPACE.m },
  half: { flex: 1, minWidth: 0 },
  bar: { flexDirection: 'row', gap: SPACE.m },
  back: {
    width: TARGET.least,
    height: TARGET.least,
    borderRadius: RADIUS.pill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.surface,
  },
  left: { transform: [{ rotate: '180deg' }] },
  beside: { flex: 1, justifyContent: 'center' },
});

import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { Icon } from '@/components/ui/Icon';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { CONTENT_MAX_WIDTH, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { MAP_MODAL_ORIENTATIONS, useMapLayout } from '@/lib/map/mapLayout';

interface RideSheetProps {
  visible: boolean;
  title: string;
  /** The sheet never closes itself. */
  onClose: () => void;
  children: ReactNode;
  /** Stays in view under the body. */
  footer?: ReactNode;
  scroll?: boolean;
  /** Percent of the screen's height, in portrait. */
  maxHeight?: number;
  /** After the sheet has slid out. */
  onDismiss?: () => void;
  /** Another key starts the scrolled body afresh, at its top. */
  contentKey?: string;
}

const ABOVE_SHEET = 20;

/** The sheet of all ride screens: at the bottom, in landscape at the right beside the map. */
export function RideSheet({
  visible,
  title,
  onClose,
  children,
  footer,
  scroll = true,
  maxHeight = 90,
  onDismiss,
  contentKey,
}: RideSheetProps) {
  const { landscape, width } = useMapLayout();
  const insets = useSafeAreaInsets();
  return (
    <OverlayModal
      visible={visible}
      onRequestClose={onClose}
      onDismiss={onDismiss}
      supportedOrientations={[...MAP_MODAL_ORIENTATIONS]}
    >
      <View
        style={[
          sheet.window,
          landscape && sheet.beside,
          { paddingTop: insets.top + (landscape ? 0 : ABOVE_SHEET) },
        ]}
      >
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="Закрыть окно"
          tabIndex={-1}
          onPress={onClose}
          style={StyleSheet.absoluteFill}
        />
        <View
          accessibilityViewIsModal
          aria-modal
          style={[
            sheet.sheet,
            { paddingBottom: Math.max(insets.bottom, SPACE.l) },
            landscape
              ? { width: Math.min(420, width * 0.6), paddingRight: SPACE.l + insets.right }
              : [sheet.below, { maxHeight: `${maxHeight}%` }],
          ]}
        >
          <View style={sheet.heading}>
            <Text accessibilityRole="header" style={sheet.title}>
              {title}
            </Text>
            <Pressable
              accessibilityRole="button"
              accessibilityLabel="Закрыть"
              onPress={onClose}
              style={sheet.close}
            >
              <Icon name="close" />
            </Pressable>
          </View>
          {scroll ? (
            <ScrollView
              key={contentKey}
              keyboardShouldPersistTaps="handled"
              contentContainerStyle={sheet.content}
              style={sheet.body}
            >
              {children}
            </ScrollView>
          ) : (
            children
          )}
          {footer}
        </View>
      </View>
    </OverlayModal>
  );
}

const sheet = StyleSheet.create({
  window: { flex: 1, justifyContent: 'flex-end', alignItems: 'center' },
  beside: { alignItems: 'flex-end' },
  sheet: {
    maxHeight: '100%',
    paddingHorizontal: SPACE.l,
    gap: SPACE.m,
    borderTopLeftRadius: RADIUS.sheet,
    borderTopRightRadius: RADIUS.sheet,
    backgroundColor: COLORS.surface,
  },
  below: { width: '100%', maxWidth: CONTENT_MAX_WIDTH },
  heading: { flexDirection: 'row', alignItems: 'center', paddingTop: SPACE.s },
  title: { ...TYPE.section, flex: 1, fontWeight: '700' },
  close: {
    width: TARGET.least,
    height: TARGET.least,
    marginRight: -SPACE.m,
    alignItems: 'center',
    justifyContent: 'center',
  },
  body: { flexGrow: 0, flexShrink: 1 },
  content: { gap: SPACE.s },
});

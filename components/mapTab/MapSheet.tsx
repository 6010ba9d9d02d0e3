import { useEffect, type ReactNode } from 'react';
import { Keyboard, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { ui } from '@/components/ui/filterStyles';
import { Icon } from '@/components/ui/Icon';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { RADIUS, SPACE } from '@/components/ui/tokens';
import { MAP_MODAL_ORIENTATIONS, useMapLayout } from '@/lib/map/mapLayout';

interface MapSheetProps {
  title: string;
  /** The sheet never closes itself: the caller stops rendering it. */
  onClose: () => void;
  closeLabel?: string;
  backdropLabel?: string;
  children: ReactNode;
  /** The sheet's buttons, always in view. */
  footer?: ReactNode;
  /** Off for a body that scrolls by itself. */
  scroll?: boolean;
}

/** The sheet of the map tab: from below, in landscape beside the map. */
export function MapSheet({
  title,
  onClose,
  closeLabel = `Закрыть ${title.toLocaleLowerCase('ru-RU')}`,
  backdropLabel = 'Закрыть панель карты',
  children,
  footer,
  scroll = true,
}: MapSheetProps) {
  const { landscape, mapPanelWidth, height } = useMapLayout();
  const insets = useSafeAreaInsets();
  useEffect(() => Keyboard.dismiss(), []);
  const place = landscape
    ? [
        sheet.beside,
        {
          top: insets.top,
          width: mapPanelWidth + insets.right,
          paddingRight: insets.right,
        },
      ]
    : { maxHeight: (height - insets.top) * 0.88 };
  return (
    <OverlayModal
      onRequestClose={onClose}
      motion={landscape ? 'fade' : 'slide'}
      supportedOrientations={[...MAP_MODAL_ORIENTATIONS]}
    >
      <View style={ui.modal}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={backdropLabel}
          tabIndex={-1}
          onPress={onClose}
          style={StyleSheet.absoluteFill}
        />
        <View
          accessibilityViewIsModal
          aria-modal
          style={[ui.sheet, { paddingBottom: Math.max(insets.bottom, SPACE.m) }, place]}
        >
          {landscape ? null : <View style={ui.handle} />}
          <View style={ui.heading}>
            <Text accessibilityRole="header" maxFontSizeMultiplier={1.6} style={ui.title}>
              {title}
            </Text>
            <Pressable
              accessibilityRole="button"
              accessibilityLabel={closeLabel}
              onPress={onClose}
              style={ui.icon}
            >
              <Icon name="close" />
            </Pressable>
          </View>
          {scroll ? (
            <ScrollView
              keyboardShouldPersistTaps="handled"
              contentContainerStyle={ui.sheetContent}
              style={landscape ? sheet.tall : sheet.body}
            >
              {children}
            </ScrollView>
          ) : (
            children
          )}
          {footer ? <View style={[ui.footer, sheet.footer]}>{footer}</View> : null}
        </View>
      </View>
    </OverlayModal>
  );
}

const sheet = StyleSheet.create({
  beside: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    borderTopRightRadius: 0,
    borderTopLeftRadius: RADIUS.sheet,
  },
  body: { flexGrow: 0, flexShrink: 1 },
  tall: { flex: 1 },
  // Beside the map there may be room for one button in a row only.
  footer: { flexWrap: 'wrap', rowGap: SPACE.s },
});

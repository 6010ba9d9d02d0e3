import type { ReactNode, Ref } from 'react';
import { Animated, ScrollView, StyleSheet, Text, View } from 'react-native';

import { MAP_MODAL_ORIENTATIONS, useMapLayout } from '@/lib/map/mapLayout';

import { ui } from './filterStyles';
import { Action } from './Action';
import { IconButton } from './IconButton';
import { KeyboardAvoider } from './keyboard';
import { OverlayModal } from './OverlayModal';
import { Tap } from './Tap';
import { RADIUS, SPACE, TYPE } from './tokens';
import { useSwipeDown } from './useSwipeDown';
import { useWindowInsets } from './useWindowInsets';

export interface SheetProps {
  title: string;
  subtitle?: string;
  /** The sheet never closes itself: the caller stops rendering it, or takes `visible` away. */
  onClose: () => void;
  children: ReactNode;
  /** Buttons side by side, always in view under the body. */
  footer?: ReactNode;
  /** Off for a body that scrolls by itself, like a long list. */
  scroll?: boolean;
  /** Another key starts the scrolled body afresh, at its top. */
  contentKey?: string;
  /** To scroll the body from outside. */
  bodyRef?: Ref<ScrollView>;
  /** For a sheet with something to type in. */
  avoidKeyboard?: boolean;
  /** Percent of the screen's height that it may take from below. */
  maxHeight?: number;
  /** How much of the screen stays free above it. */
  above?: number;
  /** In landscape it stands at the right, this wide, so that a map stays in view. */
  beside?: number;
  visible?: boolean;
  /** After it has left the screen. */
  onDismiss?: () => void;
  motion?: 'slide' | 'fade';
  closeLabel?: string;
  /** In place of the cross. */
  closeText?: string;
  backdropLabel?: string;
  /** Off where a touch beside the sheet would end something by mistake. */
  closesBeside?: boolean;
}

/**
 * The one sheet of the app. It closes by its cross, a swipe down, a touch beside it and the way
 * back; render it inside an `OverlayPresence`, so that it can play its exit.
 */
export function Sheet({
  title,
  subtitle,
  onClose,
  children,
  footer,
  scroll = true,
  contentKey,
  bodyRef,
  avoidKeyboard = false,
  maxHeight = 100,
  above = SPACE.l,
  beside,
  visible,
  onDismiss,
  motion,
  closeLabel = `Закрыть: ${title}`,
  closeText,
  backdropLabel = 'Закрыть окно без изменений',
  closesBeside = true,
}: SheetProps) {
  const { landscape, height } = useMapLayout();
  const insets = useWindowInsets();
  const swipe = useSwipeDown(onClose);
  const isBeside = landscape && beside !== undefined;
  const Window = avoidKeyboard ? KeyboardAvoider : View;
  return (
    <OverlayModal
      label={title}
      visible={visible}
      onRequestClose={onClose}
      onDismiss={onDismiss}
      motion={motion}
      supportedOrientations={beside === undefined ? undefined : [...MAP_MODAL_ORIENTATIONS]}
    >
      <Window style={[ui.modal, isBeside ? sheet.atSide : { paddingTop: insets.top + above }]}>
        {closesBeside ? (
          <Tap
            accessibilityLabel={backdropLabel}
            tabIndex={-1}
            onPress={onClose}
            style={StyleSheet.absoluteFill}
          />
        ) : null}
        <Animated.View
          accessibilityViewIsModal
          aria-modal
          style={[
            ui.sheet,
            { paddingBottom: Math.max(insets.bottom, SPACE.m) },
            isBeside
              ? [
                  sheet.beside,
                  {
                    marginTop: insets.top,
                    width: beside + insets.right,
                    paddingRight: insets.right,
                  },
                ]
              : {
                  flexShrink: 1,
                  maxHeight: Math.min((height * maxHeight) / 100, height - insets.top - above),
                  transform: [{ translateY: swipe.offset }],
                },
          ]}
        >
          <View {...(isBeside ? null : swipe.handlers)} style={sheet.head}>
            {isBeside ? null : <View style={ui.handle} />}
            <View style={ui.heading}>
              <View style={sheet.titles}>
                <Text accessibilityRole="header" maxFontSizeMultiplier={1.6} style={ui.title}>
                  {title}
                </Text>
                {subtitle ? <Text style={TYPE.caption}>{subtitle}</Text> : null}
              </View>
              {closeText ? (
                <View style={sheet.closeText}>
                  <Action title={closeText} accessibilityLabel={closeLabel} onPress={onClose} />
                </View>
              ) : (
                <IconButton icon="close" label={closeLabel} onPress={onClose} />
              )}
            </View>
          </View>
          {scroll ? (
            <ScrollView
              key={contentKey}
              ref={bodyRef}
              keyboardShouldPersistTaps="handled"
              contentContainerStyle={ui.sheetContent}
              style={isBeside ? sheet.tall : sheet.body}
            >
              {children}
            </ScrollView>
          ) : (
            children
          )}
          {footer ? <View style={ui.footer}>{footer}</View> : null}
        </Animated.View>
      </Window>
    </OverlayModal>
  );
}

const sheet = StyleSheet.create({
  atSide: { alignItems: 'flex-end' },
  beside: {
    flex: 1,
    maxWidth: undefined,
    borderTopRightRadius: 0,
    borderTopLeftRadius: RADIUS.sheet,
  },
  titles: { flex: 1, paddingVertical: SPACE.xs },
  // A cross reaches further out, so that its lines end with the text below.
  closeText: { marginRight: SPACE.s },
  // The browser neither scrolls nor selects text while a finger pulls the sheet.
  head: { touchAction: 'none', userSelect: 'none' } as object,
  body: { flexGrow: 0, flexShrink: 1 },
  tall: { flex: 1 },
});

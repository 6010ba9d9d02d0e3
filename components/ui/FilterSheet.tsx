import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, Text, View, useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { ui } from './filterStyles';
import { Icon } from './Icon';
import { KeyboardAvoider } from './keyboard';
import { OverlayModal } from './OverlayModal';

export interface FilterSheetProps {
  title: string;
  /** The sheet never closes itself: the caller stops rendering it. */
  onClose: () => void;
  children: ReactNode;
  /** The sheet's buttons, side by side. */
  footer?: ReactNode;
  avoidKeyboard?: boolean;
}

export function FilterSheet({
  title,
  onClose,
  children,
  footer,
  avoidKeyboard = false,
}: FilterSheetProps) {
  const insets = useSafeAreaInsets();
  const { height } = useWindowDimensions();
  const maxHeight = height - insets.top - 16;
  const content = (
    <>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="Закрыть окно без изменений"
        tabIndex={-1}
        onPress={onClose}
        style={StyleSheet.absoluteFill}
      />
      <View
        accessibilityViewIsModal
        aria-modal
        style={[ui.sheet, { maxHeight, paddingBottom: Math.max(insets.bottom, 12) }]}
      >
        <View style={ui.handle} />
        <View style={ui.heading}>
          <Text accessibilityRole="header" style={ui.title}>
            {title}
          </Text>
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={`Закрыть: ${title}`}
            onPress={onClose}
            style={ui.icon}
          >
            <Icon name="close" />
          </Pressable>
        </View>
        <ScrollView
          keyboardShouldPersistTaps="handled"
          contentContainerStyle={ui.sheetContent}
          style={sheet.body}
        >
          {children}
        </ScrollView>
        {footer ? <View style={ui.footer}>{footer}</View> : null}
      </View>
    </>
  );
  return (
    <OverlayModal onRequestClose={onClose}>
      {avoidKeyboard ? (
        <KeyboardAvoider style={ui.modal}>{content}</KeyboardAvoider>
      ) : (
        <View style={ui.modal}>{content}</View>
      )}
    </OverlayModal>
  );
}

const sheet = StyleSheet.create({ body: { flexGrow: 0, flexShrink: 1 } });

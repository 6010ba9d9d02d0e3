import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';

import { KeyboardDoneBar, KeyboardForm } from '@/components/ui/keyboard';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { OPACITY, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface GarageModalProps {
  title: string;
  onClose: () => void;
  /** Something is being saved: the form stays until that has ended. */
  busy: boolean;
  children: ReactNode;
}

/** The window of a form. A touch beside it closes nothing: what was typed would be lost. */
export function GarageModal({ title, onClose, busy, children }: GarageModalProps) {
  const { height } = useWindowDimensions();
  return (
    <OverlayModal
      motion="fade"
      backdropColor="#000b"
      onRequestClose={() => {
        if (!busy) onClose();
      }}
    >
      <View style={sheet.overlay}>
        <View
          accessibilityViewIsModal
          aria-modal
          role="dialog"
          aria-label={title}
          style={[sheet.card, { maxHeight: height * 0.92 }]}
        >
          <View style={sheet.heading}>
            <Text accessibilityRole="header" style={sheet.title}>
              {title}
            </Text>
            <Pressable
              accessibilityRole="button"
              accessibilityState={{ disabled: busy }}
              disabled={busy}
              onPress={onClose}
              style={({ pressed }) => [
                sheet.close,
                pressed && sheet.pressed,
                busy && sheet.disabled,
              ]}
            >
              <Text style={sheet.closeText}>Закрыть</Text>
            </Pressable>
          </View>
          <KeyboardForm style={sheet.body} contentContainerStyle={sheet.content}>
            {children}
          </KeyboardForm>
        </View>
      </View>
      <KeyboardDoneBar />
    </OverlayModal>
  );
}

const sheet = StyleSheet.create({
  overlay: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: SPACE.m },
  card: {
    width: '100%',
    maxWidth: 560,
    borderRadius: RADIUS.sheet,
    backgroundColor: COLORS.surface,
    overflow: 'hidden',
  },
  heading: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingLeft: SPACE.l,
    paddingRight: SPACE.s,
    paddingVertical: SPACE.s,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.border,
  },
  title: { ...TYPE.section, flex: 1 },
  close: { minHeight: TARGET.least, justifyContent: 'center', paddingHorizontal: SPACE.s },
  closeText: { ...TYPE.strong, color: COLORS.accent },
  pressed: { opacity: OPACITY.pressed },
  disabled: { opacity: OPACITY.disabled },
  body: { flexGrow: 0, flexShrink: 1 },
  content: { padding: SPACE.l, gap: SPACE.l },
});

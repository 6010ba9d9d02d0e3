import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { KeyboardDoneBar, KeyboardForm } from '@/components/ui/keyboard';
import { OverlayModal } from '@/components/ui/OverlayModal';
import { SPACE, TARGET } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { GarageButton } from './GarageButton';
import { garageStyles } from './garageStyles';

interface GarageModalProps {
  title: string;
  onClose: () => void;
  /** Something is being saved: the form stays until that has ended. */
  busy: boolean;
  children: ReactNode;
}

/** The window of a form. A touch beside it closes nothing: what was typed would be lost. */
export function GarageModal({ title, onClose, busy, children }: GarageModalProps) {
  return (
    <OverlayModal
      label={title}
      motion="fade"
      backdropColor="#000b"
      onRequestClose={() => {
        if (!busy) onClose();
      }}
    >
      <View style={garageStyles.overlay}>
        <View accessibilityViewIsModal style={garageStyles.modal}>
          <View style={sheet.heading}>
            <Text accessibilityRole="header" style={[garageStyles.title, sheet.title]}>
              {title}
            </Text>
            <GarageButton
              title="Закрыть"
              secondary
              disabled={busy}
              onPress={onClose}
              style={sheet.close}
            />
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
  heading: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingLeft: SPACE.l,
    paddingRight: SPACE.s,
    paddingVertical: SPACE.m,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.border,
  },
  title: { flex: 1 },
  close: { minHeight: TARGET.least, paddingHorizontal: SPACE.m, paddingVertical: SPACE.s },
  body: { flexGrow: 0, flexShrink: 1 },
  content: { padding: SPACE.l, gap: SPACE.l },
});

import { StyleSheet, Text } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { safeBack } from './safeBack';

/** The way back on screens that draw their own head. */
export function ScreenBack() {
  return (
    <Tap leadsBack accessibilityLabel="Назад" onPress={safeBack} style={sheet.button}>
      <Text style={sheet.text}>‹ Назад</Text>
    </Tap>
  );
}

const sheet = StyleSheet.create({
  // Higher than its text without moving what stands below.
  button: {
    alignSelf: 'flex-start',
    minHeight: TARGET.least,
    marginVertical: (TYPE.title.lineHeight - TARGET.least) / 2,
    justifyContent: 'center',
  },
  text: { ...TYPE.title, color: COLORS.accent },
});

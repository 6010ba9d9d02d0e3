import { StyleSheet } from 'react-native';

import { styles } from '@/components/ui/accountStyles';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** What the garage's screens and forms have in common. */
export const garageStyles = StyleSheet.create({
  screen: styles.screen,
  content: styles.content,
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  title: { ...TYPE.section, fontSize: 23, lineHeight: 29, fontWeight: '800' },
  overlay: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: SPACE.m },
  modal: {
    width: '100%',
    maxWidth: 560,
    maxHeight: '92%',
    borderRadius: RADIUS.sheet,
    backgroundColor: COLORS.surface,
    overflow: 'hidden',
  },
});

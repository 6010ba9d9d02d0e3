import { StyleSheet } from 'react-native';

import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** The forms that a new rider fills in. */
export const form = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: {
    flexGrow: 1,
    width: '100%',
    maxWidth: 480,
    alignSelf: 'center',
    paddingHorizontal: SPACE.l,
    gap: SPACE.l,
  },
  mark: { ...TYPE.section, fontStyle: 'italic', fontWeight: '900' },
  title: { ...TYPE.screen },
  text: { ...TYPE.body, color: COLORS.textSecondary },
  label: { ...TYPE.strong },
});

import { StyleSheet } from 'react-native';

import { PAGE, SPACE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/** A page of club people: its header, and the rows below. */
export const clubList = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, paddingVertical: SPACE.l },
  header: { gap: SPACE.m, paddingBottom: SPACE.m },
});

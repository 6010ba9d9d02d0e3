import { StyleSheet } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { COLUMN, INPUT, RADIUS, SPACE, TARGET, TYPE } from './tokens';

/** The look of screens that belong to the signed-in account. */
export const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: {
    ...COLUMN,
    padding: SPACE.l,
    gap: SPACE.m,
  },
  card: {
    padding: SPACE.l,
    gap: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  text: { ...TYPE.body },
  detail: { ...TYPE.caption },
  link: { ...TYPE.title, color: COLORS.accent },
  error: { ...TYPE.body, color: COLORS.danger },
  button: {
    minHeight: 52,
    paddingHorizontal: SPACE.l,
    paddingVertical: SPACE.m,
    borderRadius: RADIUS.card,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLORS.accent,
  },
  input: { ...INPUT },
  row: {
    minHeight: TARGET.least,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
  },
});

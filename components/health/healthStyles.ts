/*
 * Builds the shared style sheet for the workout screens from the app's design tokens and palette.
 * Text entries mostly reuse the token objects unchanged, while both button entries spread one
 * common base and differ only in fill and border. A token change therefore reaches these screens
 * without an edit here.
 */
import { StyleSheet } from 'react-native';

import { INPUT, PAGE, RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/**
 * Spread into both button styles so that they keep one size and shape. It has no colour, so a new
 * variant must bring its own background.
 */
const BUTTON = {
  minHeight: 52,
  alignItems: 'center',
  justifyContent: 'center',
  padding: SPACE.m,
  borderRadius: RADIUS.card,
} as const;

/** The look of all screens about workouts. */
export const healthStyles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLORS.background },
  content: { ...PAGE, gap: SPACE.m, paddingTop: SPACE.m },
  card: {
    gap: SPACE.m,
    padding: SPACE.l,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  title: TYPE.title,
  text: TYPE.body,
  muted: TYPE.caption,
  error: { ...TYPE.body, color: COLORS.danger },
  button: { ...BUTTON, backgroundColor: COLORS.accent },
  secondaryButton: {
    ...BUTTON,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  buttonText: { ...TYPE.title, textAlign: 'center' },
  /** A workout to tick. */
  row: {
    gap: SPACE.xs,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.border,
  },
  input: INPUT,
});

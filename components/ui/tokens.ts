import { Platform, type TextStyle, type ViewStyle } from 'react-native';

import { COLORS } from '@/lib/config/palette';

/* What makes all screens one family. Colours come from `COLORS`. */

export const SPACE = { xs: 4, s: 8, m: 12, l: 16, xl: 24, xxl: 32 } as const;

/** Distance of content to the screen's side edges. */
export const SCREEN_EDGE = SPACE.l;

/** Forms and lists stay readable on a wide screen. */
export const CONTENT_MAX_WIDTH = 640;

/** The column that holds what a page shows … */
export const COLUMN = {
  width: '100%',
  maxWidth: CONTENT_MAX_WIDTH,
  alignSelf: 'center',
} as const satisfies ViewStyle;

/** … and the same with air at the sides. */
export const PAGE = { ...COLUMN, paddingHorizontal: SCREEN_EDGE } as const satisfies ViewStyle;

/** Lies under what is chosen, within a border in the accent colour. */
export const ACCENT_TINT = '#35271F';

export const RADIUS = { small: 8, card: 14, sheet: 24, pill: 999 } as const;

/** The least size of what a gloved finger must hit; `ride` while the motorcycle moves. */
export const TARGET = { least: 48, ride: 64 } as const;

export const TYPE = {
  caption: { fontSize: 13, lineHeight: 18, fontWeight: '400', color: COLORS.textSecondary },
  body: { fontSize: 15, lineHeight: 21, fontWeight: '400', color: COLORS.text },
  strong: { fontSize: 15, lineHeight: 21, fontWeight: '600', color: COLORS.text },
  title: { fontSize: 17, lineHeight: 23, fontWeight: '600', color: COLORS.text },
  section: { fontSize: 20, lineHeight: 26, fontWeight: '600', color: COLORS.text },
  screen: { fontSize: 28, lineHeight: 34, fontWeight: '600', color: COLORS.text },
} as const satisfies Record<string, TextStyle>;

/** A box to type in; give it the colour of a surface that stands out from what lies below. */
export const INPUT = {
  ...TYPE.title,
  fontWeight: '400',
  lineHeight: undefined,
  minHeight: 52,
  paddingHorizontal: SPACE.l,
  paddingVertical: SPACE.m,
  borderRadius: RADIUS.card,
  borderWidth: 1,
  borderColor: COLORS.border,
  backgroundColor: COLORS.surface,
} as const satisfies TextStyle;

/** Digits of one width, so that running figures don't jump. */
export const TABULAR: TextStyle = { fontVariant: ['tabular-nums'] };

export const MOTION = {
  enterMs: 260,
  leaveMs: 200,
  /** The browser has no native animation driver. */
  nativeDriver: Platform.OS !== 'web',
} as const;

/** How a control shows that it is pressed, or can't be used now. */
export const OPACITY = { pressed: 0.6, disabled: 0.45 } as const;

import { StyleSheet } from 'react-native';

import { OPACITY, RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

import { CHAT_COLORS } from '../kit/chatStyles';

/** Each kind has its size before it loads, so that the chat never jumps. */
export const media = StyleSheet.create({
  photo: {
    width: 260,
    maxWidth: '100%',
    height: 190,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.card,
    overflow: 'hidden',
    backgroundColor: CHAT_COLORS.inset,
  },
  strip: {
    width: 260,
    maxWidth: '100%',
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    paddingHorizontal: SPACE.s,
    paddingVertical: SPACE.s,
    borderRadius: RADIUS.card,
    backgroundColor: CHAT_COLORS.inset,
  },
  disc: {
    width: TARGET.least,
    height: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: TARGET.least / 2,
    backgroundColor: COLORS.accent,
  },
  note: { ...TYPE.body, padding: SPACE.m, textAlign: 'center' },
  pressed: { opacity: OPACITY.pressed },
});

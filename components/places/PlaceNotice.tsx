/*
 * Shows a warning card with an icon, a message and, if the caller offers one, an action below the
 * text. The polite live region lets a screen reader on Android announce a changed message without
 * cutting off what it is saying.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

/**
 * The action appears only when both `actionLabel` and `onAction` are given. A caller may thus pass
 * a fixed label and leave out the handler when there is nothing to repeat.
 */
interface PlaceNoticeProps {
  message: string;
  actionLabel?: string;
  onAction?: () => void;
}

/** Something went wrong: in whole sentences, so what helps stands below them. */
export function PlaceNotice({ message, actionLabel, onAction }: PlaceNoticeProps) {
  return (
    <View accessibilityLiveRegion="polite" style={sheet.notice}>
      <Icon name="info" size={20} color={COLORS.warning} />
      <View style={sheet.content}>
        <Text style={sheet.text}>{message}</Text>
        {actionLabel && onAction ? (
          <Tap onPress={onAction} style={sheet.action}>
            <Text style={sheet.actionText}>{actionLabel}</Text>
          </Tap>
        ) : null}
      </View>
    </View>
  );
}

/**
 * The card has no bottom padding of its own: the text brings `SPACE.m` below itself, which closes
 * the card when no action follows. The action takes the same amount back with its negative margin,
 * so its tall tap area starts right under the words. Change both values together.
 */
const sheet = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    gap: SPACE.m,
    paddingHorizontal: SPACE.l,
    paddingTop: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  content: { flex: 1 },
  text: { ...TYPE.body, paddingBottom: SPACE.m },
  action: {
    minHeight: TARGET.least,
    marginTop: -SPACE.m,
    justifyContent: 'center',
    alignSelf: 'flex-start',
  },
  actionText: { ...TYPE.strong, color: COLORS.warning },
});

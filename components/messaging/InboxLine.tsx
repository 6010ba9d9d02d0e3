/*
 * Draws one chat row from ready strings and an avatar element, so the wording is up to the caller.
 * The unread count drives the spoken label, the colour of the preview and the badge together.
 */
import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { CountBadge } from '@/components/ui/CountBadge';
import { Tap } from '@/components/ui/Tap';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface InboxLineProps {
  avatar: ReactNode;
  title: string;
  text: string;
  date?: string;
  /**
   * Left out, it counts as 0: the preview keeps its secondary colour and the spoken label is the
   * bare title. With 3, the label ends in "непрочитанных 3".
   */
  unread?: number;
  onPress: () => void;
}

/** One chat in the list of all. */
export function InboxLine({ avatar, title, text, date, unread = 0, onPress }: InboxLineProps) {
  return (
    <Tap
      accessibilityLabel={unread > 0 ? `${title}, непрочитанных ${unread}` : title}
      onPress={onPress}
      style={sheet.line}
    >
      {avatar}
      <View style={sheet.texts}>
        <View style={sheet.row}>
          <Text numberOfLines={1} style={sheet.title}>
            {title}
          </Text>
          {date ? <Text style={TYPE.caption}>{date}</Text> : null}
        </View>
        <View style={sheet.row}>
          <Text numberOfLines={1} style={[sheet.text, unread > 0 && sheet.news]}>
            {text}
          </Text>
          <CountBadge count={unread} />
        </View>
      </View>
    </Tap>
  );
}

/**
 * Title and preview take the spare width with `flex: 1`, so a long one is cut to a single line
 * instead of pushing out the date or the badge.
 */
const sheet = StyleSheet.create({
  line: { minHeight: 72, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACE.s },
  title: { ...TYPE.title, flex: 1 },
  text: { ...TYPE.body, flex: 1, color: COLORS.textSecondary },
  news: { color: COLORS.text },
});

import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { Avatar } from './Avatar';
import { OPACITY, SPACE, TYPE } from './tokens';

interface PersonRowProps {
  name: string;
  photo?: string | null;
  detail?: string | null;
  onPress: () => void;
  label?: string;
  /** What can be done with this person, at the end of the row. */
  children?: ReactNode;
}

/** One of several people, with buttons of their own beside the name. */
export function PersonRow({
  name,
  photo,
  detail,
  onPress,
  label = `Открыть профиль: ${name}`,
  children,
}: PersonRowProps) {
  return (
    <View style={sheet.row}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={label}
        accessibilityHint={detail ?? undefined}
        onPress={onPress}
        style={({ pressed }) => [sheet.person, pressed && { opacity: OPACITY.pressed }]}
      >
        <Avatar uri={photo} name={name} size={44} />
        <View style={sheet.texts}>
          <Text numberOfLines={2} style={TYPE.strong}>
            {name}
          </Text>
          {detail ? <Text style={TYPE.caption}>{detail}</Text> : null}
        </View>
      </Pressable>
      {children ? <View style={sheet.actions}>{children}</View> : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACE.s },
  // Long enough for a name; buttons that leave less room go below it.
  person: {
    flexGrow: 1,
    flexShrink: 1,
    flexBasis: 180,
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
  },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s, marginLeft: 'auto' },
  texts: { flex: 1, gap: 2 },
});

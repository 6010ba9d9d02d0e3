import { StyleSheet, Text, View } from 'react-native';

import { Tap } from '@/components/ui/Tap';
import { ACCENT_TINT, OPACITY, RADIUS, SPACE, TABULAR, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface ReactionPillsProps {
  reactions: readonly { emoji: string; userIds: readonly string[] }[];
  ownId: string;
  /** Without it they can only be looked at. */
  onPress?: (emoji: string) => void;
}

/** What others, and oneself, think of a message. */
export function ReactionPills({ reactions, ownId, onPress }: ReactionPillsProps) {
  return (
    <View style={sheet.row}>
      {reactions.map(({ emoji, userIds }) => {
        const isOwn = userIds.includes(ownId);
        return (
          <Tap
            key={emoji}
            accessibilityLabel={`Реакция ${emoji}, ${userIds.length}`}
            accessibilityState={{ selected: isOwn }}
            disabled={!onPress}
            hitSlop={{ top: 4, bottom: 12 }}
            onPress={() => onPress?.(emoji)}
            style={({ pressed }) => [
              sheet.pill,
              isOwn && sheet.own,
              pressed && { opacity: OPACITY.pressed },
            ]}
          >
            <Text style={sheet.emoji}>{emoji}</Text>
            {userIds.length > 1 ? <Text style={sheet.count}>{userIds.length}</Text> : null}
          </Tap>
        );
      })}
    </View>
  );
}

const sheet = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.xs, marginTop: SPACE.xs },
  pill: {
    minHeight: 30,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.xs,
    paddingHorizontal: 10,
    borderRadius: RADIUS.pill,
    borderWidth: 1,
    borderColor: COLORS.border,
    backgroundColor: COLORS.surface,
  },
  own: { borderColor: COLORS.accent, backgroundColor: ACCENT_TINT },
  emoji: { fontSize: 16, lineHeight: 22, color: COLORS.text },
  count: { ...TYPE.caption, ...TABULAR, color: COLORS.text },
});

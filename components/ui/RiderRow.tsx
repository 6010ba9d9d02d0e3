/*
 * Draws a rider as one pressable row that works in two ways, depending on whether `selected` is
 * given. Without it the row ends in a chevron; with it, in a round mark that shows "✓" or "+". The
 * row keeps no state: a press only calls `onPress`, and the mark changes when the caller passes a
 * new value.
 */
import { StyleSheet, Text, View } from 'react-native';

import { COLORS } from '@/lib/config/palette';

import { Avatar } from './Avatar';
import { Icon } from './Icon';
import { Tap } from './Tap';
import { RADIUS, SPACE, TYPE } from './tokens';

export interface RiderRowProps {
  rider: { name: string; avatar_url?: string | null };
  /**
   * An empty string leaves the line out.
   */
  detail: string;
  onPress: () => void;
  /** Given, the row picks a rider instead of opening the profile. */
  selected?: boolean;
  disabled?: boolean;
  /**
   * The default speaks of opening the profile, so a row that picks needs its own.
   */
  label?: string;
}

export function RiderRow({
  rider,
  detail,
  onPress,
  selected,
  disabled = false,
  label = `Открыть профиль: ${rider.name}`,
}: RiderRowProps) {
  // `false` has to count as given: it is a rider who can be picked but is not yet.
  const picks = selected !== undefined;
  return (
    <Tap
      accessibilityLabel={label}
      accessibilityState={{ selected }}
      aria-pressed={selected}
      disabled={disabled}
      onPress={onPress}
      style={[sheet.row, selected && sheet.selected]}
    >
      <Avatar uri={rider.avatar_url} name={rider.name} size={52} />
      <View style={sheet.texts}>
        <Text numberOfLines={2} style={TYPE.title}>
          {rider.name}
        </Text>
        {detail ? <Text style={TYPE.caption}>{detail}</Text> : null}
      </View>
      {picks ? (
        <View style={[sheet.mark, selected && sheet.markSelected]}>
          <Text style={TYPE.title}>{selected ? '✓' : '+'}</Text>
        </View>
      ) : (
        <Icon name="chevron" size={20} color={COLORS.textSecondary} />
      )}
    </Tap>
  );
}

/**
 * The border is there from the start in the colour of the surface, so selecting recolours it and
 * moves nothing.
 */
const sheet = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    minHeight: 76,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    borderWidth: 1,
    borderColor: COLORS.surface,
    backgroundColor: COLORS.surface,
  },
  selected: { borderColor: COLORS.accent },
  texts: { flex: 1, gap: 2 },
  mark: {
    width: 32,
    height: 32,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: COLORS.textSecondary,
    alignItems: 'center',
    justifyContent: 'center',
  },
  markSelected: { borderColor: COLORS.accent, backgroundColor: COLORS.accent },
});

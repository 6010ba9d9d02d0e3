/*
 * Draws a rider's row in one of two modes, set by whether selected is given. Without it a press is
 * announced as opening the profile; with it the row acts as a toggle with a check mark. What a
 * press really does is up to onPress, and the row keeps no selection itself.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TARGET, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';

interface ClubMemberRowProps {
  person: { name: string; avatar_url?: string | null };
  /**
   * A second line under the name, also used as the accessibility hint; when empty, the line is
   * left out.
   */
  detail?: string;
  onPress: () => void;
  /** Given, the row picks a rider instead of opening the profile. */
  selected?: boolean;
  /** Opens what can be done with the rider. */
  onMenu?: () => void;
  /**
   * Blocks both the row and its menu button.
   */
  disabled?: boolean;
}

/** One rider of a club, or one who may become a member. */
export function ClubMemberRow({
  person,
  detail,
  onPress,
  selected,
  onMenu,
  disabled = false,
}: ClubMemberRowProps) {
  // Compared with undefined because false is a meaningful value: a rider who can be picked but
  // isn't yet. Testing for truth would turn such a row back into a profile link.
  const picks = selected !== undefined;
  // With selected true the label starts with «Убрать», with false «Выбрать», and without it
  // «Открыть профиль».
  const action = picks ? (selected ? 'Убрать' : 'Выбрать') : 'Открыть профиль';
  // The menu button sits beside the pressable person, not inside it, so opening the menu doesn't
  // also trigger onPress.
  return (
    <View style={sheet.row}>
      <Tap
        accessibilityLabel={`${action}: ${person.name}`}
        accessibilityHint={detail}
        accessibilityState={picks ? { selected } : undefined}
        aria-pressed={selected}
        disabled={disabled}
        onPress={onPress}
        style={sheet.person}
      >
        <Avatar asWritten uri={person.avatar_url} name={person.name} size={44} />
        <View style={sheet.texts}>
          <Text numberOfLines={1} style={TYPE.strong}>
            {person.name}
          </Text>
          {detail ? (
            <Text numberOfLines={1} style={TYPE.caption}>
              {detail}
            </Text>
          ) : null}
        </View>
        {picks ? (
          <View style={[sheet.mark, selected && sheet.marked]}>
            {selected ? <Icon name="check" size={16} color={COLORS.text} /> : null}
          </View>
        ) : null}
      </Tap>
      {onMenu ? (
        <Tap
          accessibilityLabel={`Действия: ${person.name}`}
          disabled={disabled}
          onPress={onMenu}
          style={({ pressed }) => [sheet.menu, pressed && { opacity: OPACITY.pressed }]}
        >
          <Text style={TYPE.section}>⋯</Text>
        </Tap>
      ) : null}
    </View>
  );
}

/**
 * The mark's radius of 13 is half its side of 26, which makes it a circle.
 */
const sheet = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: COLORS.border,
  },
  person: {
    flex: 1,
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
  },
  texts: { flex: 1, gap: 2 },
  mark: {
    width: 26,
    height: 26,
    borderRadius: 13,
    borderWidth: 1,
    borderColor: COLORS.border,
    alignItems: 'center',
    justifyContent: 'center',
  },
  marked: { borderColor: COLORS.accent, backgroundColor: COLORS.accent },
  menu: {
    minWidth: TARGET.least,
    minHeight: TARGET.least,
    alignItems: 'center',
    justifyContent: 'center',
  },
});

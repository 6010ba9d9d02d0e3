/*
 * Lays out one group member: avatar, name, a status split over two lines, and an arrow when the
 * row can be pressed. Whether onPress is given decides everything interactive together: role,
 * spoken label and hint, the disabled state and the arrow.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import type { GroupMember } from '@/lib/recording/groups';

interface ParticipantRowProps {
  member: GroupMember;
  isSelf: boolean;
  /** What the member does, and in the last place whether the position shows. */
  status: string;
  /** Shows the member on the map; absent when there is nothing to see. */
  onPress?: () => void;
}

export function ParticipantRow({ member, isSelf, status, onPress }: ParticipantRowProps) {
  // Splits the status so that its last part gets a line of its own: "A · B · C" shows "A · B"
  // above "C". A status without the separator leaves the upper line empty and stands whole in the
  // lower one.
  const parts = status.split(' · ');
  // Takes the last part out of the array too, so the join below doesn't repeat it.
  const position = parts.pop();
  return (
    <Tap
      accessibilityRole={onPress ? 'button' : undefined}
      accessibilityLabel={onPress && `Показать на карте: ${member.name}`}
      accessibilityHint={onPress && status}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [sheet.row, pressed && sheet.pressed]}
    >
      <Avatar name={member.name} size={44} initials={1} />
      <View style={sheet.texts}>
        <Text numberOfLines={2} style={TYPE.strong}>
          {member.name}
          {isSelf ? ' · Вы' : ''}
        </Text>
        <Text style={TYPE.caption}>{parts.join(' · ')}</Text>
        <Text style={TYPE.caption}>{position}</Text>
      </View>
      {onPress ? <Icon name="outward" size={20} color={COLORS.accent} /> : null}
    </Tap>
  );
}

const sheet = StyleSheet.create({
  row: { minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1 },
  pressed: { opacity: OPACITY.pressed },
});

/*
 * Draws one person as a checkbox row in a choice of riders to invite. The row keeps no state: the
 * caller says whether it is chosen and reacts to the press. A status text takes the place of both
 * the subtitle and the check box, so such a row reads as a fact and not as a choice.
 */
import { StyleSheet, Text, View } from 'react-native';

import { Avatar } from '@/components/ui/Avatar';
import { ui } from '@/components/ui/filterStyles';
import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { OPACITY, SPACE, TYPE } from '@/components/ui/tokens';
import type { ClubPerson } from '@/lib/clubs/clubPeople';
import { COLORS } from '@/lib/config/palette';
import { GOES } from '@/lib/events/inviteCandidates';

interface InviteRowProps {
  person: ClubPerson;
  /** Why the rider can't be invited. */
  status?: string;
  chosen: boolean;
  /**
   * Only this stops presses; a status alone doesn't. The row is dimmed just when it is disabled
   * without a status, so that a status stays easy to read.
   */
  disabled: boolean;
  onPress: () => void;
}

export function InviteRow({ person, status, chosen, disabled, onPress }: InviteRowProps) {
  // Without a status the club id picks the subtitle: with one the person is called a club member,
  // otherwise a friend.
  const { name, avatar_url: photo, club_id: club } = person;
  return (
    <Tap
      accessibilityRole="checkbox"
      accessibilityLabel={status ? `${name} · ${status}` : name}
      accessibilityState={{ checked: chosen }}
      aria-checked={chosen}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        sheet.row,
        pressed && { opacity: OPACITY.pressed },
        disabled && !status && ui.disabled,
      ]}
    >
      <Avatar uri={photo} name={name} size={44} />
      <View style={sheet.texts}>
        <Text numberOfLines={2} style={TYPE.strong}>
          {name}
        </Text>
        <Text style={[TYPE.caption, status === GOES && { color: COLORS.success }]}>
          {status ?? (club ? 'Участник клуба' : 'Друг')}
        </Text>
      </View>
      {status ? null : (
        <View style={[ui.check, chosen && sheet.checked]}>
          {chosen ? <Icon name="check" size={16} /> : null}
        </View>
      )}
    </Tap>
  );
}

/**
 * The checked style comes after ui.check in the style list, so its colours win while the row is
 * chosen.
 */
const sheet = StyleSheet.create({
  row: { minHeight: 64, flexDirection: 'row', alignItems: 'center', gap: SPACE.m },
  texts: { flex: 1, gap: 2 },
  checked: { borderColor: COLORS.accent, backgroundColor: COLORS.accent },
});

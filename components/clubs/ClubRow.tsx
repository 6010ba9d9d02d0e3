/*
 * Draws one club of the directory as a row that opens the club's page. The row holds no state: its
 * status line is worked out from the directory entry on each render, so it is as current as the
 * list it came from.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { Icon } from '@/components/ui/Icon';
import { Tap } from '@/components/ui/Tap';
import { RADIUS, SPACE, TYPE } from '@/components/ui/tokens';
import type { ClubDirectoryRow } from '@/lib/clubs/clubApi';
import { clubPlace } from '@/lib/clubs/clubLabels';
import { COLORS } from '@/lib/config/palette';

import { ClubAvatar } from './ClubAvatar';

/** How the rider and the club stand, or how one joins it. */
function statusOf(club: ClubDirectoryRow): string {
  // Checked first, so an open invitation or request wins over the general admission rule. A club
  // that admits by request but has invited this rider asks for an answer instead of showing 'По
  // заявке'.
  if (club.request_status === 'pending') {
    return club.request_kind === 'invite' ? 'Вас пригласили · ответить' : 'Заявка ожидает решения';
  }
  if (club.role) return 'Вы состоите в клубе';
  // Reached only with nothing pending and no role, when the way of joining is what matters.
  return club.admission === 'request' ? 'По заявке' : 'По приглашению';
}

/** A club in the list of all. */
export function ClubRow({ club }: { club: ClubDirectoryRow }) {
  const router = useRouter();
  return (
    <Tap
      onPress={() => router.push({ pathname: '/club/[id]', params: { id: club.id } })}
      style={sheet.row}
    >
      <ClubAvatar path={club.avatar_path} name={club.name} />
      <View style={sheet.texts}>
        <Text numberOfLines={2} style={TYPE.title}>
          {club.name}
        </Text>
        <Text
          style={TYPE.caption}
        >{`${clubPlace(club)} · ${club.member_count}\u00a0участников`}</Text>
        <Text style={sheet.status}>{statusOf(club)}</Text>
      </View>
      <Icon name="chevron" size={20} color={COLORS.textSecondary} />
    </Tap>
  );
}

const sheet = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.m,
    padding: SPACE.m,
    borderRadius: RADIUS.card,
    backgroundColor: COLORS.surface,
  },
  texts: { flex: 1, gap: 2 },
  status: { ...TYPE.caption, color: COLORS.accent },
});

import { useCallback, useRef, useState } from 'react';
import { FlatList, StyleSheet, Text, View, type TextInput } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { styles } from '@/components/ui/accountStyles';
import { ErrorText } from '@/components/ui/ErrorText';
import { SearchField } from '@/components/ui/SearchField';
import { PAGE, SPACE, TYPE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { getClub, runsClub, type ClubSnapshot } from '@/lib/clubs/clubApi';
import { clubError } from '@/lib/clubs/clubErrors';
import {
  inviteSelection,
  sendClubInvitations,
  type ClubInviteItem,
} from '@/lib/clubs/clubInvitations';
import { MOST_CLUB_PEOPLE } from '@/lib/clubs/clubPeople';
import { useClubResource } from '@/lib/clubs/useClubResource';
import { COLORS } from '@/lib/config/palette';
import { listConnections, type ConnectionRow } from '@/lib/social/connections';
import { findsName } from '@/lib/social/nameSearch';

import { ClubButton } from './ClubButton';
import { ClubGate, type ClubScreenProps } from './ClubGate';
import { clubList } from './clubList';
import { ClubMemberRow } from './ClubMemberRow';
import { ClubStatus } from './ClubStatus';

const OUTCOMES: Record<ClubInviteItem['status'], string> = {
  sent: 'Приглашение отправлено',
  error: 'Не отправлено',
  waiting: 'Ожидает отправки',
};

export function InviteClub() {
  return <ClubGate title="Пригласить в клуб" screen={Invitations} />;
}

async function loadFriends(clubId: string, signal: AbortSignal) {
  const club = await getClub(clubId, { signal });
  return { club, friends: await listConnections({ signal }) };
}

/** Who belongs to the club already, or waits for an answer. */
function ridersOf(club: ClubSnapshot): Set<string> {
  return new Set([...club.members, ...club.requests].map(({ profile_id: rider }) => rider));
}

function Invitations({ owner, id }: ClubScreenProps) {
  const insets = useSafeAreaInsets();
  const load = useCallback((signal: AbortSignal) => loadFriends(id, signal), [id]);
  const { data, error, loading, refresh } = useClubResource(owner, load);
  const { busy, run } = useOneAtATime();
  const input = useRef<TextInput>(null);
  const [typed, setTyped] = useState('');
  const [picked, setPicked] = useState<string[]>([]);
  /** Those who are being invited; once there are any, nobody else can be picked. */
  const [items, setItems] = useState<ClubInviteItem[]>([]);
  const [failure, setFailure] = useState('');

  const mayInvite = !!data && runsClub(data.club);
  const taken = data ? ridersOf(data.club) : new Set<string>();
  const friends = data?.friends.filter(({ status }) => status === 'accepted') ?? [];
  const free = new Set(friends.map(({ peer }) => peer).filter((peer) => !taken.has(peer)));
  const picks = picked.filter((peer) => free.has(peer));
  const itemOf = (peer: string) => items.find((item) => item.id === peer);
  const shown = friends.filter(
    ({ peer, name }) => (free.has(peer) || itemOf(peer)) && findsName(typed, name),
  );
  const isSending = items.length > 0;
  const sent = items.filter(({ status }) => status === 'sent').length;
  const failed = items.filter(({ status }) => status === 'error').length;

  const send = () =>
    void run(async () => {
      const isCurrent = whileAccount(owner);
      const sending = isSending ? items : inviteSelection(picks);
      setFailure('');
      setItems(sending);
      const update = (item: ClubInviteItem) =>
        setItems((all) => all.map((other) => (other.id === item.id ? item : other)));
      try {
        await sendClubInvitations(owner, id, sending, update);
      } catch (reason) {
        if (isCurrent()) setFailure(clubError(reason));
      }
      if (isCurrent()) void refresh();
    });
  const beginAnew = () => {
    setItems([]);
    setPicked([]);
    setTyped('');
    void refresh();
  };
  const toggle = (peer: string) =>
    setPicked(picks.includes(peer) ? picks.filter((other) => other !== peer) : [...picks, peer]);

  const renderFriend = ({ item: friend }: { item: ConnectionRow }) => {
    const item = itemOf(friend.peer);
    const isPicked = picks.includes(friend.peer);
    return (
      <View>
        <ClubMemberRow
          person={friend}
          detail={item ? OUTCOMES[item.status] : 'Друг'}
          selected={isSending ? !!item : isPicked}
          disabled={busy || isSending || (!isPicked && picks.length >= MOST_CLUB_PEOPLE)}
          onPress={() => toggle(friend.peer)}
        />
        <ErrorText small text={item?.error} />
      </View>
    );
  };

  return (
    <View style={clubList.screen}>
      <FlatList
        contentContainerStyle={clubList.content}
        keyboardShouldPersistTaps="handled"
        data={mayInvite ? shown : []}
        keyExtractor={({ peer }) => peer}
        renderItem={renderFriend}
        ListHeaderComponent={
          <View style={clubList.header}>
            <Text accessibilityRole="header" style={TYPE.section}>
              {data?.club.name ?? 'Выберите друзей'}
            </Text>
            <Text style={styles.detail}>
              Отметьте друзей и отправьте приглашения одной кнопкой. Каждый сам подтвердит
              вступление.
            </Text>
            <ClubStatus loading={loading} error={error} retry={() => void refresh()} />
            {data && !mayInvite ? (
              <ErrorText text="Приглашать могут владелец и администраторы." />
            ) : null}
            {mayInvite ? (
              <SearchField
                ref={input}
                label="Найти друга"
                placeholder="Имя друга"
                text={typed}
                onChange={setTyped}
              />
            ) : null}
            {mayInvite && !isSending ? (
              <Text style={styles.detail}>
                {`Выбрано ${picks.length} из ${MOST_CLUB_PEOPLE} · участники и ожидающие ответа скрыты`}
              </Text>
            ) : null}
          </View>
        }
        ListEmptyComponent={
          mayInvite ? (
            <Text style={styles.text}>
              {typed.trim()
                ? 'Никого не нашли.'
                : 'Нет друзей для приглашения. Участники клуба и друзья с ожидающей заявкой или приглашением скрыты.'}
            </Text>
          ) : null
        }
      />
      {mayInvite ? (
        <View style={[sheet.footer, { paddingBottom: insets.bottom + SPACE.m }]}>
          <ErrorText urgent text={failure} />
          {isSending ? (
            <Text accessibilityLiveRegion="polite" style={TYPE.strong}>
              {`Отправлено ${sent} из ${items.length}${failed > 0 ? ` · не отправлено ${failed}` : ''}`}
            </Text>
          ) : null}
          {!isSending || sent < items.length ? (
            <ClubButton
              primary
              disabled={busy || (!isSending && picks.length === 0)}
              onPress={send}
            >
              {busy
                ? 'Отправляем…'
                : isSending
                  ? 'Повторить неотправленные'
                  : `Пригласить · ${picks.length}`}
            </ClubButton>
          ) : null}
          {isSending && !busy ? (
            <ClubButton onPress={beginAnew}>Выбрать других друзей</ClubButton>
          ) : null}
        </View>
      ) : null}
    </View>
  );
}

const sheet = StyleSheet.create({
  footer: {
    ...PAGE,
    gap: SPACE.m,
    paddingTop: SPACE.m,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: COLORS.border,
  },
});

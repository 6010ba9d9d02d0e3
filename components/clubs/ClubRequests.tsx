/*
 * Lists a club's open join requests and sent invitations, one kind at a time, for those who run
 * the club. The snapshot holds both kinds together, and the chosen tab filters it locally, so
 * switching tabs needs no loading. Each row's buttons send a command naming the rider and the
 * request's revision, with refresh as the callback that brings the list up to date. Riders without
 * the right to run the club get an explanation in place of the list.
 */
import { useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useOpenRider } from '@/components/social/useOpenRider';
import { Card } from '@/components/ui/Card';
import { Choice } from '@/components/ui/Choice';
import { ErrorText } from '@/components/ui/ErrorText';
import { StillList } from '@/components/ui/StillList';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { getClub, runsClub, type ClubRequest } from '@/lib/clubs/clubApi';
import { useClubResource } from '@/lib/clubs/useClubResource';

import { ClubButton } from './ClubButton';
import { ClubGate, type ClubScreenProps } from './ClubGate';
import { clubList } from './clubList';
import { ClubMemberRow } from './ClubMemberRow';
import { ClubStatus } from './ClubStatus';
import { useClubCommand } from './useClubCommand';

/**
 * The keys are the values of a request's kind, so the chosen tab indexes this table directly. A
 * new kind needs an entry here and a place in the row of choices.
 */
const KINDS = {
  request: {
    tab: 'Входящие заявки',
    detail: 'Хочет вступить в клуб',
    empty: 'Новых заявок нет.',
  },
  invite: {
    tab: 'Приглашения',
    detail: 'Ожидает ответа',
    empty: 'Нет приглашений, ожидающих ответа.',
  },
} as const;

export function ClubRequests() {
  return <ClubGate title="Заявки и приглашения" screen={Requests} />;
}

function Requests({ owner, id }: ClubScreenProps) {
  const router = useRouter();
  const pageEnd = usePageEnd();
  const openRider = useOpenRider();
  // Stays the same function while the id does, so that rerenders caused by switching tabs don't
  // change the loader.
  const load = useCallback(() => getClub(id), [id]);
  const { data: club, error, loading, refresh } = useClubResource(owner, load);
  const command = useClubCommand(owner, id);
  const [kind, setKind] = useState<ClubRequest['kind']>('request');
  // Also false while there is no snapshot, which keeps the list empty and the invite button hidden
  // until the rights are known. Because it includes the check on club, TypeScript lets
  // club.requests be read behind it.
  const isAllowed = !!club && runsClub(club);

  // Called while rendering with an action and a request, it returns the handler that sends them on
  // press. The revision is the one the row was drawn from: accepting a request at revision 3 sends
  // the rider's id as peer together with 3, even if the request has changed elsewhere since.
  const answer =
    (action: 'accept' | 'decline' | 'cancel', { profile_id: peer, revision }: ClubRequest) =>
    () =>
      command.send(action, { peer, revision }, refresh);

  // Rows are keyed by rider, which relies on a rider having at most one request of the shown kind.
  // A missing or empty name falls back to a general word. Incoming requests can be accepted or
  // declined, invitations only withdrawn, and a running command disables all of these buttons. The
  // empty text waits until loading has ended without an error, so it doesn't claim there are no
  // requests when that isn't known.
  return (
    <StillList
      choice={kind}
      style={clubList.screen}
      contentContainerStyle={[clubList.content, pageEnd]}
      data={isAllowed ? club.requests.filter((request) => request.kind === kind) : []}
      keyExtractor={({ profile_id: rider }) => rider}
      ListHeaderComponent={
        <View style={clubList.header}>
          <View accessibilityRole="radiogroup" style={sheet.kinds}>
            {(['request', 'invite'] as const).map((option) => (
              <Choice
                key={option}
                label={KINDS[option].tab}
                selected={kind === option}
                onPress={() => setKind(option)}
              />
            ))}
          </View>
          <ClubStatus loading={loading} error={error} retry={() => void refresh()} />
          <ErrorText urgent text={command.error} />
          {isAllowed ? (
            <ClubButton onPress={() => router.push({ pathname: '/club/invite', params: { id } })}>
              Пригласить друзей
            </ClubButton>
          ) : null}
        </View>
      }
      renderItem={({ item }) => (
        <Card style={sheet.request}>
          <ClubMemberRow
            person={{ ...item, name: item.name || 'Райдер' }}
            detail={KINDS[kind].detail}
            onPress={() => openRider(item.profile_id)}
          />
          {kind === 'request' ? (
            <View style={sheet.answers}>
              <View style={sheet.answer}>
                <ClubButton primary disabled={command.busy} onPress={answer('accept', item)}>
                  Принять
                </ClubButton>
              </View>
              <View style={sheet.answer}>
                <ClubButton disabled={command.busy} onPress={answer('decline', item)}>
                  Отклонить
                </ClubButton>
              </View>
            </View>
          ) : (
            <ClubButton disabled={command.busy} onPress={answer('cancel', item)}>
              Отозвать приглашение
            </ClubButton>
          )}
        </Card>
      )}
      ListEmptyComponent={
        loading || error ? null : (
          <Text style={sheet.empty}>
            {isAllowed ? KINDS[kind].empty : 'Раздел доступен владельцу и администраторам.'}
          </Text>
        )
      }
    />
  );
}

/**
 * Equal flex gives the accept and decline buttons the same width, whatever the length of their
 * titles.
 */
const sheet = StyleSheet.create({
  kinds: { flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.s },
  request: { marginBottom: SPACE.m, paddingTop: SPACE.xs },
  answers: { flexDirection: 'row', gap: SPACE.m },
  answer: { flex: 1 },
  empty: { ...TYPE.body, color: TYPE.caption.color },
});

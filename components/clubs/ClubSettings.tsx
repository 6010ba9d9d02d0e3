/*
 * Lets a club's owner hand the club to another member, or close it when nobody else is left. Both
 * paths ask for confirmation, send a command and then navigate away from this screen. The member
 * list doubles as the picker for the new owner and stays empty until the owner starts choosing.
 * Other riders who open the screen see only a notice that it isn't for them.
 */
import { useRouter } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { FlatList, Text, View, type TextInput } from 'react-native';

import { useLeadOn } from '@/components/header/useLeadOn';
import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { SearchField } from '@/components/ui/SearchField';
import { TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { getClub, type ClubMember } from '@/lib/clubs/clubApi';
import { useClubResource } from '@/lib/clubs/useClubResource';
import { showAlert } from '@/lib/platform/alerts';
import { findsName } from '@/lib/social/nameSearch';

import { ClubButton } from './ClubButton';
import { ClubGate, type ClubScreenProps } from './ClubGate';
import { clubList } from './clubList';
import { ClubMemberRow } from './ClubMemberRow';
import { ClubStatus } from './ClubStatus';
import { useClubCommand } from './useClubCommand';

export function ClubSettings() {
  return <ClubGate title="Владение клубом" screen={Settings} />;
}

function Settings({ owner, id }: ClubScreenProps) {
  const router = useRouter();
  const leadOn = useLeadOn();
  const pageEnd = usePageEnd();
  // Tied to the id alone, so typing in the search, which rerenders the screen, doesn't change the
  // loader.
  const load = useCallback(() => getClub(id), [id]);
  const { data: club, error, loading, refresh } = useClubResource(owner, load);
  const command = useClubCommand(owner, id);
  const input = useRef<TextInput>(null);
  // Opens and closes the choice of a new owner. The search text is kept separately, so closing the
  // choice and opening it again finds the same text.
  const [isChoosing, setIsChoosing] = useState(false);
  const [typed, setTyped] = useState('');
  // False until the club is loaded. Where it is true the club must exist, which is why the code
  // below reads its fields without another check.
  const isOwner = club?.role === 'owner';

  // The chosen member's id goes out as peer. The name serves the question alone, so two members
  // with the same name can't be mixed up in the command.
  const askToTransfer = ({ profile_id: peer, name }: ClubMember) =>
    showAlert(
      `Передать клуб ${name}?`,
      `«${club?.name}» получит нового владельца. ${name} сможет менять ваши права и управлять клубом. Вы останетесь администратором.`,
      [
        { text: 'Отмена', style: 'cancel' },
        {
          text: 'Передать владение',
          // After a transfer the rider is still in the club, so this leads to its page. dismissTo
          // returns to that page if it is already in the stack instead of putting a second one on
          // top.
          onPress: () =>
            command.send('transfer', { peer }, () =>
              leadOn(() => router.dismissTo({ pathname: '/club/[id]', params: { id } })),
            ),
        },
      ],
    );
  // Offered only to an owner who is alone in the club, a condition checked where the button is
  // drawn and not here.
  const askToClose = () =>
    showAlert(`Закрыть «${club?.name}»?`, 'Клуб исчезнет из каталога, доступ к чату закроется.', [
      { text: 'Отмена', style: 'cancel' },
      {
        text: 'Закрыть клуб',
        style: 'destructive',
        // Leads to the directory and not to the club's page, since the club has just been closed.
        onPress: () => command.send('archive', {}, () => leadOn(() => router.dismissTo('/clubs'))),
      },
    ]);

  // The member count picks one of two exclusive paths: with 2 members the owner can transfer but
  // not close, with 1 they can close but not transfer. The owner is filtered out of the
  // candidates, as handing the club to oneself makes no sense. Taps are marked as handled so that
  // a row reacts to the first touch while the search keyboard is open, instead of that touch
  // merely closing the keyboard.
  return (
    <FlatList
      style={clubList.screen}
      contentContainerStyle={[clubList.content, pageEnd]}
      keyboardShouldPersistTaps="handled"
      data={
        isOwner && isChoosing
          ? club.members.filter(
              ({ profile_id: rider, name }) => rider !== owner && findsName(typed, name),
            )
          : []
      }
      keyExtractor={({ profile_id: rider }) => rider}
      ListHeaderComponent={
        <View style={clubList.header}>
          <ClubStatus loading={loading} error={error} retry={() => void refresh()} />
          <ErrorText urgent text={command.error} />
          {club && !isOwner ? (
            <Text style={styles.text}>Настройки владения доступны только владельцу клуба.</Text>
          ) : null}
          {isOwner ? (
            <>
              <Text accessibilityRole="header" style={TYPE.section}>
                {club.name}
              </Text>
              <Text style={styles.detail}>
                Владелец назначает администраторов и управляет передачей клуба. После передачи вы
                останетесь администратором.
              </Text>
            </>
          ) : null}
          {isOwner && club.member_count > 1 ? (
            <ClubButton disabled={command.busy} onPress={() => setIsChoosing(!isChoosing)}>
              {isChoosing ? 'Отменить выбор владельца' : 'Передать владение'}
            </ClubButton>
          ) : null}
          {isOwner && club.member_count > 1 && isChoosing ? (
            <>
              <Text style={TYPE.title}>Кому передать клуб?</Text>
              <SearchField
                ref={input}
                label="Найти нового владельца"
                placeholder="Имя участника"
                text={typed}
                onChange={setTyped}
              />
            </>
          ) : null}
          {isOwner && club.member_count <= 1 ? (
            <>
              <Text style={styles.detail}>
                В клубе только вы. Можно закрыть его и убрать из каталога.
              </Text>
              <Button
                title="Закрыть клуб"
                kind="danger"
                disabled={command.busy}
                onPress={askToClose}
              />
            </>
          ) : null}
        </View>
      }
      renderItem={({ item }) => (
        <ClubMemberRow
          person={item}
          detail="Выбрать новым владельцем"
          selected={false}
          disabled={command.busy}
          onPress={() => askToTransfer(item)}
        />
      )}
    />
  );
}

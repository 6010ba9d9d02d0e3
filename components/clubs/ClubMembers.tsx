/*
 * Lists the members of a club, with a search by name and, for those allowed, a menu of actions on
 * a member. The loaded club supplies both the list and the viewer's role, which decides what is
 * shown. Opening a menu sets the chosen member and so brings up the action sheet; a confirmed
 * action goes through the club command, whose callback closes the sheet and refreshes the club.
 */
import { useRouter } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import { FlatList, Text, View, type TextInput } from 'react-native';

import { useOpenRider } from '@/components/social/useOpenRider';
import { styles } from '@/components/ui/accountStyles';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SearchField } from '@/components/ui/SearchField';
import { TYPE } from '@/components/ui/tokens';
import { usePageEnd } from '@/components/ui/usePageEnd';
import { getClub, runsClub, type ClubMember } from '@/lib/clubs/clubApi';
import { CLUB_ROLES } from '@/lib/clubs/clubLabels';
import { useClubResource } from '@/lib/clubs/useClubResource';
import { findsName } from '@/lib/social/nameSearch';

import { ClubGate, type ClubScreenProps } from './ClubGate';
import { clubList } from './clubList';
import { ClubButton } from './ClubButton';
import { ClubMemberActions } from './ClubMemberActions';
import { ClubMemberRow } from './ClubMemberRow';
import { ClubStatus } from './ClubStatus';
import { useClubCommand } from './useClubCommand';

export function ClubMembers() {
  return <ClubGate title="Участники клуба" screen={Members} />;
}

function Members({ owner, id }: ClubScreenProps) {
  const router = useRouter();
  const pageEnd = usePageEnd();
  const openRider = useOpenRider();
  // Kept the same between renders until the id changes, since useClubResource receives the
  // function itself.
  const load = useCallback(() => getClub(id), [id]);
  const { data: club, error, loading, refresh } = useClubResource(owner, load);
  const command = useClubCommand(owner, id);
  const input = useRef<TextInput>(null);
  const [typed, setTyped] = useState('');
  // The member whose sheet is open; null means no sheet.
  const [chosen, setChosen] = useState<ClubMember | null>(null);

  // The owner may act on everyone but themselves and any other owner, an admin only on plain
  // members. So an admin gets no menu on another admin, and before the club has loaded nobody gets
  // one.
  const canManage = ({ profile_id: rider, role }: ClubMember) =>
    club?.role === 'owner'
      ? rider !== owner && role !== 'owner'
      : club?.role === 'admin' && role === 'member';
  // Closing is ignored while a command runs, so its error still has a sheet to appear in.
  const close = () => {
    if (!command.busy) setChosen(null);
  };

  // Without a role in the club the list gets no rows, and a note says that the members are visible
  // to members only. «Участники не найдены» needs a role too, so it doesn't appear beside that
  // note or while no club is loaded.
  return (
    <>
      <FlatList
        style={clubList.screen}
        contentContainerStyle={[clubList.content, pageEnd]}
        keyboardShouldPersistTaps="handled"
        data={club?.role ? club.members.filter(({ name }) => findsName(typed, name)) : []}
        keyExtractor={({ profile_id: rider }) => rider}
        ListHeaderComponent={
          <View style={clubList.header}>
            <Text accessibilityRole="header" style={TYPE.section}>
              {club?.name ?? 'Участники'}
            </Text>
            <ClubStatus loading={loading} error={error} retry={() => void refresh()} />
            {club && !club.role ? (
              <Text style={styles.detail}>Состав доступен участникам клуба.</Text>
            ) : null}
            {club?.role ? (
              <SearchField
                ref={input}
                label="Поиск участника"
                placeholder="Имя участника"
                text={typed}
                onChange={setTyped}
              />
            ) : null}
            {club && runsClub(club) ? (
              <ClubButton onPress={() => router.push({ pathname: '/club/invite', params: { id } })}>
                Пригласить друзей
              </ClubButton>
            ) : null}
          </View>
        }
        renderItem={({ item }) => (
          <ClubMemberRow
            person={item}
            detail={CLUB_ROLES[item.role]}
            onPress={() => openRider(item.profile_id)}
            onMenu={
              canManage(item)
                ? () => {
                    // The command is shared by all rows, so an error left from one member would
                    // otherwise show in the next one's sheet.
                    command.clearError();
                    setChosen(item);
                  }
                : undefined
            }
          />
        )}
        ListEmptyComponent={
          club?.role ? <Text style={styles.detail}>Участники не найдены.</Text> : null
        }
      />
      <OverlayPresence>
        {chosen ? (
          <ClubMemberActions
            member={chosen}
            viewerOwns={club?.role === 'owner'}
            busy={command.busy}
            error={command.error}
            onClose={close}
            onOpen={() => {
              // Clears the sheet first, so it isn't still open when the rider comes back from the
              // profile.
              setChosen(null);
              openRider(chosen.profile_id);
            }}
            onChoose={(action) =>
              command.send(action, { peer: chosen.profile_id }, () => {
                // Closes the sheet before the reload, then returns the refresh promise so that the
                // command can wait for it.
                setChosen(null);
                return refresh();
              })
            }
          />
        ) : null}
      </OverlayPresence>
    </>
  );
}

/*
 * Shows one club's page to the signed-in rider: heading, description, people and the actions open
 * to them. The gate supplies the owner and club id, one resource hook loads the snapshot, and the
 * sections below draw from that snapshot. What appears depends on the rider's role in it, so
 * joining or leaving shows up once the snapshot is loaded again. Joining and leaving go through
 * one shared command, whose busy flag disables their controls and whose error is shown above the
 * heading.
 */
import { useCallback } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';

import { useOpenRider } from '@/components/social/useOpenRider';
import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { Section } from '@/components/ui/Section';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { getClub, runsClub, type ClubSnapshot } from '@/lib/clubs/clubApi';
import { CLUB_DISCIPLINES, clubPlace } from '@/lib/clubs/clubLabels';
import { useClubResource } from '@/lib/clubs/useClubResource';
import { forgetChat } from '@/lib/messaging/messenger';
import { showAlert } from '@/lib/platform/alerts';

import { ClubAvatar } from './ClubAvatar';
import { ClubCompany, ClubTogether } from './ClubCompany';
import { ClubGate, type ClubScreenProps } from './ClubGate';
import { ClubJoining } from './ClubJoining';
import { ClubManagement } from './ClubManagement';
import { ClubMemberRow } from './ClubMemberRow';
import { ClubStatus } from './ClubStatus';
import { useClubCommand } from './useClubCommand';

export function ClubPage() {
  // The gate takes the component itself, not an element, since it has to supply the owner and id
  // props.
  return <ClubGate title="Клуб" screen={Club} />;
}

function Club({ owner, id }: ClubScreenProps) {
  const insets = useSafeAreaInsets();
  // Keeps the same function until the id changes, so a plain rerender doesn't hand the resource
  // hook a new loader.
  const load = useCallback(() => getClub(id), [id]);
  const { data: club, error, loading, refresh } = useClubResource(owner, load);
  const command = useClubCommand(owner, id);

  // Asks first; nothing is sent unless the destructive button is pressed.
  const leave = () =>
    showAlert('Выйти из клуба?', 'Доступ к составу и чату клуба закроется.', [
      { text: 'Отмена', style: 'cancel' },
      {
        text: 'Выйти',
        style: 'destructive',
        onPress: () =>
          command.send('leave', {}, async () => {
            // The club's chat is addressed as kind 'team' with the club's own id. Forgetting it
            // and reloading the page run side by side, and a failure of either one rejects the
            // whole callback.
            await Promise.all([forgetChat(owner, { kind: 'team', id }), refresh()]);
          }),
      },
    ]);

  // Nothing about the club is drawn until there is a snapshot. Without a role the rider gets the
  // joining block; with one, the shared block, the company and, unless they own the club, the
  // leave button. An owner therefore has no way to leave from here. Management is decided by
  // runsClub instead of by the role checks written here.
  return (
    <ScrollView
      style={styles.screen}
      contentContainerStyle={[
        styles.content,
        sheet.content,
        { paddingBottom: insets.bottom + SPACE.xxl },
      ]}
    >
      <ClubStatus loading={loading} error={error} retry={() => void refresh()} />
      <ErrorText urgent text={command.error} />
      {club ? (
        <>
          <ClubHeading club={club} />
          {club.role ? null : (
            <ClubJoining
              club={club}
              busy={command.busy}
              onAnswer={(action, input) => command.send(action, input, refresh)}
            />
          )}
          {club.role ? <ClubTogether id={id} /> : null}
          <AboutClub club={club} />
          {club.role ? <ClubCompany club={club} /> : null}
          {runsClub(club) ? <ClubManagement club={club} /> : null}
          {club.role && club.role !== 'owner' ? (
            <Button title="Выйти из клуба" kind="danger" disabled={command.busy} onPress={leave} />
          ) : null}
        </>
      ) : null}
    </ScrollView>
  );
}

/**
 * The no-break space keeps the member count and its word on one line when the facts wrap.
 */
function ClubHeading({ club }: { club: ClubSnapshot }) {
  return (
    <View style={sheet.heading}>
      <ClubAvatar path={club.avatar_path} name={club.name} size={96} />
      <Text accessibilityRole="header" style={sheet.name}>
        {club.name}
      </Text>
      <Text style={sheet.facts}>{`${clubPlace(club)} · ${club.member_count}\u00a0участников`}</Text>
      <Text style={sheet.facts}>{CLUB_DISCIPLINES[club.discipline]}</Text>
    </View>
  );
}

/**
 * An admission other than 'request' reads as invitation only. An empty description leaves out its
 * text, while the admission line and the owner's row stay.
 */
function AboutClub({ club }: { club: ClubSnapshot }) {
  const openRider = useOpenRider();
  return (
    <Section title="О клубе">
      {club.description ? <Text style={styles.text}>{club.description}</Text> : null}
      <Text style={styles.detail}>
        {club.admission === 'request' ? 'Вступление по заявке' : 'Только по приглашению'}
      </Text>
      <ClubMemberRow
        person={club.owner}
        detail="Владелец клуба"
        onPress={() => openRider(club.owner.id)}
      />
    </Section>
  );
}

/**
 * In facts the colour has to follow the spread, or the body style's own colour would win over the
 * caption's.
 */
const sheet = StyleSheet.create({
  content: { gap: SPACE.xl },
  heading: { alignItems: 'center', gap: SPACE.xs },
  name: { ...TYPE.screen, maxWidth: '100%', marginTop: SPACE.s, textAlign: 'center' },
  facts: { ...TYPE.body, color: TYPE.caption.color, textAlign: 'center' },
});

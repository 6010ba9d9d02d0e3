/*
 * Draws the parts of a club page meant for its members: buttons for the chat and a new ride, a
 * short list of members, and the upcoming rides. Everything shown comes from the `ClubSnapshot`
 * passed in; nothing is loaded here. Presses lead to other screens, with the club's or the event's
 * id in the route parameters. Inviting is offered only to those for whom `runsClub` holds.
 */
import { useRouter } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';

import { useOpenRider } from '@/components/social/useOpenRider';
import { styles } from '@/components/ui/accountStyles';
import { Button } from '@/components/ui/Button';
import { ListPanel, ListRow } from '@/components/ui/ListRow';
import { Section } from '@/components/ui/Section';
import { SPACE } from '@/components/ui/tokens';
import { runsClub, type ClubSnapshot } from '@/lib/clubs/clubApi';
import { CLUB_ROLES } from '@/lib/clubs/clubLabels';

import { ClubButton } from './ClubButton';
import { ClubMemberRow } from './ClubMemberRow';

/**
 * Limits the rows only; the section's title takes its number from `member_count`, so 30 members
 * show as 30 above four rows.
 */
const SHOWN_MEMBERS = 4;

/**
 * `as const` keeps the literal types that `toLocaleDateString` expects; as plain strings these
 * options wouldn't pass the type check.
 */
const SHORT_DATE = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;

/** What members do together: talk and ride. */
export function ClubTogether({ id }: { id: string }) {
  // Both buttons pass the same club id under different names: the chat route takes it as `id`, the
  // event form as `club`.
  const router = useRouter();
  return (
    <View style={sheet.pair}>
      <Button
        title="Чат клуба"
        onPress={() => router.push({ pathname: '/messages/team/[id]', params: { id } })}
        style={sheet.half}
      />
      <Button
        title="Создать выезд"
        kind="accent"
        onPress={() => router.push({ pathname: '/event/create', params: { club: id } })}
        style={sheet.half}
      />
    </View>
  );
}

/** The company itself, for members only. */
export function ClubCompany({ club }: { club: ClubSnapshot }) {
  const router = useRouter();
  const openRider = useOpenRider();
  // The club's id, for the member and invitation routes. Rows of events pass `event.id` instead,
  // though the parameter has the same name.
  const { id } = club;
  return (
    <>
      <Section
        title={`Участники · ${club.member_count}`}
        link={{
          title: 'Все участники',
          // The way to the members beyond the first four, which this section leaves out.
          onPress: () => router.push({ pathname: '/club/members', params: { id } }),
        }}
      >
        <View>
          {club.members.slice(0, SHOWN_MEMBERS).map((member) => (
            <ClubMemberRow
              key={member.profile_id}
              person={member}
              detail={CLUB_ROLES[member.role]}
              onPress={() => openRider(member.profile_id)}
            />
          ))}
        </View>
        {runsClub(club) ? (
          <ClubButton onPress={() => router.push({ pathname: '/club/invite', params: { id } })}>
            Пригласить друзей
          </ClubButton>
        ) : null}
      </Section>
      <Section title="Предстоящие выезды">
        {club.events.length > 0 ? (
          <ListPanel>
            {club.events.map((event) => (
              <ListRow
                key={event.id}
                icon="calendar"
                title={`${event.title} · ${new Date(event.starts_at).toLocaleDateString('ru-RU', SHORT_DATE)}`}
                onPress={() => router.push({ pathname: '/event/[id]', params: { id: event.id } })}
              />
            ))}
          </ListPanel>
        ) : (
          <Text style={styles.detail}>
            Пока нет выездов. Создайте первый и пригласите компанию.
          </Text>
        )}
      </Section>
    </>
  );
}

/**
 * `flex: 1` gives both buttons equal width whatever their titles, and the smaller side padding
 * leaves more room for the text.
 */
const sheet = StyleSheet.create({
  pair: { flexDirection: 'row', gap: SPACE.m },
  half: { flex: 1, paddingHorizontal: SPACE.s },
});

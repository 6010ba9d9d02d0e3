/*
 * Shows one guided trip and adapts it to the visitor: a possible participant, an applicant, an
 * invited leader or the organizer. Trip loads the data, and TripContent works out the visitor's
 * role from the account. The cards that act on the trip share a single command, so they also share
 * its controls and its state. When a command is done, the application form closes and the trip is
 * reloaded. If that command created an application, the page then scrolls to its card.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { useContext, useRef } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { EventBookmark } from '@/components/events/page/EventBookmark';
import { Button } from '@/components/ui/Button';
import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { tripDetail } from '@/lib/guides/api';
import type { CommandResult, GuideCommand } from '@/lib/guides/commands';
import { priceLabel } from '@/lib/guides/pricing';
import type { GuideTrip } from '@/lib/guides/records';
import { isAhead, isOpenApplication } from '@/lib/guides/tripRules';
import { useRemote } from '@/lib/guides/useRemote';
import { useNow } from '@/lib/time/useNow';
import { useWritten } from '@/lib/writing/useEditor';

import { Feedback } from './kit/Feedback';
import { Fold } from './kit/Fold';
import { GuideGate } from './kit/GuideGate';
import { GuidePage, PageScroll } from './kit/GuidePage';
import { Photos } from './kit/Photos';
import { useCommand } from './kit/useCommand';
import { Terms } from './programs/Terms';
import { ApplicationForm } from './trips/ApplicationForm';
import { LeaderInvitation } from './trips/LeaderInvitation';
import { ParticipantsCard } from './trips/ParticipantsCard';
import { TripApplicationCard } from './trips/TripApplicationCard';
import { TripManagement } from './trips/TripManagement';
import { TripState } from './trips/TripState';

/** One trip with a guide, for those who may join, those who go and those who lead it. */
export function TripScreen() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return (
    <GuideGate title="Поездка с гидом">
      {(account) => <Trip key={id} account={account} id={id} />}
    </GuideGate>
  );
}

function Trip({ account, id }: { account: string; id: string }) {
  const { data: trip, error, loading, refresh } = useRemote(() => tripDetail(id), [id]);
  // Content already loaded stays on screen during a reload. Feedback shows the loading state just
  // while there is no trip yet.
  return (
    <GuidePage refresh={() => void refresh()} loading={loading && !!trip}>
      <Feedback loading={loading && !trip} error={error} retry={() => void refresh()} />
      {trip ? <TripContent account={account} trip={trip} refresh={refresh} /> : null}
    </GuidePage>
  );
}

interface TripContentProps {
  account: string;
  trip: GuideTrip;
  /**
   * Used in two ways: after a finished command through done, and by the command itself through its
   * options.
   */
  refresh: () => Promise<void>;
}

function TripContent({ account, trip, refresh }: TripContentProps) {
  const router = useRouter();
  const [isApplying, setApplying] = useWritten('applying', () => false);
  const scrollTo = useContext(PageScroll);
  // Key of the last finished command, kept until the matching card is laid out. A ref suits it, as
  // changing it needs no new render.
  const sent = useRef('');
  const done = (_: CommandResult, { key }: GuideCommand) => {
    // The key has to be stored before the reload, because the new card reports its layout as soon
    // as the reloaded trip is drawn.
    sent.current = key;
    setApplying(false);
    return refresh();
  };
  const command = useCommand(account, `trip:${trip.event_id}`, done, { refresh });
  const { event, terms, applications, leaders, guide_id: guide } = trip;
  const isGuide = guide === account;
  // Depends on the current minute, so the application form and the management part can disappear
  // while the page stays open.
  const isComing = isAhead(event, useNow('minute'));
  // Undefined when this account is not among the leaders, in which case both status tests below
  // pass.
  const invitation = leaders.find(({ profile_id: leader }) => leader === account);
  // All conditions must hold at once. A rider whose earlier application is no longer open may
  // apply again, while one with a pending or accepted invitation to lead may not. The organizer is
  // excluded from the start.
  const mayApply =
    !isGuide &&
    !applications.some((own) => own.profile_id === account && isOpenApplication(own)) &&
    invitation?.status !== 'pending' &&
    invitation?.status !== 'accepted' &&
    trip.recruiting &&
    isComing;
  // The fold with route and terms gives way while the application form is open. If applying stops
  // being possible in the meantime, the form goes and the fold returns, even though isApplying is
  // still true.
  return (
    <>
      <Photos paths={terms.photos} />
      <Text style={sheet.kind}>
        С ГИДОМ · {event.audience === 'invite' ? 'Для вашей компании' : 'Открытый набор'}
      </Text>
      <Text accessibilityRole="header" style={TYPE.screen}>
        {terms.title}
      </Text>
      <Text style={sheet.price}>{priceLabel(terms)}</Text>
      <TripState trip={trip} />
      {command.controls}
      {mayApply ? (
        <ApplicationForm
          trip={trip}
          command={command}
          isOpen={isApplying}
          onToggle={() => setApplying(!isApplying)}
        />
      ) : null}
      {mayApply && isApplying ? null : (
        <Fold title="Маршрут, включённые услуги и отмена" closeTitle="Свернуть маршрут и условия">
          <Terms data={terms} header={false} />
        </Fold>
      )}
      <EventBookmark eventId={trip.event_id} />
      <Button
        title="Анкета организатора"
        icon="rider"
        kind="secondary"
        onPress={() => router.push(`/guides/${guide}`)}
      />
      {leaders
        .filter(({ status }) => status === 'accepted')
        .map(({ profile_id: leader, name }) => (
          <Button
            key={leader}
            title={`Ведущий: ${name || 'Гид'}`}
            icon="rider"
            kind="secondary"
            onPress={() => router.push(`/guides/${leader}`)}
          />
        ))}
      {trip.coordinate ? <ParticipantsCard trip={trip} /> : null}
      {isGuide ? null : (
        <Button
          title="Написать организатору"
          icon="messages"
          kind="secondary"
          onPress={() => router.push({ pathname: '/messages/new', params: { peer: guide } })}
        />
      )}
      {invitation?.status === 'pending' ? (
        <LeaderInvitation trip={trip} invitation={invitation} command={command} />
      ) : null}
      {applications.map((application) => (
        <View
          key={application.id}
          onLayout={({ nativeEvent }) => {
            // An application has the id of the command that sent it, here from a form far above.
            if (application.id !== sent.current) return;
            // Cleared before scrolling, so later layout changes of the same card do not move the
            // page again. The y value counts from the card's parent view, and the fragments in
            // between add no view of their own.
            sent.current = '';
            scrollTo(nativeEvent.layout.y);
          }}
        >
          <TripApplicationCard
            trip={trip}
            application={application}
            isGuide={isGuide}
            command={command}
          />
        </View>
      ))}
      {isGuide && isComing ? <TripManagement trip={trip} command={command} /> : null}
    </>
  );
}

/**
 * Both styles extend a shared text style, so the colour and weight must come after the spread to
 * take effect.
 */
const sheet = StyleSheet.create({
  kind: { ...TYPE.caption, fontWeight: '600', color: COLORS.accent },
  price: { ...TYPE.section, color: COLORS.accent },
});

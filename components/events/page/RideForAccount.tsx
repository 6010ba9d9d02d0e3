import { useIsFocused } from 'expo-router/react-navigation';
import { StyleSheet, View } from 'react-native';

import { RecordEventButton } from '@/components/recording/RecordEventButton';
import { ErrorText } from '@/components/ui/ErrorText';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SPACE } from '@/components/ui/tokens';
import { setGoing } from '@/lib/events/attendance';
import type { SocialEvent } from '@/lib/events/event';
import { decideInvitation } from '@/lib/events/eventCompany';
import { eventHasEnded } from '@/lib/events/eventTiming';
import { isRideOpen } from '@/lib/events/rideStanding';
import { canSendEventMessage } from '@/lib/messaging/eventChatOutbox';
import { useSessionStore } from '@/lib/stores/sessionStore';
import { useNow } from '@/lib/time/useNow';

import { EventChat } from './EventChat';
import { EventInvitations } from './EventInvitations';
import { EventParticipantsSheet } from './EventParticipantsSheet';
import { RideCompany } from './RideCompany';
import { RidePlace } from './RidePlace';
import { RideStatus } from './RideStatus';
import { useRideForAccount } from './useRideForAccount';

interface RideForAccountProps {
  event: SocialEvent;
  owner: string;
  onRefresh: () => void;
}

/** For the sheet, which has its own words for what failed. */
async function confirmed(work: Promise<boolean>): Promise<void> {
  if (!(await work)) throw new Error('not_confirmed');
}

/** The outing as one signed-in rider may see it. */
export function RideForAccount({ event, owner, onRefresh }: RideForAccountProps) {
  const ride = useRideForAccount(event, owner, onRefresh);
  const { target, isParticipant, group, invitation, people, members, busy, change } = ride;
  const isAuthor = event.author_id === owner;
  const now = useNow('minute');
  const isOpen = isRideOpen(event, now);
  const isOver = event.status === 'cancelled' || eventHasEnded(event, now);
  const isOn = !isOver && Date.parse(event.starts_at) <= now;
  const isRecording = useSessionStore((store) => store.isRecording && store.ownerId === owner);

  const isFocused = useIsFocused();
  if (!isFocused && ride.isSheetOpen) ride.setSheetOpen(false);

  const go = () => change(() => setGoing(target, true));
  const mayInvite =
    isOpen && (isAuthor || isParticipant || invitation === 'pending' || invitation === 'accepted');
  const riders = ride.isKnown ? (
    <RideCompany
      owner={owner}
      isOver={isOver}
      people={people}
      count={ride.count}
      members={group ? undefined : members}
      onOpen={() => ride.setSheetOpen(true)}
    >
      {mayInvite ? (
        <EventInvitations
          event={event}
          participant={isParticipant}
          compact
          hideResponse
          hideList
          onChanged={ride.refresh}
        />
      ) : null}
    </RideCompany>
  ) : null;

  return (
    <View style={sheet.block}>
      <RidePlace event={event} meeting={group?.meeting} />
      {group ? null : riders}
      <RideStatus
        standing={ride.standing}
        busy={busy}
        onGo={() => void go()}
        onDecide={(accept) => void change(() => decideInvitation(event.id, accept))}
        onRetry={ride.retry}
      />
      {ride.failed ? (
        <ErrorText text="Не удалось подтвердить изменение. Проверьте состояние перед повтором." />
      ) : null}
      {group ? (
        <>
          {isOn || isRecording ? (
            <RecordEventButton
              context={{ kind: 'event', id: event.id, title: event.title, date: event.starts_at }}
            />
          ) : null}
          <EventChat
            eventId={event.id}
            userId={owner}
            members={group.members}
            readOnly={!canSendEventMessage(event, now)}
          />
          {riders}
        </>
      ) : null}
      <OverlayPresence>
        {ride.isKnown && ride.isSheetOpen ? (
          <EventParticipantsSheet
            event={event}
            owner={owner}
            people={people}
            privateGroup={!!group}
            membersBusy={!group && members.loading}
            membersError={!group && !!members.error}
            more={!group && members.more}
            transport={group?.transport}
            onJoin={isAuthor && !isParticipant && isOpen ? () => confirmed(go()) : undefined}
            selfParticipation={
              isParticipant
                ? {
                    visibility: ride.visibility,
                    onLeave: () => confirmed(change(() => setGoing(target, false), true)),
                    onMakePublic:
                      isOpen && ride.visibility === 'private' ? () => confirmed(go()) : undefined,
                  }
                : undefined
            }
            onLoadMembers={(isFirst) => void members.load(isFirst)}
            onClose={() => ride.setSheetOpen(false)}
            onChanged={ride.refresh}
          />
        ) : null}
      </OverlayPresence>
    </View>
  );
}

const sheet = StyleSheet.create({ block: { gap: SPACE.xl } });

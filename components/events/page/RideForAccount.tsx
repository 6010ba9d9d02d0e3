import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { RecordEventButton } from '@/components/recording/RecordEventButton';
import { ErrorText } from '@/components/ui/ErrorText';
import { OverlayPresence } from '@/components/ui/OverlayPresence';
import { SPACE } from '@/components/ui/tokens';
import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { useQuery } from '@/lib/backend/useQuery';
import { setGoing, type AttendanceTarget } from '@/lib/events/attendance';
import type { SocialEvent } from '@/lib/events/event';
import {
  decideInvitation,
  getEventGroup,
  getParticipation,
  listEventInvitations,
} from '@/lib/events/eventCompany';
import { eventHasEnded } from '@/lib/events/eventTiming';
import { isRideOpen, rideStanding } from '@/lib/events/rideStanding';
import { useAttendance } from '@/lib/events/useAttendance';
import { canSendEventMessage, socialChatOutbox } from '@/lib/messaging/eventChatOutbox';
import { wallTime } from '@/lib/platform/clock';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { EventChat } from './EventChat';
import { EventInvitations } from './EventInvitations';
import { EventParticipantsSheet } from './EventParticipantsSheet';
import { RideCompany } from './RideCompany';
import { RidePlace } from './RidePlace';
import { RideStatus } from './RideStatus';
import { useAttendanceMembers } from './useAttendanceMembers';

interface RideForAccountProps {
  event: SocialEvent;
  owner: string;
  onRefresh: () => void;
}

const POLL_MS = 15_000;

/** The outing as one signed-in rider may see it. */
export function RideForAccount({ event, owner, onRefresh }: RideForAccountProps) {
  const target: AttendanceTarget = { kind: 'event', id: event.id };
  const isAuthor = event.author_id === owner;
  const [isLeaving, setLeaving] = useState(false);
  const [failed, setFailed] = useState(false);
  const [isSheetOpen, setSheetOpen] = useState(false);
  const { busy, run } = useOneAtATime();

  const company = useQuery(
    event.id,
    async (signal) => {
      const membership = await getParticipation(event.id, owner, signal);
      const isParticipant = membership?.status === 'going';
      const hasAccess = isParticipant || isAuthor;
      return { isParticipant, group: hasAccess ? await getEventGroup(event.id, signal) : null };
    },
    { everyMs: POLL_MS },
  );
  const invitations = useQuery(event.id, (signal) => listEventInvitations(event.id, signal), {
    everyMs: POLL_MS,
  });
  const attendance = useAttendance([target]);
  const members = useAttendanceMembers(target);

  // What the rider may no longer see must not stay in view, whatever an old answer says.
  const state = company.error || isLeaving ? undefined : company.data;
  const group = state?.group ?? null;
  const isParticipant = !!state?.isParticipant;
  const row = attendance.get(target);
  const invitation = invitations.data?.find(({ profile_id: id }) => id === owner)?.status ?? null;
  const isOpen = isRideOpen(event);
  const isOver = event.status === 'cancelled' || eventHasEnded(event);
  const isOn = !isOver && Date.parse(event.starts_at) <= wallTime();

  const isListWanted = !!state && !group && !busy && !members.isKnown;
  const listMembers = useEffectEvent(() => void members.load());
  useEffect(() => {
    if (isListWanted) listMembers();
  }, [isListWanted]);

  const isFocused = useIsFocused();
  if (!isFocused && isSheetOpen) setSheetOpen(false);

  const reload = () =>
    Promise.all([company.reload(), invitations.reload(), attendance.load()]).then(() => {});

  /** Answers whether the server has confirmed it. */
  const change = async (action: () => Promise<void>, leaves = false): Promise<boolean> => {
    const isCurrent = whileAccount(owner);
    let isDone = false;
    await run(async () => {
      setFailed(false);
      if (leaves) {
        setLeaving(true);
        setSheetOpen(false);
      }
      try {
        await action();
        // The author keeps the chat, and what he has written there.
        if (leaves && !isAuthor && isCurrent()) await socialChatOutbox.discardEvent(event.id);
        isDone = true;
        if (isCurrent()) {
          setSheetOpen(false);
          members.clear();
        }
      } catch {
        if (isCurrent()) setFailed(true);
      }
      if (isCurrent()) await reload();
      setLeaving(false);
      if (isCurrent()) onRefresh();
    });
    return isDone;
  };
  const go = () => change(() => setGoing(target, true));
  /** For the sheet, which has its own words for what failed. */
  const confirmed = (work: Promise<boolean>) =>
    work.then((isDone) => {
      if (!isDone) throw new Error('not_confirmed');
    });

  const isRecording = useSessionStore((store) => store.isRecording && store.ownerId === owner);
  const unsorted = group ? group.members : members.rows;
  const people = [
    ...unsorted.filter(({ profile_id: id }) => id === owner),
    ...unsorted.filter(({ profile_id: id }) => id !== owner),
  ];
  const refresh = () => void reload().then(onRefresh);
  const mayInvite =
    isOpen && (isAuthor || isParticipant || invitation === 'pending' || invitation === 'accepted');
  const riders = state ? (
    <RideCompany
      owner={owner}
      isOver={isOver}
      people={people}
      count={group ? group.members.length : row?.count}
      members={group ? undefined : members}
      onOpen={() => setSheetOpen(true)}
    >
      {mayInvite ? (
        <EventInvitations
          event={event}
          participant={isParticipant}
          compact
          hideResponse
          hideList
          onChanged={refresh}
        />
      ) : null}
    </RideCompany>
  ) : null;

  return (
    <View style={sheet.block}>
      <RidePlace event={event} meeting={group?.meeting} />
      {group ? null : riders}
      <RideStatus
        standing={rideStanding(event, {
          isInCompany: state && !!group,
          participationFailed: !!company.error,
          attendance: row,
          invitation: invitations.isLoading ? undefined : invitation,
          detailsFailed: !!attendance.error || !!invitations.error,
        })}
        busy={busy}
        onGo={() => void go()}
        onDecide={(accept) => void change(() => decideInvitation(event.id, accept))}
        onRetry={() => {
          setFailed(false);
          void reload();
        }}
      />
      {failed ? (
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
            readOnly={!canSendEventMessage(event)}
          />
          {riders}
        </>
      ) : null}
      <OverlayPresence>
        {state && isSheetOpen ? (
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
                    visibility:
                      !row || attendance.error ? null : row.public_going ? 'public' : 'private',
                    onLeave: () => confirmed(change(() => setGoing(target, false), true)),
                    onMakePublic:
                      isOpen && row && !attendance.error && !row.public_going
                        ? () => confirmed(go())
                        : undefined,
                  }
                : undefined
            }
            onLoadMembers={(isFirst) => void members.load(isFirst)}
            onClose={() => setSheetOpen(false)}
            onChanged={refresh}
          />
        ) : null}
      </OverlayPresence>
    </View>
  );
}

const sheet = StyleSheet.create({ block: { gap: SPACE.xl } });

/*
 * Decides what a viewer may see and do about taking part in an event. Without an account only the
 * public attendance panel is shown; with one, a repeated check reads the participation, any needed
 * invitations and the company's data. The company is drawn only from a check that succeeded and
 * granted access. Changes of attendance or invitation start a new check and refresh the page.
 */
import { useState, type ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { Button } from '@/components/ui/Button';
import { ErrorText } from '@/components/ui/ErrorText';
import { SPACE, TYPE } from '@/components/ui/tokens';
import { getSocialAuthEpoch } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import type { SocialEvent } from '@/lib/events/event';
import { getEventGroup, getParticipation, listEventInvitations } from '@/lib/events/eventCompany';
import { eventParticipationEnded } from '@/lib/events/eventTiming';
import { forgetChat } from '@/lib/messaging/messenger';
import { useNow } from '@/lib/time/useNow';

import { AttendancePanel } from './AttendancePanel';
import { EventCompany } from './EventCompany';
import { EventInvitations } from './EventInvitations';
import { useViewer } from './useViewer';

interface EventParticipationProps {
  event: SocialEvent;
  /** Reads the event anew. */
  onRefresh: () => void;
  /** What the page says about the event, between who goes and the company. */
  children: ReactNode;
}

/** Who goes to an event that is no outing, and what its company knows. */
export function EventParticipation({ event, onRefresh, children }: EventParticipationProps) {
  const viewer = useViewer();
  const now = useNow('minute');
  // Undefined means the account is still being looked up, null that there is none. Treating them
  // alike would briefly show a signed-in rider the panel for guests.
  if (viewer === undefined) {
    return <Text style={TYPE.caption}>Проверяем аккаунт перед открытием участников и чата…</Text>;
  }
  if (viewer === null) {
    return (
      <>
        <AttendancePanel
          kind="event"
          id={event.id}
          cancelled={event.status === 'cancelled'}
          past={eventParticipationEnded(event, now)}
        />
        {children}
      </>
    );
  }
  // Everything that access depends on goes into the key. If the account, the session epoch, the
  // audience or the author changes, the inner component is mounted anew and holds no state from
  // the earlier one.
  const scope = [event.id, viewer, getSocialAuthEpoch(), event.audience, event.author_id];
  return (
    <ParticipationForAccount
      key={scope.join(' ')}
      event={event}
      account={viewer}
      onRefresh={onRefresh}
    >
      {children}
    </ParticipationForAccount>
  );
}

/**
 * Half a minute between checks, so that a removal made on another device also reaches an open
 * page.
 */
const POLL_MS = 30_000;

function ParticipationForAccount({
  event,
  account,
  onRefresh,
  children,
}: EventParticipationProps & { account: string }) {
  const isAuthor = event.author_id === account;
  // The author of an invite-only event needs no invitation to respond.
  const needsInvitation = event.audience === 'invite' && !isAuthor;
  const [panel, setPanel] = useState(0);
  const now = useNow('minute');
  const check = useQuery(
    event.id,
    async (signal) => {
      // Participation comes first because the rest depends on it. Only a 'going' rider or the
      // author has the group fetched; for anyone else the stored chat is forgotten before the
      // result is returned.
      const membership = await getParticipation(event.id, account, signal);
      const invitations = needsInvitation ? await listEventInvitations(event.id, signal) : [];
      const isParticipant = membership?.status === 'going';
      const hasAccess = isParticipant || isAuthor;
      if (!hasAccess) await forgetChat(account, { kind: 'event', id: event.id });
      return {
        isParticipant,
        isAccepted: invitations.some(
          ({ profile_id: id, status }) => id === account && status === 'accepted',
        ),
        group: hasAccess ? await getEventGroup(event.id, signal) : null,
      };
    },
    { everyMs: POLL_MS, anew: 'return' },
  );
  // A failed check hides earlier data as well: access that cannot be confirmed is treated as none,
  // and the company disappears until a check succeeds.
  const state = check.error ? undefined : check.data;
  // False while loading, so on an invite-only event a rider cannot respond until the check has
  // answered.
  const isParticipant = !!state?.isParticipant;

  const refresh = () => {
    void check.reload();
    onRefresh();
  };
  return (
    <>
      <AttendancePanel
        key={panel}
        kind="event"
        id={event.id}
        cancelled={event.status === 'cancelled'}
        past={eventParticipationEnded(event, now)}
        canRespond={isParticipant || !needsInvitation || !!state?.isAccepted}
        onChanged={(going) => {
          // Who has left may not see the company a moment longer.
          if (!going && !isAuthor) {
            // Must come before `refresh`, whose answer takes time. The acceptance is kept, so the
            // rider can still change their mind on an invite-only event.
            check.replace({ isParticipant: false, isAccepted: !!state?.isAccepted, group: null });
          }
          refresh();
        }}
        memberActions={
          <EventInvitations
            event={event}
            participant={isParticipant}
            onChanged={() => {
              // A new key mounts the attendance panel again, so it does not keep an answer from
              // before the invitation changed.
              setPanel((version) => version + 1);
              refresh();
            }}
          />
        }
      />
      {children}
      {check.error ? (
        <View style={sheet.problem}>
          <ErrorText text="Не удалось проверить участие и доступ. Подключитесь к сети и обновите." />
          <Button
            title="Повторить загрузку"
            icon="refresh"
            kind="secondary"
            onPress={() => void check.reload()}
          />
        </View>
      ) : state ? null : (
        <Text style={TYPE.caption}>Загружаем участников…</Text>
      )}
      {state?.group ? (
        <EventCompany
          event={event}
          account={account}
          group={state.group}
          isParticipant={isParticipant}
          onSaved={() => void check.reload()}
        />
      ) : null}
    </>
  );
}

const sheet = StyleSheet.create({ problem: { gap: SPACE.m } });

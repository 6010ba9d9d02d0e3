/*
 * Shows an invitation to lead a trip with two answers, which share one command and are disabled
 * together while it is busy.
 */
import { Button } from '@/components/ui/Button';
import type { GuideTrip, TripLeader } from '@/lib/guides/records';

import { TextCard } from '../kit/TextCard';
import type { CommandControl } from '../kit/useCommand';

interface LeaderInvitationProps {
  trip: GuideTrip;
  invitation: TripLeader;
  command: CommandControl;
}

/** Another guide asks this one to lead the trip with them. */
export function LeaderInvitation({ trip, invitation, command }: LeaderInvitationProps) {
  // The trip is named by its event id, but the revision is the invitation's own, not the trip's.
  // The peer sent is the profile the invitation is for.
  const decide = (decision: 'accept' | 'decline') =>
    void command.run(
      'leader_decide',
      trip.event_id,
      { peer: invitation.profile_id, decision },
      invitation.revision,
    );
  return (
    <TextCard
      title="Вас приглашают ведущим"
      text="Места клиентов не расходуются. Управляет заявками организатор."
    >
      <Button
        title="Принять приглашение"
        disabled={command.disabled}
        onPress={() => decide('accept')}
      />
      <Button
        title="Отклонить"
        kind="secondary"
        disabled={command.disabled}
        onPress={() => decide('decline')}
      />
    </TextCard>
  );
}

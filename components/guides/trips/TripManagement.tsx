/*
 * Shows the organiser's controls for one trip: editing, recruiting, a second guide and cancelling.
 * Editing opens another screen, while the other changes go through `command.run` with the trip's
 * id and a revision. Nothing is changed locally; the buttons follow the `trip` that is passed in.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';

import { Button } from '@/components/ui/Button';
import type { GuideTrip } from '@/lib/guides/records';
import { isOpenApplication } from '@/lib/guides/tripRules';
import { showAlert } from '@/lib/platform/alerts';

import { TextCard } from '../kit/TextCard';
import type { CommandControl } from '../kit/useCommand';
import { LeaderPicker } from './LeaderPicker';

/**
 * `command` is shared by all the buttons here, so its `disabled` blocks them together. Opening the
 * edit screen and unfolding the invitation stay possible, since neither runs a command.
 */
interface TripManagementProps {
  trip: GuideTrip;
  command: CommandControl;
}

/** What the organising guide can change about a trip that is still ahead. */
export function TripManagement({ trip, command }: TripManagementProps) {
  const router = useRouter();
  const [isInviting, setInviting] = useState(false);
  // `revision` belongs to the trip and goes with its commands. Removing a leader sends
  // `leader.revision` instead, because that command acts on the leader's own record.
  const { event_id: id, revision, recruiting, applications, leaders, guide_id: guide } = trip;
  const { disabled } = command;
  // Only asks; the command runs from the second button of the alert. Leaving the alert by the
  // first one changes nothing.
  const cancel = () =>
    showAlert('Отменить поездку?', 'Все заявки будут отменены, участники получат уведомление.', [
      { text: 'Оставить', style: 'cancel' },
      {
        text: 'Отменить поездку',
        style: 'destructive',
        // Uses the revision from the render in which the question was asked.
        onPress: () => void command.run('trip_cancel', id, {}, revision),
      },
    ]);
  return (
    <TextCard title="Управление поездкой">
      <Button
        title={
          applications.some(isOpenApplication)
            ? 'Изменить места и детали встречи'
            : 'Изменить маршрут и даты'
        }
        icon="edit"
        kind="secondary"
        onPress={() => router.push(`/guides/manage/trip/${id}`)}
      />
      <Button
        title={recruiting ? 'Закрыть набор' : 'Открыть набор'}
        kind="secondary"
        disabled={disabled || trip.event.audience === 'invite'}
        onPress={() => void command.run('trip_recruitment', id, { open: !recruiting }, revision)}
      />
      <Button
        title="Пригласить второго гида"
        icon="addRider"
        kind="secondary"
        expanded={isInviting}
        onPress={() => setInviting(!isInviting)}
      />
      {isInviting ? (
        <LeaderPicker
          account={guide}
          disabled={disabled}
          onChoose={(peer) => void command.run('leader_invite', id, { peer }, revision)}
        />
      ) : null}
      {leaders
        .filter(({ status }) => status === 'pending' || status === 'accepted')
        .map((leader) => (
          <Button
            key={leader.profile_id}
            title={`Убрать ведущего: ${leader.name || 'Гид'}`}
            kind="secondary"
            disabled={disabled}
            onPress={() =>
              void command.run(
                'leader_invite',
                id,
                { peer: leader.profile_id, decision: 'revoke' },
                leader.revision,
              )
            }
          />
        ))}
      <Button
        title="Отменить поездку для всех"
        kind="danger"
        disabled={disabled}
        onPress={cancel}
      />
    </TextCard>
  );
}

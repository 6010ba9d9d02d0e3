/*
 * Shows one application to a trip and the decisions its viewer may take. The guide can write to
 * the applicant and confirm or decline while it is pending; both sides can cancel an open one
 * until the ride is over. Each action sends the application's own id and revision through the
 * shared command.
 */
import { useRouter } from 'expo-router';
import { Text } from 'react-native';

import { Action } from '@/components/ui/Action';
import { Button } from '@/components/ui/Button';
import { TYPE } from '@/components/ui/tokens';
import { rubles } from '@/lib/guides/pricing';
import type { GuideTrip, TripApplication } from '@/lib/guides/records';
import {
  freePlaces,
  isAhead,
  isOpenApplication,
  peopleText,
  tripEnd,
} from '@/lib/guides/tripRules';
import { useNow } from '@/lib/time/useNow';

import { confirmCancel } from '../kit/confirmCancel';
import { labels } from '../kit/labels';
import { TextCard } from '../kit/TextCard';
import type { CommandControl } from '../kit/useCommand';

interface TripApplicationCardProps {
  trip: GuideTrip;
  application: TripApplication;
  isGuide: boolean;
  command: CommandControl;
}

/** A company that wants to go: its guide decides, and both sides can call it off. */
export function TripApplicationCard({
  trip,
  application,
  isGuide,
  command,
}: TripApplicationCardProps) {
  const router = useRouter();
  const { id, revision, profile_id: peer, status, party_size: party, rentals, note } = application;
  const decide = (decision: 'confirm' | 'decline') =>
    void command.run('application_decide', id, { decision }, revision);
  // A minute's tick lets the confirm and cancel buttons change while the card stays on screen.
  const now = useNow('minute');
  // Governs confirming alone, so a guide can still decline when the trip is full or no longer
  // ahead. With 3 free places a party of 3 fits and one of 4 doesn't; a party is never split.
  const hasRoom = isAhead(trip.event, now) && party <= freePlaces(trip);
  // True from the very moment the trip ends, and just for confirmed applications: a pending one
  // isn't treated as ridden however late it is.
  const isRidden = status === 'confirmed' && Date.parse(tripEnd(trip)) <= now;
  // Cancelling goes through confirmCancel first, while confirming and declining are sent at the
  // press.
  return (
    <TextCard title={isGuide ? application.name || 'Участник' : 'Ваша заявка'}>
      <Text style={TYPE.body}>
        {labels[status]} · {peopleText(party)} · {rubles(application.total_minor)}
      </Text>
      <Text style={TYPE.caption}>
        Аренда: {rentals} · {note || 'Без пожеланий'}
      </Text>
      {isGuide && peer ? (
        <Button
          title="Написать заявителю"
          icon="messages"
          kind="secondary"
          onPress={() => router.push({ pathname: '/messages/new', params: { peer } })}
        />
      ) : null}
      {isGuide && status === 'pending' ? (
        <>
          <Button
            title={`Подтвердить ${party} мест`}
            disabled={command.disabled || !hasRoom}
            onPress={() => decide('confirm')}
          />
          <Button
            title="Отклонить заявку"
            kind="secondary"
            disabled={command.disabled}
            onPress={() => decide('decline')}
          />
        </>
      ) : null}
      {isOpenApplication(application) && !isRidden ? (
        <Action
          title={isGuide ? 'Отменить заявку компании' : 'Отменить всю заявку'}
          disabled={command.disabled}
          onPress={() =>
            confirmCancel(() => void command.run('application_cancel', id, {}, revision))
          }
        />
      ) : null}
    </TextCard>
  );
}

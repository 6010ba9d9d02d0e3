/*
 * Gives the guide a short view of the cabinet: what waits for an answer and which trips come next.
 * It cuts the lists prepared in cabinet down to a few cards and passes the rest to the fuller
 * sections through onOpen. A guide with no activity and no block is first invited to add a route.
 */
import { useRouter } from 'expo-router';
import { Text } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Section } from '@/components/ui/Section';
import { TYPE } from '@/components/ui/tokens';
import type { Cabinet } from '@/lib/guides/cabinet';

import { CardButton } from '../kit/CardButton';
import { TextCard } from '../kit/TextCard';
import { Applications, Invitations, Requests } from './cards';
import { BlockCard, CabinetLink, type CabinetProps } from './parts';

/**
 * Shared by requests and applications, with requests served first. Two new requests leave room for
 * one application, and three leave room for none.
 */
const MOST_WAITING = 3;
/**
 * Invitations have their own limit. The link to all of them appears from the third one on.
 */
const MOST_INVITATIONS = 2;
const MOST_TRIPS = 3;

/** What needs the guide first. */
export function CabinetOverview({ cabinet, onOpen }: CabinetProps) {
  const router = useRouter();
  const { waiting, newRequests, pendingApplications, pendingInvitations, comingTrips } = cabinet;
  // The heading counts invitations too, the link below does not. With waiting at 4 and one
  // invitation, the heading says 5 and the link says 4.
  const total = waiting + pendingInvitations.length;
  const requests = newRequests.slice(0, MOST_WAITING);
  // The starter card is left out when there is a block reason, since BlockCard above has the word
  // then.
  return (
    <>
      <BlockCard cabinet={cabinet} />
      {cabinet.hasActivity || cabinet.blockReason ? null : (
        <TextCard
          title="Добавьте первый маршрут"
          text="Укажите, куда вы возите участников, сколько это стоит и что входит в цену."
        >
          <Button
            title="Добавить маршрут и стоимость"
            onPress={() => router.push('/guides/manage/program/new')}
          />
        </TextCard>
      )}
      <Section title={`Ждут ответа${total > 0 ? ` · ${total}` : ''}`}>
        {total === 0 ? <Text style={TYPE.caption}>Новых заявок и приглашений нет.</Text> : null}
        <Requests incoming requests={requests} />
        <Applications applications={pendingApplications.slice(0, MOST_WAITING - requests.length)} />
        <Invitations invitations={pendingInvitations.slice(0, MOST_INVITATIONS)} />
        <CabinetLink
          title={waiting > 0 ? `Все заявки · ${waiting} ждут ответа` : 'Все заявки'}
          onPress={() => onOpen('requests')}
        />
        {pendingInvitations.length > MOST_INVITATIONS ? (
          <CabinetLink title="Все приглашения ведущим" onPress={() => onOpen('trips')} />
        ) : null}
      </Section>
      <Section title="Ближайшие туры">
        <ComingTrips trips={comingTrips.slice(0, MOST_TRIPS)} />
        <CabinetLink title="Все туры и создание" onPress={() => onOpen('trips')} />
      </Section>
    </>
  );
}

/**
 * Draws the trips in the order received; the limit has already been applied by the caller.
 */
function ComingTrips({ trips }: Pick<Cabinet, 'trips'>) {
  const router = useRouter();
  if (trips.length === 0) {
    return (
      <Text style={TYPE.caption}>
        Ближайших туров пока нет. Создайте поездку по маршруту на удобную дату.
      </Text>
    );
  }
  // No time zone is passed to the formatter, so the start is written in the device's own zone.
  return trips.map(({ id, title, starts_at: start }) => (
    <CardButton key={id} title={title} onPress={() => router.push(`/guides/trip/${id}`)}>
      <Text style={TYPE.body}>
        {new Date(start).toLocaleString('ru-RU', {
          day: 'numeric',
          month: 'long',
          hour: '2-digit',
          minute: '2-digit',
        })}
      </Text>
    </CardButton>
  ));
}

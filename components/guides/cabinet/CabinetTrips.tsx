/*
 * Renders the trips view of the cabinet from the `cabinet` object it is given and fetches nothing
 * itself. The heading's button pushes the route for a new trip and is enabled only without a
 * `blockReason` and with `mayOpenTrip`. Trips and invitations open by route, while the card about
 * prices switches the view through `onOpen`.
 */
import { useRouter } from 'expo-router';
import { Text } from 'react-native';

import { Button } from '@/components/ui/Button';
import { Card } from '@/components/ui/Card';
import { TYPE } from '@/components/ui/tokens';

import { CardButton } from '../kit/CardButton';
import { Invitations } from './cards';
import { AddAction, AddHeading, BlockCard, type CabinetProps } from './parts';

/** Trips on their dates, and those of others that the guide is asked to lead. */
export function CabinetTrips({ cabinet, onOpen }: CabinetProps) {
  const router = useRouter();
  // `blockReason` outranks `mayOpenTrip`: while there is one, `BlockCard` explains it and the card
  // about prices stays hidden, so the guide sees one obstacle at a time. Without a reason, a false
  // `mayOpenTrip` brings up the card about prices instead.
  const { trips, invitations, blockReason, mayOpenTrip } = cabinet;
  return (
    <>
      <AddHeading title="Туры">
        <AddAction
          title="Создать"
          label="Создать тур"
          disabled={!!blockReason || !mayOpenTrip}
          onPress={() => router.push('/guides/manage/trip/new')}
        />
      </AddHeading>
      <Text style={TYPE.caption}>Поездки на конкретные даты с набором участников.</Text>
      <BlockCard cabinet={cabinet} />
      {blockReason || mayOpenTrip ? null : (
        <Card>
          <Text style={TYPE.body}>
            Для набора группы сначала опубликуйте маршрут с точной ценой. Маршрут с ценой «от»
            подходит для индивидуального согласования.
          </Text>
          <Button title="Перейти к маршрутам и ценам" onPress={() => onOpen('routes')} />
        </Card>
      )}
      {trips.length === 0 ? (
        <Text style={TYPE.caption}>
          Туров пока нет. Здесь появятся поездки на назначенные даты.
        </Text>
      ) : null}
      {trips.map(({ id, title, starts_at: start, status }) => (
        <CardButton key={id} title={title} onPress={() => router.push(`/guides/trip/${id}`)}>
          <Text style={TYPE.body}>
            {new Date(start).toLocaleDateString('ru-RU')} ·{' '}
            {status === 'cancelled' ? 'Отменена' : 'Поездка'}
          </Text>
        </CardButton>
      ))}
      <Invitations invitations={invitations} />
    </>
  );
}

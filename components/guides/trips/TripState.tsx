/*
 * Sums up one trip in a card: start, end, zone, place, confirmed riders and the state of
 * recruiting. All times are shown in the zone of the event, or in the default one if it has none.
 */
import { Text } from 'react-native';

import { TYPE } from '@/components/ui/tokens';
import { DEFAULT_TIMEZONE } from '@/lib/events/eventZone';
import { tripDate, zoneLabel } from '@/lib/guides/dates';
import type { GuideTrip } from '@/lib/guides/records';
import { freePlaces, isAhead, tripEnd } from '@/lib/guides/tripRules';
import { useNow } from '@/lib/time/useNow';

import { TextCard } from '../kit/TextCard';

/** When and where the trip goes, and whether there is room. */
export function TripState({ trip }: { trip: GuideTrip }) {
  const { event, terms, capacity, used, minimum, recruiting } = trip;
  const now = useNow('minute');
  const zone = event.timezone ?? DEFAULT_TIMEZONE;
  // Cancellation comes first, as it outweighs an open recruitment. Free places appear only while
  // recruiting is on and the trip is ahead; `now` renews by the minute, so the text changes
  // without new data.
  const state =
    event.status === 'cancelled'
      ? 'Поездка отменена'
      : recruiting && isAhead(event, now)
        ? `Свободно ${freePlaces(trip)} из ${capacity} мест`
        : 'Набор закрыт';
  return (
    <TextCard title={tripDate(event.starts_at, zone)}>
      <Text style={TYPE.body}>До {tripDate(tripEnd(trip), zone)}</Text>
      <Text style={TYPE.caption}>
        Часовой пояс: {zoneLabel(zone)} · {terms.place.label}
      </Text>
      <Text style={TYPE.strong}>{state}</Text>
      <Text style={TYPE.caption}>
        Подтверждено {used} · минимум для поездки {minimum}
      </Text>
    </TextCard>
  );
}

/*
 * Puts a request and its answer into words as two text cards: one reads what was asked from
 * request.data, the other reads the guide's terms from offer.data. Neither holds state. They share
 * companyText, so party and rentals read alike and can be compared. The offer card takes the
 * request as well, to compare prices, to pass its program to offerExcluded and to show the reply
 * deadline while the status is 'offered'.
 */
import { StyleSheet, Text } from 'react-native';

import { TYPE } from '@/components/ui/tokens';
import { COLORS } from '@/lib/config/palette';
import { requestDatesLabel, tripDate, zoneLabel } from '@/lib/guides/dates';
import { offerExcluded, rubles } from '@/lib/guides/pricing';
import type { GuideOffer, GuideRequest } from '@/lib/guides/records';
import { peopleText } from '@/lib/guides/tripRules';

import { TextCard } from '../kit/TextCard';

/**
 * Rentals are left out at zero: with 0 the result is just the people text, with 2 it gains " ·
 * аренда 2".
 */
const companyText = (party: number, rentals: number) =>
  `${peopleText(party)}${rentals > 0 ? ` · аренда ${rentals}` : ''}`;

/** What the rider has asked for. */
export function RequestCard({ request, isGuide }: { request: GuideRequest; isGuide: boolean }) {
  // The title names the other side, so a guide sees the client and a client the guide; an empty
  // name falls back to a general title.
  const { data, client_name: client, guide_name: guide } = request;
  return (
    <TextCard title={isGuide ? client || 'Запрос участника' : guide || 'Ваш гид'}>
      {data.program_title ? <Text style={TYPE.strong}>{data.program_title}</Text> : null}
      <Text style={TYPE.body}>{companyText(data.party_size, data.rentals)}</Text>
      <Text style={TYPE.body}>Желаемые даты: {requestDatesLabel(data)}</Text>
      {data.total_minor === null ? null : (
        <Text style={TYPE.body}>
          По прайсу за компанию: {data.program?.price_from ? 'от ' : ''}
          {rubles(data.total_minor)}
        </Text>
      )}
      {data.note ? <Text style={TYPE.caption}>{data.note}</Text> : null}
    </TextCard>
  );
}

interface OfferCardProps {
  request: GuideRequest;
  offer: GuideOffer;
  /**
   * Passed in, so the card agrees with the clock its parent reads.
   */
  isExpired: boolean;
}

/** What the guide offers for it. */
export function OfferCard({ request, offer, isExpired }: OfferCardProps) {
  const { data: terms, expires_at: expiresAt } = offer;
  const { timezone: zone } = terms;
  // Null means the request carried no price, so there is nothing to compare. 1000 asked against
  // 1200 offered shows the note; equal sums don't.
  const asked = request.data.total_minor;
  return (
    <TextCard title={isExpired ? 'Истёкшее предложение' : 'Предложение гида'}>
      <Text style={sheet.price}>{rubles(terms.total_minor)} за всю компанию</Text>
      {asked !== null && asked !== terms.total_minor ? (
        <Text style={TYPE.caption}>
          Стоимость уточнена гидом. В запросе: {rubles(asked)}. Проверьте состав услуг перед
          подтверждением.
        </Text>
      ) : null}
      <Text style={TYPE.body}>{companyText(terms.party_size, terms.rentals)}</Text>
      <Text style={TYPE.strong}>
        {tripDate(terms.starts_at, zone)} — {tripDate(terms.ends_at, zone)}
      </Text>
      <Text style={TYPE.body}>
        {terms.place.label} · пояс {zoneLabel(zone)}
      </Text>
      <Text style={TYPE.body}>Включено: {terms.included}</Text>
      <Text style={TYPE.body}>
        Доплаты и не включено:{' '}
        {offerExcluded({ ...terms, program: request.data.program }) || 'Не указаны'}
      </Text>
      <Text style={TYPE.body}>Отмена: {terms.cancellation}</Text>
      {request.status === 'offered' ? (
        <Text style={TYPE.caption}>
          Ответить до {tripDate(expiresAt, zone)}. Дата согласуется после вашего подтверждения.
        </Text>
      ) : null}
      <Text style={TYPE.caption}>Оплата напрямую гиду.</Text>
    </TextCard>
  );
}

const sheet = StyleSheet.create({ price: { ...TYPE.section, color: COLORS.accent } });

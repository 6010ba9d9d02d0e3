/*
 * Draws requests, applications and invitations as lists of `CardButton`, where each card opens its
 * request or trip by route. The components return bare arrays, so an empty list renders nothing,
 * and headings or hints are up to the caller.
 */
import { useRouter } from 'expo-router';
import { Text } from 'react-native';

import { TYPE } from '@/components/ui/tokens';
import { requestDatesLabel } from '@/lib/guides/dates';
import type { GuideDashboard, GuideRequest } from '@/lib/guides/records';
import { peopleText } from '@/lib/guides/tripRules';

import { CardButton } from '../kit/CardButton';
import { labels } from '../kit/labels';

interface RequestsProps {
  requests: readonly GuideRequest[];
  /** The account is the guide who is asked. */
  incoming?: boolean;
}

/**
 * The title names the other side: the client when `incoming`, otherwise the guide, with a fixed
 * text when the name is empty. Status `requested` tells a guide that an answer is needed, while
 * the rider sees its usual label.
 */
export function Requests({ requests, incoming = false }: RequestsProps) {
  const router = useRouter();
  return requests.map(({ id, status, data, client_name: client, guide_name: guide }) => (
    <CardButton
      key={id}
      title={incoming ? client || 'Запрос участника' : guide || 'Ваша поездка'}
      onPress={() => router.push(`/guides/request/${id}`)}
    >
      <Text style={TYPE.strong}>
        {incoming && status === 'requested' ? 'Нужно ответить' : labels[status]}
      </Text>
      <Text style={TYPE.caption}>
        {requestDatesLabel(data)} · {peopleText(data.party_size)}
      </Text>
      {data.program_title ? <Text style={TYPE.caption}>{data.program_title}</Text> : null}
    </CardButton>
  ));
}

/**
 * Keyed by the application but opening the trip in `event_id`, so two applications for one trip
 * stay distinct and lead to the same page.
 */
export function Applications({ applications }: Pick<GuideDashboard, 'applications'>) {
  const router = useRouter();
  return applications.map(({ id, event_id: trip, title, party_size: party, status }) => (
    <CardButton
      key={id}
      title={title || 'Поездка'}
      onPress={() => router.push(`/guides/trip/${trip}`)}
    >
      <Text style={TYPE.body}>
        {peopleText(party)} · {labels[status]}
      </Text>
    </CardButton>
  ));
}

/** To lead trips of other guides. */
export function Invitations({ invitations }: Pick<GuideDashboard, 'invitations'>) {
  // The trip is the key here, so the list must hold it once at most.
  const router = useRouter();
  return invitations.map(({ event_id: trip, title }) => (
    <CardButton
      key={trip}
      title="Приглашение ведущим"
      onPress={() => router.push(`/guides/trip/${trip}`)}
    >
      <Text style={TYPE.body}>{title}</Text>
    </CardButton>
  ));
}

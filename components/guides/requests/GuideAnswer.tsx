/*
 * Picks how a guide can answer a request, after loading the guide's own dashboard. If the wanted
 * route is still offered, an offer form for it opens; if the rider named no route, the guide fills
 * in a trip; if the route is gone, only a note remains. Both forms share one set of props and save
 * through the same `offer_save` command.
 */
import { Text } from 'react-native';

import { TYPE } from '@/components/ui/tokens';
import { dashboard } from '@/lib/guides/api';
import type { GuideRequest } from '@/lib/guides/records';
import { useRemote } from '@/lib/guides/useRemote';

import { Feedback } from '../kit/Feedback';
import type { CommandControl } from '../kit/useCommand';
import { TripFields } from '../trips/TripFields';
import { RequestOfferForm } from './RequestOfferForm';

interface GuideAnswerProps {
  /** Tells this answer from earlier ones. */
  name: string;
  request: GuideRequest;
  command: CommandControl;
}

/** Where the guide answers, by a route that is still offered. */
export function GuideAnswer({ name, request, command }: GuideAnswerProps) {
  const { data: cabinet, error, loading, refresh } = useRemote(dashboard, ['dashboard']);
  if (!cabinet) return <Feedback loading={loading} error={error} retry={() => void refresh()} />;

  const { program_id: wanted, party_size: party, rentals } = request.data;
  // A missing profile counts as having no routes, so the choice below still works.
  const programs = (cabinet.profile?.programs ?? []).filter(
    ({ published, suspended }) => published && !suspended,
  );
  const program = programs.find(({ id }) => id === wanted);
  const form = {
    name,
    disabled: command.disabled,
    isSent: command.isSent,
    onError: command.setError,
    // The revision is that of the request the guide is looking at, and goes along with the offer.
    onSave: (offer: object) => void command.run('offer_save', request.id, offer, request.revision),
  };
  if (program) {
    // No profile data and an empty list of areas both end as null.
    const area = cabinet.profile?.data?.areas[0] ?? null;
    return <RequestOfferForm {...form} request={request} program={program} area={area} />;
  }
  // Reached with no match. A request for route "a" that is now suspended has `wanted` set and
  // falls through to the note; one without a route gets the trip form.
  if (!wanted) {
    return (
      <TripFields
        {...form}
        version={request.revision}
        programs={programs}
        offer={{ party, rentals }}
      />
    );
  }
  return (
    <Text style={TYPE.body}>Маршрут скрыт или недоступен. Обсудите другой маршрут в чате.</Text>
  );
}

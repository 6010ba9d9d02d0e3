/*
 * Creates a group trip or edits an existing one, using the same form for both. The guide's routes
 * and the trip are loaded together, then a saved trip is reshaped into the form's own layout. Open
 * applications lock most of the terms. Saving runs one command, and its result leads to the trip's
 * page.
 */
import { useLocalSearchParams, useRouter } from 'expo-router';
import { Text } from 'react-native';

import { useLeadOn } from '@/components/header/useLeadOn';
import { TYPE } from '@/components/ui/tokens';
import { DEFAULT_TIMEZONE } from '@/lib/events/eventZone';
import { dashboard, tripDetail } from '@/lib/guides/api';
import type { GuideTrip } from '@/lib/guides/records';
import { isOpenApplication, exactMeetingPoint, tripEnd } from '@/lib/guides/tripRules';
import type { SavedTrip } from '@/lib/guides/tripForm';
import { useRemote } from '@/lib/guides/useRemote';
import { randomUuid } from '@/lib/platform/crypto';
import { useWritten } from '@/lib/writing/useEditor';

import { Feedback } from './kit/Feedback';
import { GuideGate } from './kit/GuideGate';
import { GuidePage } from './kit/GuidePage';
import { useCommand } from './kit/useCommand';
import { TripFields } from './trips/TripFields';

const NEW = 'new';

/** Where a guide opens a group for a date, and changes what can still change. */
export function TripEditor() {
  const { id } = useLocalSearchParams<{ id: string }>();
  return (
    <GuideGate title="Набор группы">
      {(account) => <EditTrip key={id} account={account} id={id} />}
    </GuideGate>
  );
}

/**
 * Builds the form's starting values from a loaded trip. Absent meeting text becomes an empty
 * string and an absent time zone becomes the default one.
 */
function savedTrip(trip: GuideTrip): SavedTrip {
  // Everything in the terms except the place travels as pricing, so a field added to the terms
  // lands there without a change here.
  const { place, ...pricing } = trip.terms;
  const { starts_at, timezone } = trip.event;
  return {
    program_id: trip.program_id,
    starts_at,
    ends_at: tripEnd(trip),
    timezone: timezone ?? DEFAULT_TIMEZONE,
    place,
    meeting: trip.meeting ?? '',
    coordinate: exactMeetingPoint(trip),
    capacity: trip.capacity,
    minimum: trip.minimum,
    pricing,
  };
}

function EditTrip({ account, id }: { account: string; id: string }) {
  const router = useRouter();
  const leadOn = useLeadOn();
  const isNew = id === NEW;
  // The id of a new trip is chosen on the device before the first save. An existing trip is saved
  // under its event_id instead.
  const [newId] = useWritten('new trip', randomUuid);
  // Both requests run side by side, and a failure of either fails the whole load. A guide without
  // a profile gets an empty list of routes.
  const { data, error, loading, refresh } = useRemote(async () => {
    const [cabinet, trip] = await Promise.all([dashboard(), isNew ? null : tripDetail(id)]);
    return { programs: cabinet.profile?.programs ?? [], trip };
  }, [id]);
  const command = useCommand(
    account,
    `trip-edit:${id}`,
    (result) => leadOn(() => router.dismissTo(`/guides/trip/${result.id}`)),
    { refresh },
  );
  const trip = data?.trip;
  // One open application is enough: with five closed and one open the terms are locked. A new trip
  // has no applications, so it is never locked.
  const locked = !!trip?.applications.some(isOpenApplication);
  // Routes offered in the form must be published and not suspended. One with price_from set is
  // also left out when creating, but stays in the list when an existing trip is edited.
  return (
    <GuidePage>
      <Feedback loading={loading} error={error} retry={() => void refresh()} />
      {command.controls}
      {locked ? (
        <Text style={TYPE.caption}>
          Есть заявки: можно менять лимит мест и уточнять встречу. Для других условий нужна новая
          поездка.
        </Text>
      ) : null}
      {data ? (
        <TripFields
          version={trip?.revision}
          programs={data.programs.filter(
            (program) =>
              program.published && !program.suspended && (trip || !program.data.price_from),
          )}
          initial={trip ? savedTrip(trip) : undefined}
          locked={locked}
          disabled={command.disabled}
          isSent={command.isSent}
          onError={command.setError}
          onSave={(input) =>
            void command.run('trip_save', trip?.event_id ?? newId, input, trip?.revision ?? null)
          }
        />
      ) : null}
    </GuidePage>
  );
}

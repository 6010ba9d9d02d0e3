/*
 * Gives those on a trip the meeting text, map, directions, group, ride recording and chat. All but
 * the text and the chat require the event to be published, so the chat can still be reached in
 * other states.
 */
import { useRouter } from 'expo-router';

import { EventGroupButton } from '@/components/events/page/EventGroupButton';
import { MeetingDirections } from '@/components/events/page/MeetingDirections';
import { MeetingMap } from '@/components/events/page/MeetingMap';
import { RecordEventButton } from '@/components/recording/RecordEventButton';
import { Button } from '@/components/ui/Button';
import type { GuideTrip } from '@/lib/guides/records';
import { exactMeetingPoint, rideDoubt } from '@/lib/guides/tripRules';
import { useNow } from '@/lib/time/useNow';

import { TextCard } from '../kit/TextCard';

/** What only those who go may know and use. */
export function ParticipantsCard({ trip }: { trip: GuideTrip }) {
  const router = useRouter();
  const { event_id: id, event, meeting } = trip;
  // Renewed each minute because the notice on the recording button depends on the time.
  const now = useNow('minute');
  // May be empty, in which case both map and directions are left out. Its fields are spread as
  // props, so their names must match what both components expect.
  const point = exactMeetingPoint(trip);
  return (
    <TextCard title="Для участников" text={meeting ?? undefined}>
      {event.status === 'published' ? (
        <>
          {point ? (
            <>
              <MeetingMap {...point} />
              <MeetingDirections {...point} />
            </>
          ) : null}
          <EventGroupButton eventId={id} />
          <RecordEventButton
            context={{ kind: 'event', id, title: event.title, date: event.starts_at }}
            notice={rideDoubt(trip, now)}
          />
        </>
      ) : null}
      <Button
        title="Чат поездки"
        icon="messages"
        kind="secondary"
        onPress={() => router.push(`/messages/event/${id}`)}
      />
    </TextCard>
  );
}

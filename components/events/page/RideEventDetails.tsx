import type { SocialEvent } from '@/lib/events/event';

import { EventLinks } from './EventLinks';
import { EventChips, EventDescription, EventHeading } from './EventTexts';
import { RideDays } from './RideDays';
import { RideParticipation } from './RideParticipation';

export interface EventDetailsProps {
  event: SocialEvent;
  /** Grows with every pull: the weather is asked for anew. */
  refreshKey: number;
  onRefresh: () => void;
  /** Shown at the top of the page. */
  onFailure: (text: string) => void;
}

/** An outing. */
export function RideEventDetails({ event, refreshKey, onRefresh, onFailure }: EventDetailsProps) {
  return (
    <>
      <EventHeading event={event} />
      <RideDays event={event} refreshKey={refreshKey} />
      <EventDescription text={event.description} />
      <EventChips event={event} />
      <RideParticipation event={event} onRefresh={onRefresh} />
      <EventLinks event={event} onFailure={onFailure} />
    </>
  );
}

/*
 * Picks the point to show for a published ride: the exact meeting point if this rider has been
 * given one, else the event's public point, else nothing.
 */
import { isOnEarth, type Coordinate } from '@/lib/geo/coordinate';

import { hasPublicPoint, type EventMeeting, type SocialEvent } from './event';

/** Where riders of an outing gather, as exactly as this rider may know it. */
export interface MeetingPoint {
  coordinate: Coordinate;
  label: 'Сбор' | 'Место выезда' | 'Район выезда';
  /** Only the company knows it. */
  private: boolean;
}

type MeetingEvent = Pick<
  SocialEvent,
  'id' | 'kind' | 'status' | 'public_lat' | 'public_lng' | 'location_precision'
>;

export function meetingPoint(
  event: MeetingEvent | null | undefined,
  meeting: Omit<EventMeeting, 'meeting_details'> | null | undefined,
): MeetingPoint | null {
  if (event?.kind !== 'ride' || event.status !== 'published') return null;
  const { latitude, longitude } = meeting ?? {};
  const own = { latitude: latitude!, longitude: longitude! };
  // The id check keeps a meeting still held from another event off this one. It also stops a
  // missing meeting here, before its undefined coordinates are tested. The result puts longitude
  // first.
  if (meeting?.event_id === event.id && isOnEarth(own)) {
    return { coordinate: [own.longitude, own.latitude], label: 'Сбор', private: true };
  }
  if (!hasPublicPoint(event)) return null;
  return {
    coordinate: [event.public_lng, event.public_lat],
    label: event.location_precision === 'venue' ? 'Место выезда' : 'Район выезда',
    private: false,
  };
}

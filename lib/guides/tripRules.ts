import { DEFAULT_TIMEZONE } from '@/lib/events/eventZone';
import type { GeoPoint } from '@/lib/geo/coordinate';

import { tripDate } from './dates';
import type { GuideTrip, TripApplication } from './records';

const MINUTE = 60_000;

/** One that waits for the guide or has its places. */
export const isOpenApplication = ({ status }: Pick<TripApplication, 'status'>) =>
  status === 'pending' || status === 'confirmed';

export function tripEnd({ event }: Pick<GuideTrip, 'event'>): string {
  return new Date(Date.parse(event.starts_at) + event.duration_minutes * MINUTE).toISOString();
}

/** What a rider should know who starts a ride for the trip on another day; undefined while it is on. */
export function rideDoubt(trip: Pick<GuideTrip, 'event'>, now: number): string | undefined {
  const { starts_at: start, timezone } = trip.event;
  const end = tripEnd(trip);
  const zone = timezone ?? DEFAULT_TIMEZONE;
  if (Date.parse(start) > now) return `Поездка начнётся ${tripDate(start, zone)}.`;
  if (Date.parse(end) <= now) return `Поездка закончилась ${tripDate(end, zone)}.`;
  return undefined;
}

/** Where exactly the company meets. As long as the guide hasn't said so, the trip has its town's point. */
export function exactMeetingPoint({ coordinate, event }: GuideTrip): GeoPoint | null {
  const isTown =
    coordinate?.latitude === event.public_lat && coordinate?.longitude === event.public_lng;
  return isTown ? null : coordinate;
}

/** Neither begun nor called off. */
export const isAhead = (
  { starts_at, status }: Pick<GuideTrip['event'], 'starts_at' | 'status'>,
  now: number,
) => status === 'published' && Date.parse(starts_at) > now;

export const freePlaces = ({ capacity, used }: Pick<GuideTrip, 'capacity' | 'used'>) =>
  Math.max(0, capacity - used);

/** "2 чел.", which no line break parts. */
export const peopleText = (count: number) => `${count}\u00a0чел.`;

/** "1 место", "3 места", "12 мест" */
export function placesText(count: number): string {
  const ones = count % 10;
  const isTeen = count % 100 > 10 && count % 100 < 15;
  if (ones === 1 && !isTeen) return `${count} место`;
  return `${count} ${ones > 1 && ones < 5 && !isTeen ? 'места' : 'мест'}`;
}

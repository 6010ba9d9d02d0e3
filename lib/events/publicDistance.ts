/*
 * Turns an event's public coordinates and the rider's position into a line of Russian text, with
 * the kilometres rounded to one decimal.
 */
import type { GeoPoint } from '@/lib/geo/coordinate';

import { distanceKm } from './discovery';
import { hasPublicPoint, type SocialEvent } from './event';

type EventPoint = Pick<SocialEvent, 'public_lat' | 'public_lng' | 'location_precision'>;

/** "≈ 3.0 км до публичной точки района"; null without two points to measure between. */
export function publicDistance(
  event: EventPoint,
  origin: GeoPoint | null | undefined,
): string | null {
  if (!origin || !hasPublicPoint(event)) return null;
  // Only a venue counts as exact: any other precision gets the ≈ and the words for an area.
  const isVenue = event.location_precision === 'venue';
  const point = { latitude: event.public_lat, longitude: event.public_lng };
  const distance = distanceKm(origin, point).toFixed(1);
  return `${isVenue ? '' : '≈ '}${distance} км до публичной ${isVenue ? 'площадки' : 'точки района'}`;
}

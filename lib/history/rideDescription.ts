import type { EventLink } from '@/lib/db/eventLinks';
import { contextLabel } from '@/lib/db/recordingContext';
import { type Motorcycle, motorcycleName } from '@/lib/motorcycles/motorcycle';

import {
  formatRideDistance,
  formatRideDuration,
  formatRideSpeed,
  rideResultSpeeds,
} from './rideFigures';
import type { HistoryEntry } from './sessionHistory';
import { historyLocationLabel } from './startPoint';

/** What a list says of a ride. */
export interface RideDescription {
  /** "5 мая · пт, 14:03". */
  date: string;
  /** What the ride belongs to, or its kind. */
  context: string;
  place: string;
  distance: string;
  duration: string;
  averageSpeed: string;
  maximumSpeed: string;
  /** Null when it isn't one of the rider's own. */
  motorcycle: string | null;
  /** The server doesn't have the ride yet. */
  isWaiting: boolean;
}

interface RideSurroundings {
  link?: EventLink | null;
  /** The name of the place where the ride began. */
  placeName?: string | null;
  /** Those of the signed-in rider. */
  motorcycles: readonly Motorcycle[];
}

export function describeRide(
  ride: HistoryEntry,
  { link, placeName, motorcycles }: RideSurroundings,
): RideDescription {
  const { average, maximum } = rideResultSpeeds(ride);
  const motorcycle = motorcycles.find(
    ({ id, profile_id: ownerId }) => id === ride.motorcycleId && ownerId === ride.ownerId,
  );
  return {
    date: dateOf(new Date(ride.startedAt)),
    context: contextOf(ride, link),
    place: historyLocationLabel(ride.startPoint, placeName),
    distance: formatRideDistance(ride.distanceM),
    duration: formatRideDuration(ride.durationSec),
    averageSpeed: formatRideSpeed(average),
    maximumSpeed: formatRideSpeed(maximum),
    motorcycle: motorcycle ? motorcycleName(motorcycle) : null,
    isWaiting: !ride.synced,
  };
}

function dateOf(start: Date): string {
  const day = start.toLocaleDateString('ru-RU', { day: 'numeric', month: 'long' });
  const weekday = start.toLocaleDateString('ru-RU', { weekday: 'short' });
  const time = start.toLocaleTimeString('ru-RU', { hour: '2-digit', minute: '2-digit' });
  return `${day} · ${weekday}, ${time}`;
}

/**
 * A link that was set, be it to nothing, stands over what the ride was recorded for. A quick group
 * is no event that a link could name, so it stays.
 */
function contextOf(ride: HistoryEntry, link: EventLink | null | undefined): string {
  const { recordingContext: recorded } = ride;
  if (link?.initialized && !link.target && link.unavailable) return 'Событие недоступно';
  const unlinked = recorded.kind === 'quick_group' ? recorded : null;
  const target = link?.initialized ? (link.target ?? unlinked) : recorded;
  if (target && target.kind !== 'personal') return contextLabel(target);
  return ride.type === 'enduro' ? 'Эндуро' : 'Личная поездка';
}

/** Whether the ride began in another month than the one before it in the list. */
export function beginsMonth(ride: HistoryEntry, previous: HistoryEntry | undefined): boolean {
  return !previous || monthOf(ride.startedAt) !== monthOf(previous.startedAt);
}

function monthOf(startedAt: string): string {
  const start = new Date(startedAt);
  return `${start.getFullYear()}-${start.getMonth()}`;
}

/** "Май 2025 Г." */
export function monthTitle(startedAt: string): string {
  const month = new Date(startedAt).toLocaleDateString('ru-RU', { month: 'long', year: 'numeric' });
  return month.replace(/(^|\s)\p{L}/gu, (start) => start.toUpperCase());
}

import { isOnEarth, type GeoPoint } from '@/lib/geo/coordinate';
import type { Race } from '@/lib/races/race';
import { localDate } from '@/lib/time/calendar';
import { haversineDistance } from '@/lib/track/geometry';

import type { DiscoveryItem, LabelledPoint } from './discoveryItem';
import { hasPublicPoint, type SocialEvent } from './event';
import { eventEndTime } from './eventTiming';
import { DEFAULT_TIMEZONE, eventLocalParts } from './eventZone';

export function validPoint<Point extends GeoPoint>(
  point: Point | null | undefined,
): point is Point {
  return !!point && isOnEarth(point);
}

/** As the crow flies. */
export function distanceKm(from: GeoPoint, to: GeoPoint): number {
  const position = ({ latitude: lat, longitude: lng }: GeoPoint) => ({ lat, lng });
  return haversineDistance(position(from), position(to)) / 1000;
}

function racePoint({ coordinates, place, city }: Race): LabelledPoint | undefined {
  if (!validPoint(coordinates)) return undefined;
  const { latitude, longitude } = coordinates;
  return { latitude, longitude, label: place || city || '' };
}

function raceItem(race: Race): DiscoveryItem {
  const added = Date.parse(race.first_seen_at ?? race.fetched_at);
  return {
    source: 'race',
    race,
    key: `race:${race.id}`,
    kind: 'race',
    title: race.title,
    day: race.start_date,
    endDay: race.end_date,
    country: race.country_code,
    city: race.city ?? '',
    region: race.region ?? '',
    place: race.place ?? '',
    discipline: race.discipline.endsWith('enduro') ? 'enduro' : 'mx',
    added: added || 0,
    cancelled: race.status === 'cancelled',
    point: racePoint(race),
    approximate: race.coordinates?.precision !== 'published_pin',
  };
}

type EventDays = Pick<DiscoveryItem, 'day' | 'endDay'> & { endTime: number };

function daysOf(event: SocialEvent): EventDays | null {
  const zone = event.timezone ?? DEFAULT_TIMEZONE;
  const endTime = eventEndTime(event);
  if (!Number.isFinite(endTime)) return null;
  try {
    return {
      day: eventLocalParts(event.starts_at, zone).date,
      endDay: eventLocalParts(endTime - 1, zone).date,
      endTime,
    };
  } catch {
    return null;
  }
}

/**
 * Time zones are slow to reckon with, and the same thousands of events arrive again every minute. So
 * the days of each are kept by all that they depend on.
 */
const knownDays = new Map<string, EventDays | null>();
const MOST_KNOWN = 10_000;

function eventDays(event: SocialEvent): EventDays | null {
  const { starts_at, duration_minutes, timezone, kind, management_kind } = event;
  const key = [starts_at, duration_minutes, timezone, kind, management_kind].join('|');
  let days = knownDays.get(key);
  if (days === undefined) {
    if (knownDays.size >= MOST_KNOWN) knownDays.clear();
    days = daysOf(event);
    knownDays.set(key, days);
  }
  return days;
}

/** Nothing for an event whose times make no sense. */
function eventItem(event: SocialEvent): DiscoveryItem[] {
  const days = eventDays(event);
  if (!days) return [];
  return [
    {
      source: 'event',
      event,
      key: `event:${event.id}`,
      kind: event.kind,
      title: event.title,
      ...days,
      city: event.city,
      region: event.region,
      place: event.meeting_area,
      discipline: event.discipline,
      added: Date.parse(event.created_at) || 0,
      cancelled: event.status === 'cancelled',
      point: hasPublicPoint(event)
        ? { latitude: event.public_lat, longitude: event.public_lng, label: event.meeting_area }
        : undefined,
      approximate: event.location_precision !== 'venue',
    },
  ];
}

/** The races of the calendar and riders' own events as one list, each of them once. */
export function buildDiscoveryItems(
  races: readonly Race[],
  events: readonly SocialEvent[],
): DiscoveryItem[] {
  const items = [...races.map(raceItem), ...events.flatMap(eventItem)];
  return [...new Map(items.map((item) => [item.key, item])).values()];
}

export function itemIsPast(item: DiscoveryItem, now: number): boolean {
  return item.endTime === undefined ? item.endDay < localDate(now) : item.endTime <= now;
}

/** When a day last began or an item was last over: a list that was made since then still holds. */
export function lastTurn(items: readonly DiscoveryItem[], now: number): number {
  let last = new Date(now).setHours(0, 0, 0, 0);
  for (const { endTime = 0 } of items) if (endTime <= now) last = Math.max(last, endTime);
  return last;
}

export function itemOnDay({ day: first, endDay }: DiscoveryItem, day: string): boolean {
  return first <= day && endDay >= day;
}

/** Earlier days first; of one day always the same order. Keys are plain letters and digits. */
export function byDay(left: DiscoveryItem, right: DiscoveryItem): number {
  return compareTexts(left.day, right.day) || compareTexts(left.key, right.key);
}

/** Languages have rules of their own, which take a phone long and change nothing here. */
export function compareTexts(left: string, right: string): number {
  return left < right ? -1 : left > right ? 1 : 0;
}

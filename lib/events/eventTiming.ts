import { shiftDay } from '@/lib/time/calendar';
import { serverTime } from '@/lib/time/serverTime';

import type { SocialEvent } from './event';
import { DEFAULT_TIMEZONE, eventInstant, eventLocalParts } from './eventZone';

/*
 * How long an event lasts. Nobody comes home from the woods by the minute: an outing goes on until
 * the local midnight after its planned end. Races and guided trips end when they say.
 */

type EventTimes = Pick<
  SocialEvent,
  'kind' | 'management_kind' | 'starts_at' | 'duration_minutes' | 'timezone'
>;

const MINUTE_MS = 60_000;

export function isDayRide(event: Pick<EventTimes, 'kind' | 'management_kind'>): boolean {
  return event.kind === 'ride' && event.management_kind !== 'guide';
}

/** In epoch milliseconds, as all times here. */
export function eventPlannedEndTime(
  event: Pick<EventTimes, 'starts_at' | 'duration_minutes'>,
): number {
  return Date.parse(event.starts_at) + event.duration_minutes * MINUTE_MS;
}

/** Not a number when the event has no end that makes sense; such an event counts as over. */
export function eventEndTime(event: EventTimes): number {
  const plannedEnd = eventPlannedEndTime(event);
  if (!Number.isFinite(plannedEnd) || !(event.duration_minutes > 0)) return NaN;
  if (!isDayRide(event)) return plannedEnd;
  const zone = event.timezone ?? DEFAULT_TIMEZONE;
  try {
    const { date } = eventLocalParts(plannedEnd, zone);
    return Date.parse(eventInstant(shiftDay(date, 1), '00:00', zone));
  } catch {
    return NaN;
  }
}

/** Written so that "not a number" is reached at any time. */
const isReached = (time: number, now: number) => !(time > now);

export function eventHasEnded(event: EventTimes, now = serverTime()): boolean {
  return isReached(eventEndTime(event), now);
}

/** An outing can be changed until its day is over, everything else until it starts. */
export function eventEditingEnded(event: EventTimes, now = serverTime()): boolean {
  return isDayRide(event) ? eventHasEnded(event, now) : isReached(Date.parse(event.starts_at), now);
}

/** Riders join, leave and invite for as long as the author can change the event. */
export const eventParticipationEnded = eventEditingEnded;

/** Whether the event goes on on a day (YYYY-MM-DD) of its own zone. */
export function eventOnLocalDay(event: EventTimes, day: string): boolean {
  const end = eventEndTime(event);
  if (!Number.isFinite(end)) return false;
  const zone = event.timezone ?? DEFAULT_TIMEZONE;
  try {
    return (
      eventLocalParts(event.starts_at, zone).date <= day &&
      eventLocalParts(end - 1, zone).date >= day
    );
  } catch {
    return false;
  }
}

import { getSocialAuthIdentity } from '@/lib/account/identity';
import type { EventTarget } from '@/lib/db/eventTarget';
import type { LocalSession } from '@/lib/db/localSession';
import { attendanceKey, getAttendance, type AttendanceRecord } from '@/lib/events/attendance';
import type { SocialEvent } from '@/lib/events/event';
import { formatEventPeriod } from '@/lib/events/eventPeriod';
import { listEvents } from '@/lib/events/eventsApi';
import { eventEndTime, isDayRide } from '@/lib/events/eventTiming';
import { eventLocalParts } from '@/lib/events/eventZone';
import type { Race } from '@/lib/races/race';
import { RACES } from '@/lib/races/raceCatalog';

/** An event or race that a finished ride may have been part of. */
export interface EventCandidate extends EventTarget {
  date: string;
  /** An instant for an event, a day for a race; both include it. */
  end: string;
  city: string;
  cancelled: boolean;
  timezone?: string | null;
  /** Of outings, which have no end by the minute. */
  periodLabel?: string;
  /** The rider organises it or goes there. */
  mine: boolean;
}

/** The date that calendars show at an instant, in the device's zone without another one. */
export function civilDay(instant: string, timezone?: string | null): string {
  return eventLocalParts(instant, timezone).date;
}

type CandidateDates = Pick<EventCandidate, 'kind' | 'end'> & { date: string | null };

/** Whether an event or race was on while the rider rode. */
export function overlapsRide(
  startedAt: string,
  finishedAt: string,
  { kind, date, end }: CandidateDates,
): boolean {
  if (!date) return false;
  return kind === 'race'
    ? date <= civilDay(finishedAt) && civilDay(startedAt) <= end
    : Date.parse(date) <= Date.parse(finishedAt) && Date.parse(startedAt) <= Date.parse(end);
}

export function eventDateLabel(
  date: string,
  kind: EventTarget['kind'],
  timezone?: string | null,
): string {
  if (kind === 'race') return date.slice(0, 10);
  try {
    return new Date(date).toLocaleString('ru-RU', {
      timeZone: timezone ?? 'UTC',
      day: 'numeric',
      month: 'short',
      year: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
      timeZoneName: 'short',
    });
  } catch {
    return date;
  }
}

function fromEvent(event: SocialEvent, isGoing: boolean): EventCandidate {
  const { id, title, starts_at: date, duration_minutes: minutes, timezone, city } = event;
  const isOuting = isDayRide(event);
  return {
    kind: 'event',
    id,
    title,
    date,
    // The midnight after an outing belongs to the next day.
    end: new Date(eventEndTime(event) - (isOuting ? 1 : 0)).toISOString(),
    city,
    cancelled: event.status === 'cancelled',
    timezone,
    periodLabel: isOuting ? formatEventPeriod(date, minutes, timezone) : undefined,
    mine: isGoing || event.author_id === getSocialAuthIdentity(),
  };
}

function fromRace(race: Race, isGoing: boolean): EventCandidate {
  const { id, title, start_date: date, end_date: end, city, status } = race;
  return {
    kind: 'race',
    id,
    title,
    date,
    end,
    city: city ?? '',
    cancelled: status === 'cancelled',
    mine: isGoing,
  };
}

/** All that a ride can belong to: the rider's own plans first, then what was nearest in time. */
export async function loadEventCandidates(
  ride: Pick<LocalSession, 'startedAt'>,
  signal?: AbortSignal,
): Promise<EventCandidate[]> {
  const all = await listEvents(signal);
  const events = all.filter((event) => Number.isFinite(eventEndTime(event)));
  const targets = [
    ...events.map(({ id }) => ({ kind: 'event', id }) as const),
    ...RACES.map(({ id }) => ({ kind: 'race', id }) as const),
  ];
  const attendance: AttendanceRecord = await getAttendance(targets, signal).catch(() => ({}));
  const isGoing = (kind: EventTarget['kind'], id: string) =>
    !!attendance[attendanceKey({ kind, id })]?.going;

  const day = Date.parse(ride.startedAt.slice(0, 10));
  const distance = ({ date }: EventCandidate) => Math.abs(Date.parse(date) - day);
  return [
    ...events.map((event) => fromEvent(event, isGoing('event', event.id))),
    ...RACES.map((race) => fromRace(race, isGoing('race', race.id))),
  ].sort((a, b) => Number(b.mine) - Number(a.mine) || distance(a) - distance(b));
}

/** Those whose title, town or dates hold what was typed. */
export function findCandidates(
  candidates: readonly EventCandidate[],
  typed: string,
): EventCandidate[] {
  const wanted = typed.trim().toLocaleLowerCase('ru-RU');
  return candidates.filter(({ title, city, date, end }) =>
    `${title} ${city} ${date} ${end}`.toLocaleLowerCase('ru-RU').includes(wanted),
  );
}

import type { ClubPerson } from '@/lib/clubs/clubPeople';
import { fieldsOf, isRecord, type Fields } from '@/lib/backend/record';
import { parseUrl } from '@/lib/platform/url';
import { shiftDay } from '@/lib/time/calendar';
import { serverTime } from '@/lib/time/serverTime';

import type { EventInput, EventMeeting, SocialEvent } from './event';
import type { EventFieldErrors } from './eventInput';
import { draftEnd, plannedEnd } from './eventPeriod';
import { DEFAULT_TIMEZONE, EVENT_TIMEZONES, eventInstant, eventLocalParts } from './eventZone';

/** What the form edits: an event whose times are still those of calendar and clock. */
export interface EventDraft extends Omit<
  EventInput,
  'starts_at' | 'duration_minutes' | 'official_url' | 'organizer' | 'gpx_url'
> {
  timezone: string;
  /** YYYY-MM-DD and HH:MM, as the clocks of the place show it. */
  date: string;
  time: string;
  endDate: string;
  endTime: string;
  official_url: string;
  organizer: string;
  gpx_url: string;
}

const DAY_MS = 86_400_000;
const DEFAULT_TIME = '10:00';

/** Tomorrow morning for everyone, or the event as it stands. */
export function initialDraft(event?: SocialEvent, meeting?: EventMeeting | null): EventDraft {
  const timezone = event?.timezone ?? DEFAULT_TIMEZONE;
  const start = event
    ? eventLocalParts(event.starts_at, timezone)
    : { date: eventLocalParts(serverTime() + DAY_MS, timezone).date, time: DEFAULT_TIME };
  const end = event
    ? eventLocalParts(plannedEnd(event.starts_at, event.duration_minutes || 120), timezone)
    : { date: start.date, time: '12:00' };
  return {
    audience: event?.audience ?? 'everyone',
    invitees: [],
    kind: event?.kind ?? 'ride',
    title: event?.title ?? '',
    description: event?.description ?? '',
    region: event?.region ?? '',
    city: event?.city ?? '',
    ...start,
    timezone,
    public_lat: event?.public_lat ?? null,
    public_lng: event?.public_lng ?? null,
    location_precision: event?.location_precision ?? 'area',
    meeting_lat: meeting?.latitude ?? null,
    meeting_lng: meeting?.longitude ?? null,
    endDate: end.date,
    endTime: end.time,
    discipline: event?.discipline ?? 'enduro',
    experiences: event?.experiences ?? ['beginner'],
    pace: event?.pace ?? '',
    terrain: event?.terrain ?? '',
    meeting_area: event?.meeting_area ?? '',
    meeting_details: meeting?.meeting_details ?? '',
    official_url: event?.official_url ?? '',
    organizer: event?.organizer ?? '',
    gpx_url: event?.gpx_url ?? '',
  };
}

/** New events are outings, which have nothing of a race: drafts from elsewhere may have. */
export function rideDraft(draft: EventDraft): EventDraft {
  return {
    ...draft,
    kind: 'ride',
    organizer: '',
    official_url: '',
    gpx_url: '',
    pace: '',
    terrain: '',
    meeting_details: '',
    meeting_lat: null,
    meeting_lng: null,
    location_precision: 'area',
  };
}

/** A draft that has lain until its day went by begins tomorrow, and lasts as long as it did. */
export function refreshExpiredDraft(draft: EventDraft): EventDraft {
  const zone = draft.timezone;
  try {
    const start = Date.parse(eventInstant(draft.date, draft.time, zone));
    if (start > serverTime()) return draft;
    const { date } = eventLocalParts(serverTime() + DAY_MS, zone);
    const moved = { ...draft, date, time: DEFAULT_TIME };
    try {
      const lasted = Date.parse(eventInstant(draft.endDate, draft.endTime, zone)) - start;
      const end = eventLocalParts(
        Date.parse(eventInstant(date, DEFAULT_TIME, zone)) + lasted,
        zone,
      );
      return { ...moved, endDate: end.date, endTime: end.time };
    } catch {
      return moved;
    }
  } catch {
    return draft;
  }
}

/** The end moves along when the rider chooses another day to start. */
export function moveStart(draft: EventDraft, date: string): EventDraft {
  const days = (Date.parse(date) - Date.parse(draft.date)) / DAY_MS;
  const isKnown = Number.isInteger(days) && !Number.isNaN(Date.parse(draft.endDate));
  return { ...draft, date, endDate: isKnown ? shiftDay(draft.endDate, days) : draft.endDate };
}

/** An address as every phone opens it: riders also write "Https://" or "https:site.ru". */
function linkOf(text: string): string | null {
  const link = text.trim();
  return (link.startsWith('https://') ? link : (parseUrl(link)?.href ?? link)) || null;
}

/** What is sent, or the times that no clock shows. */
export function draftInput(
  draft: EventDraft,
): { input: EventInput; errors?: undefined } | { input?: undefined; errors: EventFieldErrors } {
  const { date, time, endDate, endTime, ...fields } = draft;
  let startsAt: string;
  try {
    startsAt = eventInstant(date, time, draft.timezone);
  } catch {
    return {
      errors: { starts_at: 'Проверьте дату и время: часы от 00 до 23, минуты от 00 до 59.' },
    };
  }
  let endsAt: string;
  try {
    endsAt = eventInstant(endDate, endTime, draft.timezone);
  } catch {
    return { errors: { duration_minutes: 'Проверьте дату и время окончания.' } };
  }
  return {
    input: {
      ...fields,
      title: draft.title.trim(),
      description: draft.description.trim(),
      region: draft.region.trim(),
      city: draft.city.trim(),
      official_url: linkOf(draft.official_url),
      organizer: draft.organizer.trim() || null,
      gpx_url: linkOf(draft.gpx_url),
      pace: draft.pace.trim() || 'Темп пока не указан',
      terrain: draft.terrain.trim() || 'Маршрут пока не указан',
      starts_at: startsAt,
      duration_minutes: (Date.parse(endsAt) - Date.parse(startsAt)) / 60_000,
    },
  };
}

/** A draft on the device, with the id under which it will be published. */
export interface StoredDraft {
  id: string;
  draft: EventDraft;
  /** What has gone out first under this id: its answer may have been lost. */
  sent: EventInput | null;
}

/** The same as it is found again. */
export interface FoundDraft extends StoredDraft {
  /** The rider has written nothing since it went out. */
  isAsSent: boolean;
}

function zoneOf({ timezone, offset }: Fields): string {
  if (typeof timezone === 'string' && timezone) return timezone;
  return EVENT_TIMEZONES.find((row) => row.offset === offset)?.zone ?? DEFAULT_TIMEZONE;
}

/** Null for what is no draft. Older ones have an offset and a length in place of zone and end. */
export function parseStoredDraft(text: string | null): FoundDraft | null {
  let stored: unknown;
  try {
    stored = JSON.parse(text ?? '');
  } catch {
    return null;
  }
  const { id, draft, sent } = fieldsOf(stored);
  if (!id || typeof id !== 'string' || !isRecord(draft)) return null;
  if (!draft.date || !Array.isArray(draft.experiences)) return null;
  const { offset: _, duration, ...known } = draft as Partial<EventDraft> & Fields;
  const merged = {
    ...initialDraft(),
    ...known,
    timezone: zoneOf(draft),
    invitees: known.invitees ?? [],
  };
  const { endDate, endTime } = known;
  const end = draftEnd({ ...merged, endDate, endTime, duration });
  const written = rideDraft({ ...merged, ...end });
  return {
    id,
    draft: refreshExpiredDraft(written),
    sent: isRecord(sent) ? (sent as unknown as EventInput) : null,
    isAsSent: isRecord(sent) && JSON.stringify(draftInput(written).input) === JSON.stringify(sent),
  };
}

/** The riders of a draft as the picker shows them. */
export function draftPeople(
  { invitees, club_people: people = [] }: EventDraft,
  invitee?: { id: string; name: string },
): ClubPerson[] {
  return invitees.map((id) => {
    const known = people.find((person) => person.id === id);
    const name = id === invitee?.id ? invitee.name : (known?.name ?? 'Выбранный райдер');
    return { avatar_url: null, ...known, id, name };
  });
}

import { create } from 'zustand';

import type { AccountIdentity } from '@/lib/account/identity';
import { serverTime } from '@/lib/time/serverTime';

import { compareTexts } from './discovery';
import type { EventExperience, SocialEvent } from './event';
import type { MyEventIds } from './eventBookmarks';
import { eventEndTime, eventOnLocalDay } from './eventTiming';

/*
 * A plain list of riders' events, without the races of the calendar: what it shows, and whose.
 */

export interface EventListFilters {
  /** "active" by default: what goes on or is to come. */
  period?: 'all' | 'active' | 'upcoming' | 'ongoing' | 'past' | 'cancelled';
  /** Parts of the event's own words. */
  region?: string;
  city?: string;
  pace?: string;
  kind?: SocialEvent['kind'];
  experience?: EventExperience;
  /** YYYY-MM-DD, by the clocks of the event. */
  day?: string;
}

/** The rider's own events, those he has saved or goes to. */
export type EventListScope = 'all' | 'organizing' | 'saved' | 'going';

interface EventListState {
  filters: EventListFilters;
  scope: EventListScope;
  setFilters: (patch: EventListFilters) => void;
  setScope: (scope: EventListScope) => void;
}

export const useEventFilters = create<EventListState>()((set) => ({
  filters: {},
  scope: 'all',
  setFilters: (patch) => set(({ filters }) => ({ filters: { ...filters, ...patch } })),
  setScope: (scope) => set({ scope }),
}));

/** Of all events; whoever isn't signed in has none of his own. */
export function eventsInScope(
  { events, ...own }: MyEventIds & { events: readonly SocialEvent[] },
  scope: EventListScope,
  identity: AccountIdentity,
): readonly SocialEvent[] {
  if (scope === 'all') return events;
  if (!identity) return [];
  if (scope === 'organizing') return events.filter((event) => event.author_id === identity);
  return events.filter((event) => own[scope].includes(event.id));
}

function isInPeriod(event: SocialEvent, period: EventListFilters['period'], now: number): boolean {
  if (period === 'all') return true;
  if (period === 'cancelled') return event.status === 'cancelled';
  const [start, end] = [Date.parse(event.starts_at), eventEndTime(event)];
  if (event.status !== 'published' || Number.isNaN(end)) return false;
  switch (period) {
    case 'past':
      return end <= now;
    case 'ongoing':
      return start <= now && end > now;
    case 'upcoming':
      return start > now;
    default:
      return end > now;
  }
}

const plain = (text: string) => text.toLocaleLowerCase('ru-RU');

/** The events that pass, the earliest first; of those that are over, the latest. */
export function filterEvents(
  events: readonly SocialEvent[],
  filters: EventListFilters,
  now = serverTime(),
): SocialEvent[] {
  const { period, kind, experience, day } = filters;
  const texts = (['region', 'city', 'pace'] as const).map(
    (field) => [field, plain(filters[field]?.trim() ?? '')] as const,
  );
  const direction = period === 'past' ? -1 : 1;
  return events
    .filter(
      (event) =>
        (!kind || event.kind === kind) &&
        (!experience || event.experiences.includes(experience)) &&
        texts.every(([field, part]) => !part || plain(event[field]).includes(part)) &&
        isInPeriod(event, period, now) &&
        (!day || eventOnLocalDay(event, day)),
    )
    .sort(
      (a, b) =>
        direction * (Date.parse(a.starts_at) - Date.parse(b.starts_at)) || compareTexts(a.id, b.id),
    );
}

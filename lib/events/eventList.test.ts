/*
 * Runs the list's filters and scopes over a handful of events around a fixed moment. The table
 * names the expected ids in order, so each row checks the sorting along with the filter. The last
 * test covers whose events a scope shows.
 */
import { eventRecord } from '@/test/events';

import { eventsInScope, filterEvents, type EventListFilters } from './eventList';

/** 12 September, 17:00 in Yekaterinburg: the outing of the day goes on until midnight. */
const NOW = Date.parse('2026-09-12T12:00:00Z');
/**
 * Out of order on purpose. The twins start together, so only their ids can order them, and
 * "endless" has no usable end: it shows up under "all" but in no period that depends on time.
 */
const events = [
  eventRecord({ id: 'twin-b', starts_at: '2026-09-20T05:00:00Z', experiences: ['advanced'] }),
  eventRecord({ id: 'twin-a', starts_at: '2026-09-20T05:00:00Z', kind: 'race' }),
  eventRecord({ id: 'today', starts_at: '2026-09-12T05:00:00Z', pace: 'Быстрый, без остановок' }),
  eventRecord({ id: 'july', starts_at: '2026-07-01T05:00:00Z' }),
  eventRecord({ id: 'august', starts_at: '2026-08-01T05:00:00Z', city: 'Каменка' }),
  eventRecord({ id: 'off', starts_at: '2026-09-19T05:00:00Z', status: 'cancelled' }),
  eventRecord({ id: 'endless', starts_at: '2026-09-19T05:00:00Z', duration_minutes: 0 }),
];

test.each<[EventListFilters, string]>([
  [{}, 'today twin-a twin-b'],
  [{ period: 'all' }, 'july august today endless off twin-a twin-b'],
  [{ period: 'upcoming' }, 'twin-a twin-b'],
  [{ period: 'ongoing' }, 'today'],
  [{ period: 'past' }, 'august july'],
  [{ period: 'cancelled' }, 'off'],
  [{ period: 'all', city: ' КАМЕН ' }, 'august'],
  [{ pace: 'быстрый' }, 'today'],
  [{ kind: 'race' }, 'twin-a'],
  [{ experience: 'advanced' }, 'twin-b'],
  [{ day: '2026-09-20' }, 'twin-a twin-b'],
])('a list of %p', (filters, expected) => {
  // The fixed time keeps the result independent of the clock.
  const shown = filterEvents(events, filters, NOW).map((event) => event.id);
  expect(shown.join(' ')).toBe(expected);
});

test('a rider sees all events, his own, those saved or those he goes to', () => {
  const own = eventRecord({ id: 'own', author_id: 'anna' });
  // "gone" has no event in the list and simply yields nothing.
  const list = { events: [own, ...events], saved: ['july'], going: ['today', 'gone'] };
  const ids = (scope: Parameters<typeof eventsInScope>[1], who: string | null = 'anna') =>
    eventsInScope(list, scope, who).map((event) => event.id);
  expect(ids('all', null)).toHaveLength(8);
  expect([ids('organizing'), ids('saved'), ids('going')]).toEqual([['own'], ['july'], ['today']]);
  // Without an account the saved "july" isn't shown either.
  expect(ids('saved', null)).toEqual([]);
});

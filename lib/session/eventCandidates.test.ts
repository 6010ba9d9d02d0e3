/*
 * Tests how events and races are offered for a finished ride, with the event list and the
 * attendance mocked and the races put into the real catalogue. One test follows the candidates
 * from loading through order and search to the overlap with a ride. The others check the calendar
 * days of races and the time zones of dates.
 */
import { getAttendance } from '@/lib/events/attendance';
import type { SocialEvent } from '@/lib/events/event';
import { listEvents } from '@/lib/events/eventsApi';
import { replaceRaceCatalog } from '@/lib/races/raceCatalog';
import { raceDataset, raceRecord } from '@/test/races';

import {
  civilDay,
  eventDateLabel,
  findCandidates,
  loadEventCandidates,
  overlapsRide,
} from './eventCandidates';

jest.mock('@/lib/events/eventsApi', () => ({ listEvents: jest.fn() }));
// Only the request is replaced; the real attendanceKey still has to build the key that the answer
// below uses.
jest.mock('@/lib/events/attendance', () => ({
  ...jest.requireActual('@/lib/events/attendance'),
  getAttendance: jest.fn(),
}));

const outing = (id: string, starts_at: string, fields: Partial<SocialEvent> = {}) =>
  ({
    id,
    author_id: 'somebody',
    title: `Выезд ${id}`,
    kind: 'ride',
    status: 'published',
    city: 'Токсово',
    timezone: 'Europe/Moscow',
    duration_minutes: 120,
    starts_at,
    ...fields,
  }) as SocialEvent;

const RIDE = { startedAt: '2027-06-12T19:00:00Z' };

test('offers the rider’s own plans first, then what was nearest', async () => {
  const race = raceRecord({ start_date: '2027-06-14', end_date: '2027-06-14' });
  replaceRaceCatalog(raceDataset([race]));
  // The list is out of order on purpose, and the start of the last one can't be parsed: without a
  // finite end it is left out.
  jest
    .mocked(listEvents)
    .mockResolvedValue([
      outing('planned', '2027-09-01T07:00:00Z'),
      outing('far', '2027-05-01T07:00:00Z'),
      outing('near', '2027-06-12T07:00:00Z'),
      outing('endless', 'some day'),
    ]);
  const going = { 'event:planned': { going: true } };
  jest.mocked(getAttendance).mockResolvedValueOnce(going as never);
  const candidates = await loadEventCandidates(RIDE);
  // The plan comes first although it is months away. The others follow by their distance from the
  // start of the ride's day: 7 hours, 2 days, about 42 days.
  expect(candidates.map(({ id }) => id)).toEqual(['planned', 'near', race.id, 'far']);
  // The spaces around the typed text don't count, and a date is found as plain text.
  expect(findCandidates(candidates, ' 2027-06-14 ').map(({ id }) => id)).toEqual([race.id]);

  // Without the attendance there are no plans, but all the rest.
  jest.mocked(getAttendance).mockRejectedValueOnce(new Error('offline'));
  const [first, ...others] = await loadEventCandidates(RIDE);
  // With nobody going, the plan is sorted by its distance like the rest and is no longer first.
  expect([first!.id, others.length]).toEqual(['near', 3]);

  // Planned until noon, but nobody is home before the day is over.
  expect(overlapsRide('2027-06-12T19:00:00Z', '2027-06-12T20:00:00Z', first!)).toBe(true);
  // The day in Moscow ends at 21:00 UTC. The candidate ends a millisecond earlier, so a ride that
  // starts at that moment is outside.
  expect(overlapsRide('2027-06-12T21:00:00Z', '2027-06-12T22:00:00Z', first!)).toBe(false);
  expect(overlapsRide('2027-06-12T05:00:00Z', '2027-06-12T06:00:00Z', first!)).toBe(false);
});

test('a race takes whole days of the device’s calendar', () => {
  const race = { kind: 'race', date: '2027-06-12', end: '2027-06-13' } as const;
  // Built from local parts, so the test holds in whatever zone it runs; month 5 is June.
  const at = (day: number, hour: number) => new Date(2027, 5, day, hour).toISOString();
  // One hour past midnight is enough, as whole dates are compared and both ends count.
  expect(overlapsRide(at(11, 22), at(12, 1), race)).toBe(true);
  expect(overlapsRide(at(11, 10), at(11, 23), race)).toBe(false);
  expect(overlapsRide(at(13, 23), at(14, 2), race)).toBe(true);
  expect(overlapsRide(at(12, 10), at(12, 11), { ...race, date: null })).toBe(false);
});

test('dates are those of the event’s zone', () => {
  // Kamchatka is 12 hours ahead of UTC, so 20:00 is already 08:00 of the next day.
  expect(civilDay('2027-06-12T20:00:00Z', 'Asia/Kamchatka')).toBe('2027-06-13');
  expect(eventDateLabel('2027-06-12', 'race')).toBe('2027-06-12');
  expect(eventDateLabel('2027-06-12T07:00:00Z', 'event', 'Europe/Moscow')).toMatch(/12.*10:00/);
  // An unknown zone makes toLocaleString throw, and the date comes back as it was given.
  expect(eventDateLabel('2027-06-12T07:00:00Z', 'event', 'Mars')).toBe('2027-06-12T07:00:00Z');
});

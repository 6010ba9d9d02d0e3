/*
 * Checks the conversion between local times and instants, and what is built on it: when events
 * end, until when they can be edited, which days they cover and how periods and drafts read. Most
 * cases use Moscow time and a small builder that makes an ordinary outing unless told otherwise.
 * Races and guided trips are the contrast, as they end at their planned minute.
 */
import { wallTime } from '@/lib/platform/clock';

import { draftEnd, formatEventPeriod } from './eventPeriod';
import { eventEditingEnded, eventEndTime, eventHasEnded, eventOnLocalDay } from './eventTiming';
import { eventInstant, eventLocalParts } from './eventZone';

const MOSCOW = 'Europe/Moscow';

/**
 * `start` is Moscow time as "YYYY-MM-DD HH:MM". The changes come last, so they can replace even
 * the computed start.
 */
function event(start: string, minutes: number, changes: object = {}) {
  const [date = '', time = ''] = start.split(' ');
  return {
    kind: 'ride' as const,
    starts_at: eventInstant(date, time, MOSCOW),
    duration_minutes: minutes,
    timezone: MOSCOW,
    ...changes,
  };
}

const RACE = { kind: 'race' as const };
const GUIDED = { management_kind: 'guide' };

// Each row is checked both ways. The repeated 02:30 was 22:30 UTC and again 23:30 UTC; the search
// settles on the later one.
test.each([
  ['2026-06-05', '10:00', MOSCOW, '2026-06-05T07:00:00.000Z'],
  ['2026-06-05', '10:00', 'Asia/Kamchatka', '2026-06-04T22:00:00.000Z'],
  ['2026-06-05', '00:00', 'Europe/Kaliningrad', '2026-06-04T22:00:00.000Z'],
  // The clocks went back at 3:00 that night.
  ['2010-10-31', '02:30', MOSCOW, '2010-10-30T23:30:00.000Z'],
])('%s %s in %s is %s', (date, time, zone, instant) => {
  expect(eventInstant(date, time, zone)).toBe(instant);
  expect(eventLocalParts(instant, zone)).toEqual({ date, time });
});

// "24:00" can be parsed but comes back as the next day's 00:00, so it is refused. On 28 March 2010
// Moscow's clocks jumped from 2:00 to 3:00, which leaves no 02:30.
test.each([
  ['2026-06-05', '24:00', 'корректные'],
  ['2026-06-05', '9:30', 'корректные'],
  ['2026-02-30', '10:00', 'корректные'],
  ['2026-6-5', '10:00', 'корректные'],
  ['2010-03-28', '02:30', 'такого времени нет'],
])('there is no %s %s', (date, time, reason) => {
  expect(() => eventInstant(date, time, MOSCOW)).toThrow(reason);
});

// The second outing is planned to end at 00:00 on 6 June. That already belongs to the 6th, so it
// lasts until the midnight after.
test.each([
  ['an outing lasts until midnight', event('2026-06-05 10:00', 120), '2026-06-06 00:00'],
  ['one that ends at midnight, until the next', event('2026-06-05 22:00', 120), '2026-06-07 00:00'],
  ['a race ends when it says', event('2026-06-05 10:00', 120, RACE), '2026-06-05 12:00'],
  ['so does a guided trip', event('2026-06-05 10:00', 120, GUIDED), '2026-06-05 12:00'],
])('%s', (_, times, end) => {
  const { date, time } = eventLocalParts(eventEndTime(times), MOSCOW);
  expect(`${date} ${time}`).toBe(end);
});

test.each([
  { duration_minutes: 0 },
  { duration_minutes: undefined as never },
  { starts_at: 'soon' },
  { timezone: 'Europe/Atlantis' },
])('without an end that makes sense it is over: %p', (changes) => {
  // With a start in 2999 and a "now" of 0, only an end that is not a number can count as reached.
  const broken = event('2999-06-05 10:00', 120, changes);
  expect([eventHasEnded(broken, 0), eventOnLocalDay(broken, '2999-06-05')]).toEqual([true, false]);
});

test('an outing changes until its day is over, a race until it starts', () => {
  const at = (time: string) => Date.parse(eventInstant('2026-06-05', time, MOSCOW));
  const outing = event('2026-06-05 10:00', 120);
  const race = event('2026-06-05 10:00', 120, RACE);
  // The second moment is exactly the midnight that ends the outing: a limit counts as reached at
  // its very instant.
  expect(
    [at('23:59'), at('00:00') + 86_400_000].map((now) => eventEditingEnded(outing, now)),
  ).toEqual([false, true]);
  expect([at('09:59'), at('10:00')].map((now) => eventEditingEnded(race, now))).toEqual([
    false,
    true,
  ]);
});

test('a night outing belongs to both of its days', () => {
  // Planned until 02:00 on the 6th, it lasts until 00:00 on the 7th, and that midnight must not
  // add a third day.
  const night = event('2026-06-05 22:00', 240);
  const days = ['2026-06-04', '2026-06-05', '2026-06-06', '2026-06-07'];
  expect(days.filter((day) => eventOnLocalDay(night, day))).toEqual(['2026-06-05', '2026-06-06']);
});

test('a period names the year only when one could doubt it', () => {
  // Taken from the clock, so the test holds in whatever year it runs.
  const year = new Date(wallTime()).getFullYear();
  const period = (start: string, minutes: number) =>
    formatEventPeriod(event(start, minutes).starts_at, minutes, MOSCOW, wallTime()).replace(
      /\s/g,
      ' ',
    );
  expect(period(`${year}-06-05 10:00`, 240)).toBe('5 июня · 10:00–14:00');
  expect(period(`${year}-06-05 10:00`, 2 * 1440)).toBe('5 июня в 10:00 — 7 июня в 10:00');
  expect(period('2031-12-31 22:00', 240)).toMatch(
    /^31 декабря 2031.* в 22:00 — 1 января 2032.* в 02:00$/,
  );
});

// Two hours after 10:00 and the fallback for an unreadable start are both 12:00; only the row with
// "25:00" takes the latter.
test.each([
  [{ duration: 90 }, '2026-06-05 11:30'],
  [{ duration: -5 }, '2026-06-05 12:00'],
  [{ duration: 'долго' }, '2026-06-05 12:00'],
  [{ endDate: '2026-06-06', endTime: '18:00' }, '2026-06-06 18:00'],
  [{ time: '25:00' }, '2026-06-05 12:00'],
])('the end of a draft with %p is %s', (changes, end) => {
  const { endDate, endTime } = draftEnd({ date: '2026-06-05', time: '10:00', ...changes });
  expect(`${endDate} ${endTime}`).toBe(end);
});

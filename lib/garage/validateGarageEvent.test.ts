/*
 * Checks the rules for garage events along with the helpers they lean on: calendar dates,
 * timestamps, engine hours and the canonical text. Tables of cases sit mostly at the limits, with
 * a valid value next to the nearest invalid one. Event cases start from a `garageEvent` fixture
 * and change only the fields named in the row. Tests that depend on the model year set the wall
 * clock themselves.
 */
import { garageEvent } from '@/test/garage';
import { setWallTime } from '@/test/platform/clock';
import { addCalendarMonths, calendarParts, instantOf, isTimestamp } from '@/lib/time/calendar';

import type { GarageEventKind } from './garageEvents';
import { parseHoursInput } from './hours';
import { canonical, isGarageEvent, isStoredGarageEvent } from './validateGarageEvent';

/**
 * The capital letters matter: the lower-case copy must be a different string for the case of
 * repeated usage ids to prove anything.
 */
const ID = 'ABCDEF00-0000-4000-8000-000000000001';

// Repeats are judged differently by kind of id: task ids differ by case, so 'own' and 'OWN' may
// stand together, while UUIDs that differ only in case count as the same.
it.each<[GarageEventKind, object, boolean]>([
  ['settings', { year: 2027 }, true],
  ['settings', { year: 2028 }, false],
  ['settings', { year: 1884 }, false],
  ['settings', { warningHours: 2.5, warningDays: 0 }, true],
  ['settings', { warningHours: 1000.5 }, false],
  ['settings', { warningDays: 2.5 }, false],
  ['template', { engineType: null }, false],
  ['template', { baselineDate: '2026-02-29' }, false],
  ['task', { interval: 0.5 }, true],
  ['task', { interval: 0 }, false],
  ['task', { unit: 'months', interval: 12.5 }, false],
  ['task', { unit: 'months', interval: 1201 }, false],
  ['task', { title: 'я'.repeat(160) }, true],
  ['task', { title: 'я'.repeat(161) }, false],
  ['task', { title: '   ' }, false],
  ['service', { taskIds: ['own', 'OWN'], hours: null }, true],
  ['service', { taskIds: ['own', 'own'] }, false],
  ['service', { taskIds: [] }, false],
  ['reading', { coveredUsageIds: [ID] }, true],
  ['reading', { coveredUsageIds: [ID, ID.toLowerCase()] }, false],
  ['reading', { hours: Infinity }, false],
  ['usage', { source: 'ride', sessionId: ID }, true],
  ['usage', { source: 'ride' }, false],
  ['usage', { sessionId: ID }, false],
  ['usage', { synced: true }, false],
])('judges a %s event with %j', (kind, payload, isValid) => {
  // Months count from 0, so this is 2 May 2026. The latest model year is then 2027, which is why
  // 2027 passes and 2028 fails.
  setWallTime(Date.UTC(2026, 4, 2, 7));
  expect(isGarageEvent(garageEvent(kind, payload))).toBe(isValid);
});

// The kind 'toString' exists on every ordinary object by inheritance, so it would slip through a
// check that merely looked the name up. The Date is an object, but not one that JSON knows.
it.each([
  [{ id: ID }, true],
  [{ id: 'ride' }, false],
  [{ createdAt: '2026-03-01 10:00:00Z' }, false],
  [{ synced: false }, false],
  [{ kind: 'toString', payload: {} }, false],
  [{ payload: [] }, false],
  [{ payload: new Date() }, false],
])('judges an event with %j', (change, isValid) => {
  expect(isGarageEvent({ ...garageEvent('service_void'), ...change })).toBe(isValid);
});

it('reads the garage of a phone whose clock has gone back', () => {
  // A new entry could name 2020 at the latest here, so 2026 is refused as new but remains readable
  // as stored.
  setWallTime(Date.UTC(2019, 0, 1));
  const settings = garageEvent('settings', { year: 2026 });
  expect([isStoredGarageEvent(settings), isGarageEvent(settings)]).toEqual([true, false]);
});

it.each([
  ['2024-02-29', true],
  ['2023-02-29', false],
  ['0000-01-01', false],
  ['0001-01-01', true],
  ['2024-13-01', false],
  ['2024-00-10', false],
  ['2024-2-01', false],
  ['2024-02-01T00:00', false],
])('knows whether there is a day %s', (date, exists) => {
  expect(calendarParts(date) !== null).toBe(exists);
});

// The last case is well formed, but its offset moves the instant three hours back, before the
// first day of year 1.
it.each([
  ['2026-09-06T10:00:00Z', true],
  ['2026-09-06T10:00:00.5+03:00', true],
  ['2026-09-06T23:59:59.123456789-11:30', true],
  ['2026-09-06T24:00:00Z', false],
  ['2026-09-06T10:00Z', false],
  ['2026-09-06T10:60:00Z', false],
  ['2026-09-06 10:00:00Z', false],
  ['2026-09-06T10:00:00+0300', false],
  ['2026-09-06T10:00:00+24:00', false],
  ['2026-09-06T10:00:00.1234567890Z', false],
  ['0001-01-01T00:00:00+03:00', false],
])('tells whether %s is a timestamp', (text, isValid) => {
  expect(isTimestamp(text)).toBe(isValid);
  // Only valid texts are compared, since refused ones have no instant to agree on.
  if (isValid) expect(instantOf(text)).toBe(Date.parse(text));
});

// A day that the target month lacks becomes its last day. Going back 17 months from May 2024
// passes May 2023 and ends in December 2022. Year 99 guards against `Date` reading small years as
// 19xx, and year 100 is no leap year.
it.each([
  ['2024-01-31', 1, '2024-02-29'],
  ['2023-01-31', 1, '2023-02-28'],
  ['2024-03-31', -1, '2024-02-29'],
  ['2024-05-15', -17, '2022-12-15'],
  ['0099-12-31', 2, '0100-02-28'],
])('counts from %s by %d months to %s', (date, months, result) => {
  expect(addCalendarMonths(date, months)).toBe(result);
});

it.each([
  ['9999-12-01', 1, 'Дата выходит за допустимый календарь'],
  ['0001-01-15', -1, 'Дата выходит за допустимый календарь'],
  ['2024-01-01', 1.5, 'Некорректная календарная дата или число месяцев'],
])('does not count from %s by %d months', (date, months, text) => {
  expect(() => addCalendarMonths(date, months)).toThrow(new RangeError(text));
});

// A comma works as the decimal sign and may stand at either end, but a lone separator is no
// number. One million is the largest value, so half an hour more is refused.
it.each<[string, number | null]>([
  ['1,5', 1.5],
  [' 12 ', 12],
  ['5,', 5],
  [',5', 0.5],
  ['1000000', 1_000_000],
  ...['.', '', '-1', '1e3', '1 000', '1.2.3', '1000000,5'].map((text): [string, null] => [
    text,
    null,
  ]),
])('reads engine hours from "%s"', (text, hours) => {
  expect(parseHoursInput(text)).toBe(hours);
});

it('writes equal values as one text', () => {
  // Keys are sorted inside the list's object as well, and the quotes within the text stay escaped.
  expect(canonical({ b: [{ d: null, c: 'я "1"' }], a: 0.1 })).toBe(
    '{"a":0.1,"b":[{"c":"я \\"1\\"","d":null}]}',
  );
});

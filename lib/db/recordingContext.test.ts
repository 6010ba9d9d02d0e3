/*
 * Checks how stored contexts are read, with damaged ones falling back to `PERSONAL`, and which
 * label and route a context gets.
 */
import { contextLabel, contextPath, parseRecordingContext, PERSONAL } from './recordingContext';

const id = '6f1d5b0a-8f6c-4f0e-9a51-0c9a3f1d2e3b';
const race = { kind: 'race', id, title: 'Хард', date: '2026-05-02' };

// An id that is no UUID or an unknown kind loses the whole context. A wrong date only becomes
// null, unknown fields are dropped, and a title of 250 characters is cut to 200.
it.each([
  ['', PERSONAL],
  ['null', PERSONAL],
  [null, PERSONAL],
  [{ ...race, id: undefined }, PERSONAL],
  [{ ...race, id: 'race-1' }, PERSONAL],
  [{ ...race, kind: 'training' }, PERSONAL],
  [JSON.stringify(race), race],
  [
    { ...race, date: 5, extra: 1 },
    { ...race, date: null },
  ],
  [
    { ...race, title: 'я'.repeat(250) },
    { ...race, title: 'я'.repeat(200) },
  ],
])('reads %j', (stored, expected) => {
  expect(parseRecordingContext(stored)).toEqual(expected);
});

it.each([
  [undefined, 'Личная поездка', null],
  [PERSONAL, 'Личная поездка', null],
  [{ ...race, kind: 'race' as const }, 'Гонка · Хард', `/race/${id}`],
  [{ ...race, kind: 'event' as const }, 'Выезд · Хард', `/event/${id}`],
  [{ ...race, kind: 'quick_group' as const }, 'Группа · Хард', null],
])('names and finds %j', (context, label, path) => {
  expect([contextLabel(context), contextPath(context)]).toEqual([label, path]);
});

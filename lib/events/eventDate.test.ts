import { eventDay, parseEventDate } from './eventDate';

test.each([
  ['2026-06-05', '10:00', '+03:00', '2026-06-05T07:00:00.000Z'],
  ['2026-06-05', '00:30', '+12:00', '2026-06-04T12:30:00.000Z'],
])('%s %s at %s is %s', (date, time, offset, instant) => {
  expect(parseEventDate(date, time, offset)).toBe(instant);
});

test.each([
  ['2026-06-05', '10:00', '+01:00', 'Укажите дату'],
  ['2026-06-05', '10:00', '+13:00', 'Укажите дату'],
  ['2026-6-5', '10:00', '+03:00', 'Укажите дату'],
  ['2026-02-30', '10:00', '+03:00', 'Такой даты или времени нет.'],
  ['2026-06-05', '24:00', '+03:00', 'Такой даты или времени нет.'],
  ['2026-06-05', '10:60', '+03:00', 'Такой даты или времени нет.'],
])('refuses %s %s at %s', (date, time, offset, reason) => {
  expect(() => parseEventDate(date, time, offset)).toThrow(reason);
});

test('a day is that of this device, up to its midnight', () => {
  const midnight = new Date(2026, 5, 6);
  expect([eventDay(midnight.getTime() - 1), eventDay(midnight.toISOString())]).toEqual([
    '2026-06-05',
    '2026-06-06',
  ]);
});

/*
 * Checks the invitation text, the label of the meeting point and the validation of transport
 * answers. The first tests build whole messages from one published outing and look at their lines,
 * then at the fallbacks for date and place. Changes are spread over copies, so the shared outing
 * stays the same from test to test. Transport answers come from a table in which the kind of
 * expectation decides between a result and an error.
 */
import type { SocialEvent } from './event';
import { validateTransport, type TransportAnswer } from './eventCompany';
import { buildEventInviteMessage, invitationDate, invitationPlace } from './eventInvitation';
import { meetingPoint } from './meetingPoint';

/**
 * Only some of the fields, hence the cast. The padded title shows the trimming, and the area names
 * the city again to show that repeats are dropped.
 */
const event = {
  id: 'one',
  kind: 'ride',
  status: 'published',
  audience: 'everyone',
  title: ' Пески ',
  city: 'Токсово',
  region: 'Ленинградская область',
  meeting_area: 'Токсово, карьер',
  starts_at: '2026-06-05T07:00:00Z',
  timezone: 'Europe/Moscow',
  public_lat: 60.1,
  public_lng: 30.5,
  location_precision: 'area',
} as SocialEvent;

test('the message of an open outing says when and where', () => {
  const lines = buildEventInviteMessage(event, 'https://velq.example/event/one').split('\n');
  expect(lines[0]).toBe('Присоединяйся к выезду «Пески»!');
  // 07:00 UTC is 10:00 in Moscow, three hours ahead.
  expect(lines[2]).toMatch(/^📅 5 июня 2026.*10:00.*UTC\+3$/);
  expect(lines[3]).toBe('📍 Токсово, Ленинградская область, карьер');
  // Comparing the whole rest also proves that nothing follows the link.
  expect(lines.slice(5)).toEqual(['Подробности и участие:', 'https://velq.example/event/one']);
});

test('the message of a closed one gives nothing away', () => {
  const message = buildEventInviteMessage({ ...event, audience: 'friends' }, 'LINK');
  // `[^]` matches line breaks too, so the link must be the very end.
  expect(message).toMatch(/закрытый выезд[^]*LINK$/);
  expect(message).not.toMatch(/Пески|Токсово|июня/);
});

test('what is missing or odd doesn’t spoil a message', () => {
  const cancelled = buildEventInviteMessage({ ...event, status: 'cancelled' }, 'LINK');
  expect(cancelled).toMatch(/^Событие отменено «Пески»\.[^]*Подробности:\nLINK$/);
  expect(invitationDate('скоро')).toBe('Дата уточняется');
  // Formatting throws for an unknown zone, and the hour then stays that of UTC.
  expect(invitationDate(event.starts_at, 'Europe/Atlantis')).toMatch(/07:00 UTC/);
  expect(invitationPlace({ city: 'Москва', region: 'москва, Московская область' })).toBe(
    'Москва, Московская область',
  );
  expect(invitationPlace({})).toBe('Место уточняется');
});

test('the company sees the very place, others the district', () => {
  const meeting = { event_id: 'one', latitude: 60.2, longitude: 30.6 };
  // An `own` of null means no meeting at all; an object changes single fields of the valid one.
  const label = (changes: object, own: object | null = meeting) =>
    meetingPoint({ ...event, ...changes }, own && { ...meeting, ...own })?.label;
  expect(label({})).toBe('Сбор');
  expect(label({}, null)).toBe('Район выезда');
  // The meeting belongs to another event, so the event's public point is named instead.
  expect(label({ location_precision: 'venue' }, { event_id: 'two' })).toBe('Место выезда');
  // A latitude ends at 90, so this meeting is passed over for the public point.
  expect(label({}, { latitude: 91 })).toBe('Район выезда');
  expect(label({ status: 'cancelled' })).toBeUndefined();
  expect(label({ kind: 'race' })).toBeUndefined();
});

// An object lists the fields that the result must have, a pattern the error. "walk" comes with 9
// passenger spaces as well, yet the complaint must be about the mode.
test.each<[Partial<TransportAnswer>, Partial<TransportAnswer> | RegExp]>([
  [
    { mode: 'skip', bike_spaces: 2, note: 'Да' },
    { bike_spaces: 0, passenger_spaces: 0, note: '' },
  ],
  [
    { mode: 'need', bike_spaces: 3 },
    { bike_spaces: 0, passenger_spaces: 1 },
  ],
  [
    { mode: 'offer', bike_spaces: 2, note: ' Фургон ' },
    { bike_spaces: 2, note: 'Фургон' },
  ],
  [{ mode: 'offer', bike_spaces: 4 }, /1, 2 или 3/],
  [{ mode: 'skip', passenger_spaces: 9 }, /от 0 до 8/],
  [{ mode: 'walk' as never, passenger_spaces: 9 }, /вариант/],
  [{ mode: 'need', note: 'а'.repeat(501) }, /до 500/],
])('transport %p', (answer, expected) => {
  const check = () =>
    validateTransport({ mode: 'skip', bike_spaces: 0, passenger_spaces: 1, note: '', ...answer });
  if (expected instanceof RegExp) expect(check).toThrow(expected);
  else expect(check()).toMatchObject(expected);
});

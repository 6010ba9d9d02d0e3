/*
 * Holds `eventFieldErrors` to exact messages, exact fields and their order, at a fixed moment
 * instead of the server's time. Each case starts from one input that passes every rule and changes
 * only what it is about, so an error can be traced to that change.
 */
import type { EventInput } from './event';
import { eventFieldErrors } from './eventInput';

const NOW = Date.parse('2026-06-05T12:00:00Z');

/**
 * This has to stay free of errors as it stands: the start is 19 hours after `NOW`, and a fault
 * here would turn up in nearly every case below.
 */
const input = (changes: Partial<EventInput> = {}): EventInput => ({
  audience: 'everyone',
  invitees: [],
  kind: 'ride',
  title: 'Пески',
  description: '',
  region: 'Ленинградская область',
  city: 'Токсово',
  timezone: 'Europe/Moscow',
  public_lat: 60.1,
  public_lng: 30.5,
  location_precision: 'area',
  meeting_lat: null,
  meeting_lng: null,
  meeting_details: '',
  meeting_area: 'Карьер',
  discipline: 'enduro',
  experiences: ['beginner'],
  pace: 'Спокойный',
  terrain: 'Песок',
  official_url: null,
  organizer: null,
  gpx_url: null,
  starts_at: '2026-06-06T07:00:00Z',
  duration_minutes: 120,
  ...changes,
});

const race = { kind: 'race' } as const;

// Several values sit right at a limit: 121 letters against 120, 1441 minutes against a race's
// 1440. The title of two letters is six characters long with its spaces, which shows that it is
// trimmed before counting.
test.each<[string, Partial<EventInput>, object]>([
  ['nothing', {}, {}],
  ['an outing of two days', { duration_minutes: 3000 }, {}],
  ['a title of two letters', { title: '  Ах  ' }, { title: /хотя бы 3/ }],
  ['a long title', { title: 'а'.repeat(121) }, { title: /до 120/ }],
  ['no town', { city: ' ' }, { region: /Выберите место/ }],
  ['a start that is past', { starts_at: '2026-06-05T11:59:00Z' }, { starts_at: /в будущем/ }],
  ['no such zone', { timezone: 'Europe/Atlantis' }, { timezone: /часовой пояс/ }],
  ['an end before the start', { duration_minutes: -10 }, { duration_minutes: /позже начала/ }],
  ['a race of two days', { ...race, duration_minutes: 1441 }, { duration_minutes: /до суток/ }],
  ['half a minute', { ...race, duration_minutes: 90.5 }, { duration_minutes: /до суток/ }],
  ['half a point', { public_lng: null }, { public_lat: /корректную точку/ }],
  [
    'a point beyond the pole',
    { meeting_lat: 91, meeting_lng: 30, meeting_details: 'Тут' },
    { meeting_lat: /корректную точку/ },
  ],
  ['an unexplained point', { meeting_lat: 60, meeting_lng: 30 }, { meeting_details: /пояснение/ }],
  ['a plain link', { official_url: 'http://velq.example' }, { official_url: /https/ }],
  ['a link with a name in it', { gpx_url: 'https://me@velq.example' }, { gpx_url: /GPX/ }],
  ['a coarse word', { organizer: 'мудак' }, { organizer: /недопустимое/ }],
])('%s', (_, changes, expected) => {
  const wanted = Object.entries(expected).map(([field, text]: [string, RegExp]) => [
    field,
    expect.stringMatching(text) as unknown,
  ]);
  // Comparing lists of entries, not objects, makes an extra error or a different order fail too.
  expect(Object.entries(eventFieldErrors(input(changes), NOW))).toEqual(wanted);
});

test('the first field on the page comes first', () => {
  // An empty start can't be parsed and counts as not in the future. The map point stays, so no
  // error about it is expected.
  const empty = input({
    ...{ title: '', region: '', city: '', meeting_area: '', starts_at: '' },
    ...{ duration_minutes: 0, experiences: [], pace: '', terrain: '' },
  });
  expect(Object.keys(eventFieldErrors(empty, NOW))).toEqual([
    'title',
    'region',
    'meeting_area',
    'starts_at',
    'duration_minutes',
    'experiences',
    'pace',
    'terrain',
  ]);
});

test('a published outing changes until its day is over', () => {
  const startError = (changes: Partial<EventInput>) =>
    eventFieldErrors(input(changes), NOW, { editing: true }).starts_at;
  // This ride ended at 09:00, three hours before `NOW`, yet its day isn't over and it may still be
  // changed.
  expect(startError({ starts_at: '2026-06-05T07:00:00Z' })).toBeUndefined();
  expect(startError({ starts_at: '2026-06-04T07:00:00Z' })).toMatch('уже прошла');
  // A race gets no such grace: one minute past the start is too late, even when editing.
  expect(startError({ ...race, starts_at: '2026-06-05T11:59:00Z' })).toMatch('в будущем');
});

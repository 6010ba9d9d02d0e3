/*
 * Checks which markers and chips follow from an intent, with the clock held at `NOW`. `shown`
 * patches the default intent, which is in the mode "events", and returns the ids of the races
 * left; these ids are their dates, so the expected lists can be read as days.
 */
import { placeWith } from '@/test/places';
import { raceRecord } from '@/test/races';

import {
  defaultMapIntent,
  intentChips,
  patchIntentFilters,
  selectMapIntentItems,
  type IntentFilters,
  type MapIntent,
} from './mapIntent';

const raceOn = (day: string) =>
  raceRecord({
    id: day,
    start_date: day,
    end_date: day,
    coordinates: { latitude: 55, longitude: 37, precision: 'locality', source_url: '' },
  });

/** A Sunday. */
const NOW = new Date('2026-09-13T12:00:00');
/**
 * Not in date order, and the 12th is over at `NOW`; the expected lists below run by date.
 */
const races = ['2026-09-20', '2026-09-13', '2026-09-12', '2026-09-14'].map(raceOn);

const shown = (patch: Partial<IntentFilters>) =>
  selectMapIntentItems({ races }, patchIntentFilters(defaultMapIntent(), patch), {}, NOW).map(
    ({ id }) => id,
  );

// `past` gives the same list as no patch because it is turned into `upcoming`. The weekend of
// Sunday the 13th ends that day, so the 20th is left out. A `from` without a `to` stands for one
// day.
it.each<[string, Partial<IntentFilters>, string[]]>([
  ['what is still to come', {}, ['2026-09-13', '2026-09-14', '2026-09-20']],
  ['never what is over', { period: 'past' }, ['2026-09-13', '2026-09-14', '2026-09-20']],
  ['the weekend that a Sunday ends', { period: 'weekend' }, ['2026-09-13']],
  ['tomorrow', { period: 'tomorrow' }, ['2026-09-14']],
  ['a single date', { period: 'dates', from: '2026-09-20' }, ['2026-09-20']],
  ['nothing for dates in disorder', { period: 'dates', from: '2026-09-20', to: '2026-09-14' }, []],
  ['nothing of another kind', { kind: 'ride' }, []],
])('shows %s', (_name, patch, expected) => {
  expect(shown(patch)).toEqual(expected);
});

it('shows the saved races and places of the chosen kind only', () => {
  const saved = (savedKind: MapIntent['savedKind']) =>
    selectMapIntentItems(
      { races, places: [placeWith({ id: 'a' }), placeWith({ id: 'b' })], favoritePlaceIds: ['b'] },
      { ...defaultMapIntent(), mode: 'saved', savedKind },
      { 'race:2026-09-14': { going: false, saved: true, friend_count: 0 } },
      NOW,
    ).map(({ key }) => key);
  // Only this race has an attendance row marked as saved, and only `b` is among the favourite
  // places.
  expect(saved('events')).toEqual(['race:2026-09-14']);
  expect(saved('places')).toEqual(['place:b']);
});

it('keeps the filters of each mode, and takes one away by its chip', () => {
  const events = patchIntentFilters(defaultMapIntent(), {
    kind: 'race',
    period: 'dates',
    from: '2026-09-20',
    discipline: 'mx',
  });
  const places = patchIntentFilters(
    { ...events, mode: 'places' },
    { placeType: 'motorcycle_shop' },
  );
  // The discipline set for events gives no chip here, since places have a filter record of their
  // own.
  expect(intentChips(places).map(({ label }) => label)).toEqual(['Магазины']);

  const back: MapIntent = { ...places, mode: 'events' };
  const chips = intentChips(back);
  expect(chips.map(({ label }) => label)).toEqual([
    'Гонки',
    '2026-09-20 — 2026-09-20',
    'Мотокросс',
  ]);
  // Applies the `clear` of each chip in turn, which must bring the event filters back to a state
  // without chips.
  const rest = chips.reduce((intent, { clear }) => patchIntentFilters(intent, clear), back);
  expect(intentChips(rest)).toEqual([]);
  // Clearing the event chips has left the shop filter of the places alone.
  expect(intentChips({ ...rest, mode: 'places' })).toHaveLength(1);
});

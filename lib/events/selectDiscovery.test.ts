/*
 * Builds one feed from a few races and events and puts it through filtering, sorting, validation,
 * chips, plans, calendar counts and map markers. The fixtures are shared by most of the tests and
 * the clock stands still at a Sunday noon, so a changed date or place can alter several
 * expectations at once. Each fixture record is there to pass or fail particular filters.
 */
import { eventRecord } from '@/test/events';
import { raceRecord } from '@/test/races';

import { buildDiscoveryItems, lastTurn } from './discovery';
import { defaultDiscoveryFilters, discoveryChips, discoveryValidation } from './discoveryFilters';
import type { DiscoveryFilters } from './discoveryItem';
import { discoveryMapItems } from './discoveryMarkers';
import { calendarCounts, selectPlans } from './plans';
import { selectDiscoveryItems } from './selectDiscovery';

/** A Sunday. */
const NOW = new Date('2026-09-13T12:00:00').getTime();
const IRBIT = { latitude: 57.67, longitude: 63.05, label: 'Ирбит' };

/**
 * The longitude stays the same, so the distance follows from the latitude alone: 58.67 lies one
 * degree north of Irbit, some 111 km. The cup is therefore outside a radius of 50 and just inside
 * one of 112.
 */
const at = (latitude: number, precision = 'locality') => ({
  coordinates: { latitude, longitude: 63.05, precision, source_url: '' },
});
/**
 * The records differ in what the filters look at: Moscow has its own region and discipline, Minsk
 * another country, the cup a point of its own, and the last race a note that its date is unknown,
 * which keeps it out of the weekend digest.
 */
const races = [
  raceRecord({
    id: 'moscow',
    title: 'Снега',
    discipline: 'enduro',
    region: 'Москва',
    city: 'Москва',
    start_date: '2026-10-03',
    end_date: '2026-10-04',
  }),
  raceRecord({ id: 'cup', ...at(58.67) }),
  raceRecord({ id: 'minsk', country_code: 'BY', region: 'Минская область', city: 'Минск' }),
  raceRecord({ id: 'postponed', date_note: 'Перенос, дата неизвестна' }),
];
/**
 * The camp lasts three days from 12 September, so it is still on at the fixed Sunday, while
 * 'yesterday' is over. The last three records have a bad zone, a bad start and no duration: they
 * appear in none of the expected lists.
 */
const events = [
  eventRecord({ id: 'yesterday', starts_at: '2026-09-12T05:00:00Z' }),
  eventRecord({
    id: 'camp',
    starts_at: '2026-09-12T05:00:00Z',
    duration_minutes: 3 * 1440,
    created_at: '2026-09-10T00:00:00Z',
    experiences: ['advanced'],
    pace: 'быстрый ',
  }),
  eventRecord({
    id: 'soon',
    starts_at: '2026-09-19T05:00:00Z',
    public_lat: null,
    public_lng: null,
  }),
  eventRecord({
    id: 'club-race',
    kind: 'race',
    starts_at: '2026-09-20T05:00:00Z',
    author_id: 'anna',
  }),
  eventRecord({ id: 'no-zone', timezone: 'Mars/Olympus' }),
  eventRecord({ id: 'no-time', starts_at: 'soon' }),
  eventRecord({ id: 'no-end', duration_minutes: 0 }),
];
const items = buildDiscoveryItems(races, events);
/**
 * The rows are keyed by source and id, like the items; an item without a row counts as neither
 * planned nor saved, nor as one where friends go.
 */
const attendance = {
  'event:soon': { going: true, saved: false, friend_count: 2 },
  'race:cup': { going: false, saved: true, friend_count: 0 },
};

/**
 * The coordinates are NaN because an area without a searchArea is matched by its names alone.
 */
const area = (city: string, region: string) => ({
  location: 'area' as const,
  area: { city, region, country: null, label: '', latitude: NaN, longitude: NaN },
});

// The expected string holds the ids in the order shown. Within a day the full key decides, and
// 'event:' sorts before 'race:', so the camp stands before the cup though both begin on 12
// September.
it.each<[string, Partial<DiscoveryFilters>, string]>([
  ['what is to come, by day and then by key', {}, 'camp cup minsk postponed soon club-race moscow'],
  ['what is over, the latest first', { period: 'past' }, 'yesterday'],
  ['the weekend that a Sunday ends', { period: 'weekend' }, 'camp yesterday cup minsk postponed'],
  ['one day', { period: 'dates', from: '2026-09-20' }, 'club-race'],
  ['nothing for days in disorder', { period: 'dates', from: '2026-09-20', to: '2026-09-19' }, ''],
  ['outings', { kind: 'ride' }, 'camp soon'],
  ['a discipline', { discipline: 'mx' }, 'cup minsk postponed'],
  ['where friends go', { friends: true }, 'soon'],
  ['words with a typing error', { query: 'снкга' }, 'moscow'],
  ['a region, in other letters', { ...area('', 'МОСКВА'), areaScope: 'region' }, 'moscow'],
  ['a town', area('ирбит', 'свердловская  область'), 'camp cup postponed soon club-race'],
  ['no town without its name', area('', 'Москва'), ''],
  ['what is near', { location: 'nearby', origin: IRBIT, radiusKm: 50 }, 'camp club-race'],
  ['what is less near', { location: 'nearby', origin: IRBIT, radiusKm: 112 }, 'camp cup club-race'],
  ['nothing near nowhere', { location: 'nearby' }, ''],
  ['a level', { experience: 'advanced' }, 'camp'],
  ['a pace, however it is written', { pace: 'Быстрый' }, 'camp'],
  ['the weekend of a notification', { weekendOnly: true }, 'cup moscow'],
  ['the newest first', { sort: 'newest', kind: 'ride' }, 'camp soon'],
  [
    'the nearest first, then what has no point',
    { sort: 'distance', sortOrigin: { ...IRBIT, latitude: 59 } },
    'cup camp club-race minsk postponed soon moscow',
  ],
])('shows %s', (_name, filters, expected) => {
  const wanted = { ...defaultDiscoveryFilters(), ...filters };
  const shown = selectDiscoveryItems(items, wanted, attendance, NOW);
  // The source prefix is cut off for reading only, and an empty list joins to an empty string,
  // which is what the rows that show nothing expect.
  expect(shown.map(({ key }) => key.replace(/^\w+:/, '')).join(' ')).toBe(expected);
});

it('has the feed change only when a race ends or a day begins', () => {
  const end = new Date('2026-09-20T09:00:00').getTime();
  const starts_at = new Date(end - 3_600_000).toISOString();
  const race = eventRecord({ kind: 'race', starts_at, duration_minutes: 60 });
  const midnight = new Date('2026-09-20T00:00:00').getTime();
  // A minute before the race ends the last turn is still midnight; at the end, and a minute after
  // it, the turn is the end itself. Passing time alone doesn't count as a change.
  const turns = [end - 60_000, end, end + 60_000].map((now) =>
    lastTurn(buildDiscoveryItems([], [race]), now),
  );
  expect(turns).toEqual([midnight, end, end]);
});

it('says first what the rider has to mend first', () => {
  // All four problems are present at once, so the order of the messages shows which check comes
  // first.
  const wrong: DiscoveryFilters = {
    ...defaultDiscoveryFilters(),
    period: 'dates',
    location: 'nearby',
    sort: 'distance',
    radiusKm: 20_001,
  };
  // Each step repairs one problem, in the order in which they are reported. The first gives only a
  // start day, which is enough for a period of a single day.
  const mended: Partial<DiscoveryFilters>[] = [
    { from: '2026-02-28' },
    { sortOrigin: IRBIT },
    { origin: IRBIT },
    { radiusKm: 0.5 },
  ];
  // Step 0 mends nothing and step 3 applies the first three repairs, so each message is the first
  // one still left.
  const problems = mended.map((_, step) =>
    discoveryValidation(Object.assign({}, wrong, ...mended.slice(0, step))),
  );
  expect(problems).toEqual([
    'Выберите начало и конец периода по порядку.',
    'Определите свою геопозицию для сортировки по расстоянию.',
    'Выберите точку на карте или определите свою позицию.',
    'Укажите радиус больше 0 и не более 20 000 км.',
  ]);
  expect(discoveryValidation(Object.assign({}, wrong, ...mended))).toBeNull();
});

it('gives an outing the days of its own zone, however long its last night is', () => {
  // Kamchatka is twelve hours ahead of UTC, so 21:00 on the 11th is already 09:00 on the 12th
  // there.
  const kamchatka = eventRecord({ starts_at: '2026-09-11T21:00:00Z', timezone: 'Asia/Kamchatka' });
  // The same event comes twice under one id, and the later copy has to win: the old title must not
  // show.
  const [item] = buildDiscoveryItems([], [{ ...kamchatka, title: 'Прежнее' }, kamchatka]);
  expect(item).toMatchObject({ title: 'Утро в холмах', day: '2026-09-12', endDay: '2026-09-12' });
});

it('finds what the rider plans, and counts it on each of its days', () => {
  const plans = (scope: Parameters<typeof selectPlans>[3], who: string | null = 'anna') =>
    selectPlans(items, attendance, who, scope).map(({ key }) => key);
  // Anna has no attendance row for the club race; it is among her plans because she is its author.
  expect(plans('all')).toEqual(['race:cup', 'event:soon', 'event:club-race']);
  expect(plans('going')).toEqual(['event:soon']);
  expect(plans('saved')).toEqual(['race:cup']);
  expect(plans('organizing')).toEqual(['event:club-race']);
  // Without an identity there are no plans at all, even though the attendance rows are still
  // passed in.
  expect(plans('all', null)).toEqual([]);

  // The camp is counted on all four days that it touches, from the 12th to the 15th, and the other
  // ride on its single day. A Map keeps the order of insertion, so the days follow the order of
  // the items.
  const counts = calendarCounts(items.filter(({ key }) => /camp|soon/.test(key)));
  expect([...counts.keys()]).toEqual([
    '2026-09-12',
    '2026-09-13',
    '2026-09-14',
    '2026-09-15',
    '2026-09-19',
  ]);
});

it('names each filter that is set, and takes it away by its chip', () => {
  // Two values are left incomplete on purpose: the missing end day repeats the start in the chip,
  // and the blank label of the origin becomes «Точка».
  const filters: DiscoveryFilters = {
    ...defaultDiscoveryFilters(),
    period: 'dates',
    from: '2026-09-20',
    friends: true,
    discipline: 'mx',
    location: 'nearby',
    origin: { ...IRBIT, label: '' },
    experience: 'intermediate',
    pace: 'Средний',
  };
  const chips = discoveryChips(filters);
  expect(chips.map(({ label }) => label)).toEqual([
    '2026-09-20 — 2026-09-20',
    'Друзья едут',
    'Мотокросс',
    'До 50 км · Точка',
    'Средний опыт',
    'Темп: Средний',
  ]);
  // Each chip carries the patch that removes its filter; all the patches together must leave
  // nothing to name.
  expect(discoveryChips(Object.assign({}, filters, ...chips.map(({ clear }) => clear)))).toEqual(
    [],
  );
});

it('puts on the map what has a point', () => {
  // Four items pass the pattern, but 'soon' has no public point and drops out. Sorting by key puts
  // the two events before the race, which the destructuring relies on.
  const [camp, clubRace, cup] = discoveryMapItems(
    items
      .filter(({ key }) => /camp|club-race|soon|cup/.test(key))
      .sort((a, b) => (a.key < b.key ? -1 : 1)),
  );
  expect(camp).toMatchObject({
    category: 'event',
    subtitle: 'Примерно · Ирбит, Свердловская область',
    meta: expect.stringMatching(/^Эндуро · 12 сентября.* в 10:00 — 15 сентября.* в 10:00$/),
    href: '/event/camp',
  });
  // A race that a rider announced looks like a race on the map but still opens the page of an
  // event.
  expect(clubRace).toMatchObject({ category: 'race', href: '/event/club-race' });
  // Every kind of space becomes a plain one and both separators are accepted, since date
  // formatting can differ in these between runtimes.
  expect(clubRace?.meta.replace(/\s/g, ' ')).toMatch(/^Эндуро · 20 сент\.(,| в) 10:00$/);
  expect(cup).toMatchObject({
    category: 'race',
    meta: 'Мотокросс · 12–13 сентября',
    href: '/race/cup',
  });
});

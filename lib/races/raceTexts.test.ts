import { setWallTime } from '@/test/platform/clock';
import { raceRecord } from '@/test/races';

import { filterRaces, raceDayCounts, type RaceFilters } from './filterRaces';
import { raceDateLabel, raceLocationLabel, raceMonthLabel } from './raceLabels';
import { safeRaceExternalUrl } from './raceLinks';
import { raceProgramme, scheduleDate } from './raceSchedule';
import { raceWeekend, weekendRaceAvailable } from './raceWeekend';

it.each([
  ['2026-09-19', '2026-09-19', '19 сентября', '19 сентября 2026'],
  ['2026-09-11', '2026-09-14', '11–14 сентября', '11–14 сентября 2026'],
  ['2026-09-30', '2026-10-02', '30 сентября — 2 октября', '30 сентября — 2 октября 2026'],
  [
    '2026-12-30',
    '2027-01-02',
    '30 декабря 2026 — 2 января 2027',
    '30 декабря 2026 — 2 января 2027',
  ],
])('writes %s to %s', (start_date, end_date, short, long) => {
  const race = { start_date, end_date };
  expect([raceDateLabel(race), raceDateLabel(race, true)]).toEqual([short, long]);
});

it.each([
  [{ city: 'Москва', region: 'Москва' }, 'Москва'],
  [{ city: null, place: 'База' }, 'Свердловская область'],
  [{ city: null, region: null, place: null }, 'Место уточняется'],
  [{ city: 'Гродно', region: null, country_code: 'BY' }, 'Гродно, Беларусь'],
  [
    { city: 'Гродно', region: 'Республика Беларусь', country_code: 'BY' },
    'Гродно, Республика Беларусь',
  ],
])('names the place of %j', (fields, label) => {
  expect(raceLocationLabel(raceRecord(fields))).toBe(label);
});

it('finds races by date, kind and words', () => {
  setWallTime(new Date(2026, 8, 12, 23).getTime());
  const races = [
    raceRecord({ id: 'over', title: 'Весна', start_date: '2026-05-01', end_date: '2026-05-02' }),
    raceRecord({
      id: 'later',
      title: 'Ёлки',
      discipline: 'hard_enduro',
      start_date: '2026-10-01',
      end_date: '2026-11-01',
    }),
    raceRecord({ id: 'now', first_seen_at: '2026-09-02T00:00:00Z' }),
    raceRecord({
      id: 'abroad',
      title: 'Арена',
      discipline: 'supercross',
      country_code: 'BY',
      end_date: '2026-09-12',
    }),
  ];
  const find = (filters: RaceFilters) =>
    filterRaces(races, filters, '2026-09-10').map(({ id }) => id);
  expect(find({})).toEqual(['abroad', 'now', 'later']);
  expect(find({ sort: 'newest' })).toEqual(['now', 'abroad', 'later']);
  expect(find({ period: 'past' })).toEqual(['over']);
  expect(find({ discipline: 'mx' })).toEqual(['abroad', 'now']);
  expect(find({ discipline: 'enduro' })).toEqual(['later']);
  expect(find({ query: ' елки  ирбит ' })).toEqual(['later']);
  expect(find({ query: 'белоруссия' })).toEqual(['abroad']);
  expect(find({ day: '2026-09-13' })).toEqual(['now']);
  expect(find({ month: '2026-11' })).toEqual(['later']);
  expect(find({ month: '2026-13' })).toEqual([]);
  expect([...raceDayCounts(races.slice(2))]).toEqual([
    ['2026-09-12', 2],
    ['2026-09-13', 1],
  ]);
});

it.each([
  ['https://пример.рф/афиша', true],
  ['http://example.org', false],
  ['https://rider:secret@example.org', false],
  ['https://example.org/a b', false],
  ['javascript:alert(1)', false],
  ['tel:+79161234567', true],
  ['tel:*100#', false],
  ['mailto:race@example.org', true],
  ['mailto:race@example.org?bcc=x@example.org', false],
])('lets riders open %s: %s', (url, safe) => {
  expect(safeRaceExternalUrl(url)).toBe(safe);
});

it('knows a weekend, and the races that may be held on it', () => {
  expect(raceWeekend('2026-10-31', '2026-11-01')).toEqual({ from: '2026-10-31', to: '2026-11-01' });
  expect(raceWeekend('2026-09-13', '2026-09-14')).toBeNull();
  expect(raceWeekend('2026-09-12', '2026-09-14')).toBeNull();
  const held = (date_note: string) => weekendRaceAvailable(raceRecord({ date_note }));
  expect(held('Перенесён на 12 сентября')).toBe(true);
  expect(held('ПЕРЕНЁС организатор, новая дата неизвестна')).toBe(false);
});

it('orders the programme by day and time', () => {
  const item = (date: string, local_time: string, label: string) => ({ date, local_time, label });
  const days = raceProgramme(
    raceRecord({
      schedule_local: [
        item('2026-10-31', '12:00', 'Старт'),
        item('2026-10-30', '18:00', 'Регистрация'),
        item('2026-10-31', '09:00', 'Комиссия'),
        item('2026-10-31', '09:00', 'Осмотр'),
      ],
    }),
  );
  expect(days.map(([date, items]) => [date, ...items.map(({ label }) => label)])).toEqual([
    ['2026-10-30', 'Регистрация'],
    ['2026-10-31', 'Комиссия', 'Осмотр', 'Старт'],
  ]);
  expect(scheduleDate('2026-10-31')).toBe('сб, 31 октября');
  expect(raceMonthLabel('2026-10')).toBe('Октябрь 2026');
});

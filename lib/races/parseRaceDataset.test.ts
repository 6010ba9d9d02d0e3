/*
 * Feeds the catalogue parser small datasets, most of them with one race that differs from a sound
 * one in a single respect. The rows name the fault expected, or null where the change is still
 * allowed, so limits are tested from both sides. Two more tests cover what a single race can't
 * show: repeated ids and a scope without disciplines.
 */
import { raceDataset, raceRecord } from '@/test/races';

import { parseRaceDataset } from './parseRaceDataset';

/**
 * This has to be among the sources that `raceRecord` gives its race, since the rows with a
 * confirmed cancellation, a phone or a fee pass only with an own source.
 */
const SOURCE = 'https://example.org/race';
/**
 * Both ends count: 1 to 31 October is 31 days and passes, while 1 November makes it 32. The year
 * 2026 has no 29 February.
 */
const days = (start_date: string, end_date: string) => ({ start_date, end_date });
/**
 * The source is deliberately foreign to the race: that is allowed for a town's point but not for a
 * published pin.
 */
const point = { latitude: 57.7, longitude: 63.1, source_url: 'https://example.org/town' };
const cancellation = {
  reason: 'Размыло трассу',
  confirmed_at: '2026-09-10T12:00:00+05:00',
  source_url: SOURCE,
};
/**
 * No currency is given, which is accepted for a Russian race and refused once the country is "BY".
 */
const fee = { summary: '3000', details: [], source_url: SOURCE };
const contact = (kind: string, value: string) => ({
  contacts: [{ kind, value, label: 'Штаб', source_url: SOURCE }],
});

/** Each is one change of a sound race; without a fault it stays sound. */
it.each<[string, Record<string, unknown>, string | null]>([
  ['31 days', days('2026-10-01', '2026-10-31'), null],
  ['32 days', days('2026-10-01', '2026-11-01'), ': не более 31 календарного дня'],
  ['a day that does not exist', days('2026-02-29', '2026-03-01'), ': диапазон дат'],
  ['dates beyond the calendar', days('2028-01-01', '2028-01-02'), ': даты вне scope'],
  [
    'an exact time',
    { starts_at: '2026-09-12T10:00:00Z' },
    ': календарная дата не задаёт точное время',
  ],
  ['an id of no known version', { id: '5eed0007-0000-6000-8000-000000000001' }, '.id'],
  ['an empty town', { city: ' ' }, '.city'],
  ['a missing town', { city: undefined }, '.city'],
  ['a source without its digest', { source_hashes: {} }, ': SHA-256 каждого источника'],
  [
    'another source key',
    { source_key: 'x' },
    ': source_key должен сохранять идентичность первоисточника',
  ],
  ['an offset of 15 hours', { fetched_at: '2026-09-01T09:00:00+15:00' }, '.fetched_at'],
  ['a first sight of null', { first_seen_at: null }, '.first_seen_at'],
  ['a cancellation without its reason', { status: 'cancelled' }, ': подтверждение отмены'],
  ['a confirmed cancellation', { status: 'cancelled', cancellation }, null],
  ['a cancellation of a race that is on', { cancellation }, ': отмена у действующей гонки'],
  ['a registration without its kind', { registration_url: SOURCE }, '.registration_kind'],
  ['a missing poster', { poster: undefined }, '.poster'],
  ['a phone in E.164', contact('phone', '+79161234567'), null],
  ['a phone with spaces', contact('phone', '+7 916 123-45-67'), ': контакт'],
  ['a chat that is no link', contact('telegram', '@velq'), ': контакт'],
  ['a fee in roubles', { entry_fee: fee }, null],
  ['a foreign fee without currency', { entry_fee: fee, country_code: 'BY' }, ': валюта взноса'],
  [
    'a time of 24:00',
    { schedule_local: [{ date: '2026-09-11', local_time: '24:00', label: 'Старт' }] },
    ': местное расписание',
  ],
  ['a town’s point', { coordinates: { ...point, precision: 'locality' } }, null],
  [
    'a town’s point without a town',
    { coordinates: { ...point, precision: 'locality' }, city: null },
    ': источник координат',
  ],
  [
    'a pin of a foreign source',
    { coordinates: { ...point, precision: 'published_pin' } },
    ': источник координат',
  ],
  ['a point off the globe', { coordinates: { ...point, latitude: 91 } }, ': координаты'],
])('judges a race with %s', (_name, fields, fault) => {
  const dataset = raceDataset([raceRecord(fields)]);
  const parse = () => parseRaceDataset(dataset);
  // The full message is expected, so the fault's name and the race's index are both pinned. A
  // sound dataset comes back as the same object, not as a copy.
  if (fault) expect(parse).toThrow(`Некорректный каталог гонок: events[0]${fault}.`);
  else expect(parse()).toBe(dataset);
});

it('takes no race twice, whatever the case of its id', () => {
  const id = '5eed0007-0000-4000-8000-00000000000a';
  // Ids are compared in lower case, and before the source keys, so the repeated id is the fault
  // that gets reported.
  const races = [raceRecord({ id }), raceRecord({ id: id.toUpperCase() })];
  expect(() => parseRaceDataset(raceDataset(races))).toThrow('events[1]: повтор id.');
});

it('refuses a calendar that covers nothing', () => {
  // Country and dates are valid, so the empty list of disciplines is the first fault met.
  const scope = { country: 'Россия', from: '2026-01-01', to: '2026-12-31', disciplines: [] };
  expect(() => parseRaceDataset(raceDataset([], { scope }))).toThrow('дисциплины scope');
});

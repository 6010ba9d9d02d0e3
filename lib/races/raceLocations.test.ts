import { getRaceLocations } from '@/lib/reference/raceTowns';
import { replaceReference } from '@/lib/reference/referenceData';
import { passTime } from '@/test/platform/clock';
import { raceDataset, raceRecord } from '@/test/races';

import { RACES, refreshRaceLocations, replaceRaceCatalog } from './raceCatalog';
import { findRaceLocality, sameRaceRegion } from './raceGeocoder';
import { raceMapUrl, withRaceLocation } from './raceLocations';

const realFetch = globalThis.fetch;
const asked: string[] = [];
let results: object[] = [];
let status = 200;

beforeEach(() => {
  asked.length = 0;
  status = 200;
  globalThis.fetch = async (url) => {
    asked.push(String(url));
    return new Response(JSON.stringify({ results }), { status });
  };
});
afterAll(() => void (globalThis.fetch = realFetch));

const town = (fields: object = {}) => ({
  name: 'Бор',
  country_code: 'RU',
  admin1: 'Нижегородская область',
  feature_code: 'PPLA2',
  latitude: 56.36,
  longitude: 44.06,
  ...fields,
});

it('places a race by its own point, its pin, then its town', () => {
  const source_url = 'https://example.org/race';
  const builtIn = getRaceLocations();
  const race = raceRecord({ city: 'Казань', region: 'Республика Татарстан' });
  const pin = { id: 'pin:1', kind: 'pin', raceId: race.id, source_url, latitude: 1, longitude: 2 };
  replaceReference('race_locations', [...builtIn, { ...pin, source_hash: 'a'.repeat(64) }]);

  expect(withRaceLocation(race).coordinates).toMatchObject({
    latitude: 1,
    precision: 'published_pin',
  });
  // The announcement has changed since the pin was taken from it.
  const changed = { ...race, source_hashes: { [source_url]: 'b'.repeat(64) } };
  expect(withRaceLocation(changed).coordinates).toMatchObject({ precision: 'locality' });
  expect(raceMapUrl(changed)).toMatch(/query=55\.\d+%2C49\.\d+$/);
  const abroad = { ...changed, country_code: 'BY' as const };
  expect(withRaceLocation(abroad)).toBe(abroad);
  expect(decodeURIComponent(raceMapUrl(abroad))).toContain(
    'Казань, Республика Татарстан, Беларусь',
  );
  replaceReference('race_locations', builtIn);
});

it('looks a town up once, and the race is on the map', async () => {
  results = [town(), town({ feature_code: 'ADM2' }), town({ admin1: 'Тверская область' })];
  replaceRaceCatalog(raceDataset([raceRecord({ city: 'г. Бор', region: 'Нижегородская обл.' })]));
  const find = () => findRaceLocality('г. Бор', 'Нижегородская обл.');
  const [point, same] = await Promise.all([find(), find()]);
  expect(point).toMatchObject({ latitude: 56.36, precision: 'locality' });
  expect(same).toBe(point);
  expect(asked).toHaveLength(1);
  expect(Object.fromEntries(new URL(asked[0]!).searchParams)).toEqual({
    name: 'Бор',
    count: '100',
    language: 'ru',
    countryCode: 'RU',
  });

  expect(RACES[0]!.coordinates).toBeNull();
  refreshRaceLocations();
  expect(RACES[0]!.coordinates).toBe(point);
});

it('remembers for five minutes that a name is ambiguous, and no failure at all', async () => {
  results = [town({ name: 'Заря' }), town({ name: 'Заря' })];
  const find = () => findRaceLocality('Заря', 'Нижегородская область');
  status = 500;
  await expect(find()).rejects.toThrow('Не удалось определить город');
  status = 200;
  expect(await find()).toBeNull();
  results = [town({ name: 'Заря' })];
  expect(await find()).toBeNull();
  passTime(300_000);
  expect(await find()).toMatchObject({ latitude: 56.36 });
  expect(asked).toHaveLength(3);
});

it.each([
  ['Чувашская Республика', 'чувашия', true],
  ['ЯНАО', 'Ямало-Ненецкий автономный округ', true],
  ['Кемеровская область — Кузбасс', 'Кемеровская обл.', true],
  ['Республика Татарстан', 'Татарстан', true],
  ['Тверская область', 'Тульская область', false],
  ['', '', false],
])('compares the regions %s and %s', (a, b, same) => {
  expect(sameRaceRegion(a, b)).toBe(same);
});

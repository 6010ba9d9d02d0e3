/*
 * Checks matchesGeography with a town, its whole region and a region across the 180th meridian,
 * first by names alone and then with a point as well.
 */
import { matchesGeography, type SearchGeography } from './geography';

const TAGANROG: SearchGeography = {
  countryCode: 'RU',
  country: 'Россия',
  regionId: 'RU-ROS',
  region: 'Ростовская область',
  regionAliases: ['Дон'],
  regionBounds: [38, 46, 44, 50],
  cityId: '484907',
  city: 'Таганрог',
  cityAliases: [],
};
/**
 * Without the three city fields the town is not compared, so REGION also accepts Шахты.
 */
const { cityId: _id, city: _city, cityAliases: _aliases, ...REGION } = TAGANROG;
const CHUKOTKA = {
  ...REGION,
  regionBounds: [-180, 62, 180, 71] as [number, number, number, number],
};

const item = { country: 'RU', region: 'Ростовская обл.', city: 'г. Таганрог' };
const at = (latitude: number, longitude: number) => ({ ...item, point: { latitude, longitude } });

it.each([
  ['other spellings', item, TAGANROG, true],
  ['an event without a country', { ...item, country: undefined }, TAGANROG, true],
  ['another country', { ...item, country: 'BY' }, TAGANROG, false],
  ['another town', { ...item, city: 'Шахты' }, TAGANROG, false],
  ['another town of the region', { ...item, city: 'Шахты' }, REGION, true],
  ['no region', { ...item, region: '' }, REGION, false],
  ['an alias of the region', { ...item, region: 'дон' }, REGION, true],
  [
    'aliases that are replaced',
    { ...item, region: 'дон' },
    { ...REGION, regionMatchAliases: [] },
    false,
  ],
  ['a point just outside', at(50.9, 37.1), REGION, true],
  ['a point 1.5° north', at(51.5, 40), REGION, false],
  ['a point 1.5° east', at(48, 45.5), REGION, false],
  ['a region across the 180th meridian', at(65, -170), CHUKOTKA, true],
  ['a point south of it', at(60, 170), CHUKOTKA, false],
])('%s', (_case, located, geography, matches) => {
  expect(matchesGeography(located, geography)).toBe(matches);
});

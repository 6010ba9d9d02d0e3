/*
 * Sends queries through searchCities and then rankResults, as the two together decide which town
 * comes first. The later tests look at what searchCities adds to a record, leaves out, or does not
 * even ask the database.
 */
import { interceptStatements } from '@/test/platform/sqlite';

import { openCityDatabase } from './cityDatabase';
import { searchCities } from './cityIndex';
import { rankResults } from './ranking';

/** These run on the database that ships with the app. */
async function search(query: string) {
  const cities = await searchCities(await openCityDatabase(), query);
  return rankResults(cities, query, 'cities');
}

// 'vjcrdf' is «москва» typed on a Latin keyboard layout. For 'гонка Белый Городок', parts of two
// words are tried before single ones; 'Белый Городок' is a name, so 'Городок' is never read alone.
// 'область' only tells the kind of place, so 'Казань область' still leads to Казань, although its
// region is a republic.
it.each([
  ['vjcrdf', 'Москва', 'Россия'],
  ['питер', 'Санкт-Петербург', 'Россия'],
  ['мосвка', 'Москва', 'Россия'],
  ['таганрок', 'Таганрог', 'Ростовская область'],
  ['Набережные', 'Набережные Челны', 'Республика Татарстан'],
  ['мотосервис Таганрог', 'Таганрог', 'Ростовская область'],
  ['таганрог область', 'Таганрог', 'Ростовская область'],
  ['ростовская обл', 'Ростовская область', 'Россия'],
  ['ростов', 'Ростов-на-Дону', 'Ростовская область'],
  ['rostov', 'Ростов-на-Дону', 'Ростовская область'],
  ['Мирный', 'Мирный', 'Республика Саха (Якутия)'],
  ['мирный архангельская', 'Мирный', 'Архангельская область'],
  ['Октябрьский Башкирия', 'Октябрьский', 'Республика Башкортостан'],
  ['Омск Омская область', 'Омск', 'Омская область'],
  ['нижний т', 'Нижний Тагил', 'Свердловская область'],
  ['гонка Белый Городок', 'Белый Городок', 'Тверская область'],
  ['амдерма', 'Амдерма', 'Ненецкий автономный округ'],
  ['нижнй новгород', 'Нижний Новгород', 'Нижегородская область'],
  ['беларусь', 'Минск', 'Беларусь'],
  ['Казань область', 'Казань', 'Республика Татарстан'],
  ['Казань г', 'Казань', 'Республика Татарстан'],
  ['Сургут область', 'Сургут', 'Ханты-Мансийский автономный округ — Югра'],
  ['Воронеж район', 'Воронеж', 'Воронежская область'],
  ['Иркутск мото', 'Иркутск', 'Иркутская область'],
])('%j leads to %s, %s', async (query, title, subtitle) => {
  const [first] = await search(query);
  expect(first).toMatchObject({ title, subtitle });
});

it('keeps the part of the query that is not the town', async () => {
  const [town] = await search('мотосервис Таганрог');
  expect(town).toMatchObject({
    key: 'city:484907',
    matchedQuery: 'Таганрог',
    remainingQuery: 'мотосервис',
    geo: { countryCode: 'RU', regionId: 'RU-ROS', cityId: '484907', city: 'Таганрог' },
  });
  // Here the whole query is the name, so nothing is split off and the property is absent, not just
  // empty.
  const [byName] = await search('Таганрог');
  expect(byName).not.toHaveProperty('matchedQuery');
});

it('offers a federal city once, not also as a region', async () => {
  const found = await search('москва');
  expect(found.filter(({ title }) => title === 'Москва')).toMatchObject([{ kind: 'city' }]);
});

it('reads nothing for a single letter', async () => {
  const database = await openCityDatabase();
  const statements: string[] = [];
  const release = interceptStatements((sql) => void statements.push(sql));
  // One letter is below the two that cityVariants asks for, and a single word has no shorter
  // parts, so neither the first reads nor the later ones run.
  expect(await searchCities(database, 'м ')).toEqual([]);
  release();
  expect(statements).toEqual([]);
});

import { rankResults } from './ranking';
import type { SearchDocument } from './searchDocument';

function doc(key: string, title: string, more: Partial<SearchDocument> = {}): SearchDocument {
  const kind = key.split(':')[0] as SearchDocument['kind'];
  return { key, kind, title, subtitle: '', detail: '', aliases: [], ...more };
}

const keys = (...args: Parameters<typeof rankResults>) =>
  rankResults(...args).map(({ key }) => key);

it('orders by text, then distance, then population, then key', () => {
  const documents = [
    doc('place:b', 'Ростов-парк'),
    doc('place:a', 'Ростов-парк'),
    doc('city:small', 'Ростов', { population: 30_000, coordinate: [39.4, 57.2] }),
    doc('city:large', 'Ростов', { population: 1_000_000, coordinate: [39.7, 47.2] }),
    doc('city:far', 'Казань', { population: 1_200_000 }),
  ];
  expect(keys(documents, 'ростов')).toEqual(['city:large', 'city:small', 'place:a', 'place:b']);
  expect(keys(documents, 'ростов', 'all', [40, 57])).toEqual([
    'city:small',
    'city:large',
    'place:a',
    'place:b',
  ]);
  expect(keys(documents, 'ростов', 'places')).toEqual(['place:a', 'place:b']);
});

it('ranks nothing for one letter, and a repeated key once', () => {
  const documents = [doc('event:1', 'Я и гонка'), doc('event:1', 'Я и другая гонка')];
  expect(keys(documents, ' г!')).toEqual([]);
  expect(rankResults(documents, 'гонка')).toMatchObject([{ title: 'Я и гонка', score: 70 }]);
});

it('judges a town by the part of the query that names it, and others by all of it', () => {
  const documents = [
    doc('city:1', 'Таганрог', { matchedQuery: 'Таганрог', remainingQuery: 'мотосервис' }),
    doc('city:2', 'Таганрог'),
    doc('place:1', 'Мотосервис на Чехова', { subtitle: 'Таганрог' }),
  ];
  expect(rankResults(documents, 'мотосервис Таганрог')).toMatchObject([
    { key: 'city:1', score: 100, corrected: false },
    { key: 'place:1', score: 50 },
  ]);
});

describe('the region beside a town of its name', () => {
  const towns = ['Орёл', 'Орёл Первый', 'Орёл Второй', 'Орёл Третий'].map((title, index) =>
    doc(`city:${index}`, title, { population: 100 - index }),
  );

  it('comes second when it matches as well as the first', () => {
    const region = doc('region:1', 'Орловская область', { aliases: ['Орёл'] });
    expect(keys([...towns, region], 'орёл').slice(0, 3)).toEqual(['city:0', 'region:1', 'city:1']);
  });

  it('stays where it is when it matches worse', () => {
    const region = doc('region:1', 'Орёл и область');
    expect(keys([...towns, region], 'орёл').at(-1)).toBe('region:1');
  });
});

import { nearWord, normalizeSearch, queryVariants } from './normalize';
import { matchesSearch, scoreText } from './score';

const item = (title: string, more: { aliases?: string[]; subtitle?: string } = {}) => ({
  title,
  aliases: [],
  subtitle: '',
  detail: '',
  ...more,
});

const score = (of: ReturnType<typeof item>, query: string, allowCorrection = true) =>
  scoreText(of, queryVariants(query), allowCorrection);

it.each([
  ['  Ёлки-Палки! ', 'elki palki'],
  ['Йошкар-Ола', 'ioshkar ola'],
  ['Щучье, объезд', 'schuche obezd'],
  ['Café', 'cafe'],
  ['ß', 'ß'],
  ['№5, ½', 'No5 1 2'],
  ['Київ', 'ki\u0456v'],
  ['— · —', ''],
])('spells %j as %j', (text, form) => {
  expect(normalizeSearch(text)).toBe(form);
});

it.each([
  ['Vjcrdf', ['vjcrdf', 'moskva']],
  ['москва', ['moskva']],
  ['Ростов, обл.', ['rostov obl', 'rostovb oblyu']],
  [' !? ', []],
])('reads the query %j as %j', (query, variants) => {
  expect(queryVariants(query)).toEqual(variants);
});

it.each([
  ['maskva', 'moskva', true],
  ['taganrog', 'tagnarog', true],
  ['moskv', 'moskva', true],
  ['moskvaa', 'moskva', true],
  ['ufa', 'uva', false],
  ['omsk', 'oms', false],
  ['perm', 'pemrr', false],
  ['abcdef', 'badcfe', false],
])('%s and %s: one typing error apart is %s', (a, b, near) => {
  expect(nearWord(a, b)).toBe(near);
  expect(nearWord(b, a)).toBe(near);
});

const MOSCOW = item('Москва', { aliases: ['Moscow'], subtitle: 'Россия' });

it.each([
  ['москва', 100, false],
  ['vjcrdf', 100, false],
  ['моск', 85, false],
  ['россия', 50, false],
  ['москва россия', 50, false],
  ['масква', 25, true],
  ['казань', 0, false],
  ['...', 0, false],
])('scores Moscow for %j with %d', (query, expected, corrected) => {
  expect(score(MOSCOW, query)).toEqual({ score: expected, corrected });
});

it('finds words of a name in any order, and forgives nothing unless allowed', () => {
  expect(score(item('Ростов-на-Дону'), 'дону ростов').score).toBe(70);
  expect(score(MOSCOW, 'масква', false).score).toBe(0);
});

it('reads eight words of a query, but compares all of it with a name', () => {
  const words = 'раз два три четыре пять шесть семь восемь';
  expect(score(item(words), `${words} девять`).score).toBe(70);
  expect(score(item(`${words} девять`), `${words} девять`).score).toBe(100);
});

it('lets everything pass an empty filter', () => {
  expect(matchesSearch(MOSCOW, ' . ')).toBe(true);
  expect(matchesSearch(MOSCOW, 'москвп')).toBe(true);
  expect(matchesSearch(MOSCOW, 'омск')).toBe(false);
});

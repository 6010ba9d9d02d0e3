/*
 * Checks which fields keep a listing from being published, which price filters are refused, and
 * how prices, motorcycles and missing titles are worded. Two listings without errors serve as the
 * base; each case spreads a small change over one of them, so an unexpected field points to that
 * change. The spread is shallow: a case that gives details replaces them whole.
 */
import { wallTime } from '@/lib/platform/clock';

import { listingErrors, type Listing } from './listing';
import { emptyListingFilters, listingFilterChips, listingFilterError } from './listingFilters';
import { listingPrice, listingTitle, motorcycleSummary } from './listingTexts';

/**
 * Empty ids and the draft status don't matter here: listingErrors doesn't look at them.
 */
const goods: Listing = {
  id: '',
  ownerId: '',
  sellerName: 'Игорь',
  title: 'Мотоботы 43',
  kind: 'goods',
  description: '',
  category: 'Экипировка',
  city: 'Клин',
  price: 9000,
  priceUnit: '',
  photos: ['photo'],
  status: 'draft',
  hasDraft: false,
  publishedAt: null,
};
/**
 * Its description has 23 characters after trimming, just above the 20 that a service needs.
 */
const service: Listing = {
  ...goods,
  kind: 'service',
  category: 'Подвеска',
  description: 'Переберу вилку за вечер',
  priceUnit: 'за работу',
  photos: [],
  details: { pricing: 'fixed' },
};
const bike = (year: string) => ({ category: 'Мотоциклы', details: { year } });
/**
 * Taken from the same clock as the year check, so the cases at the limit don't age.
 */
const nextYear = new Date(wallTime()).getFullYear() + 1;

// Fields are compared in the order in which listingErrors adds them, so photos come before price.
// The title of spaces is trimmed to 4 characters, one short of the least allowed.
test.each<[string, Partial<Listing>, string[]]>([
  ['all is there', {}, []],
  ['a title of spaces', { title: '  Шлем  ' }, ['title']],
  ['no photo, no price', { photos: [], price: 0 }, ['photos', 'price']],
  ['nine photos', { photos: Array(9).fill('') }, ['photos']],
  ['a price beyond all', { price: 10_000_001 }, ['price']],
  ['the next year', bike(`${nextYear}`), []],
  ['the year after it', bike(`${nextYear + 1}`), ['year']],
  ['half a year', bike('21'), ['year']],
  ['a year of something else', { details: { year: '21' } }, []],
  ['a category of services', { category: 'Подвеска' }, ['category']],
])('goods: %s', (_what, change, fields) => {
  expect(Object.keys(listingErrors({ ...goods, ...change }))).toEqual(fields);
});

// Pricing after a diagnosis skips both the price and its unit; with the fixed pricing of the base,
// the same empty values give two errors.
test.each<[string, Partial<Listing>, string[]]>([
  ['no photo is needed', {}, []],
  ['a short description', { description: 'Переберу вилку' }, ['description']],
  ['priced after a look', { price: null, priceUnit: '', details: { pricing: 'diagnosis' } }, []],
  ['a price for nothing', { price: null, priceUnit: '' }, ['price', 'priceUnit']],
])('a service: %s', (_what, change, fields) => {
  expect(Object.keys(listingErrors({ ...service, ...change }))).toEqual(fields);
});

/**
 * \s matches no-break spaces too, so expected texts can be typed with ordinary ones.
 */
const plain = (text: string) => text.replace(/\s/g, ' ');

test('filters describe themselves, and refuse a price that is none', () => {
  const filters = {
    ...emptyListingFilters,
    kind: 'service' as const,
    category: 'Подвеска',
    city: 'Клин',
    minPrice: '1000',
    maxPrice: '5000',
  };
  expect(listingFilterChips(filters).map(({ label }) => plain(label))).toEqual([
    'Услуги',
    'Подвеска',
    'Клин',
    'от 1 000 до 5 000 ₽',
  ]);
  const errorOf = (minPrice: string, maxPrice: string) =>
    listingFilterError({ ...filters, minPrice, maxPrice });
  // Limits compare as numbers: 007 equals 7 and passes.
  expect([errorOf('007', '7'), errorOf('', '5'), errorOf('1 000', ''), errorOf('2', '1')]).toEqual([
    undefined,
    undefined,
    'Введите цену целым числом в рублях.',
    'Минимальная цена должна быть не больше максимальной.',
  ]);
});

test('says what something costs and which motorcycle it is', () => {
  const prices = [
    { ...service, price: 2500 },
    { ...service, price: 2500, details: { pricing: 'from' } },
    { ...service, price: 2500, priceUnit: '', details: { pricing: 'diagnosis' } },
    { ...goods, price: null },
  ];
  expect(prices.map((listing) => plain(listingPrice(listing)))).toEqual([
    '2 500 ₽ за работу',
    'от 2 500 ₽ за работу',
    'После диагностики',
    'По договорённости',
  ]);
  const details = { brand: 'KTM', model: ' ', year: '2021' };
  expect(motorcycleSummary({ ...goods, category: 'Мотоциклы', details })).toBe('KTM · 2021 г.');
  expect(listingTitle({ ...service, title: ' ' })).toBe('Новая услуга');
});

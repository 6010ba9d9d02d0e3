/*
 * Checks what a rider reads about a place: the rows of facts, the notes on what to check, the
 * disagreements between sources, and which directory a record came from. Each case changes a few
 * fields of a default place and looks at one result.
 */
import { placeWith } from '@/test/places';

import type { Place } from './place';
import { hasSource, placeConflicts, placeFacts, placeReviewNotes } from './placeFacts';

// Undefined means that the row is missing altogether. A length of 0 still has a row, while codes
// without a translation, such as `snow` and `donation`, appear as they are.
it.each<[Partial<Place>, string, string | undefined]>([
  [{ lengthM: 0 }, 'Длина трассы', '0 м'],
  [{ lengthM: null }, 'Длина трассы', undefined],
  [{ surface: 'sand' }, 'Покрытие', 'Песок'],
  [{ surface: 'snow' }, 'Покрытие', 'snow'],
  [{ charge: '500 ₽', fee: 'yes' }, 'Стоимость', '500 ₽'],
  [{ fee: 'yes' }, 'Стоимость', 'Платное посещение'],
  [{ fee: 'donation' }, 'Стоимость', 'donation'],
  [{ access: 'permissive' }, 'Доступ', 'По разрешению владельца'],
  [{ categories: ['motorcycle_school'] }, 'Обучение', 'Программа обучения не указана'],
  [{}, 'Обучение', undefined],
])('of %j, "%s" is %j', (fields, label, value) => {
  expect(placeFacts(placeWith(fields)).find((fact) => fact.label === label)?.value).toBe(value);
});

it('says what to check in words only', () => {
  // `constructor` is a name that every plain object inherits, so a careless lookup in the labels
  // would find something. `openingHours` has no label of its own and falls back to the general
  // heading.
  const place = placeWith({
    reviewReasons: ['name_missing', 'osm_fixme', 'constructor'],
    conflicts: { surface: ['dirt', 'ground', 'sand'], openingHours: ['24/7', 'off'] },
  });
  expect(placeReviewNotes(place)).toEqual(['В OpenStreetMap есть замечание об исправлении']);
  expect(placeConflicts(place)).toEqual([
    { label: 'Покрытие', values: ['dirt', 'ground', 'sand'] },
    { label: 'Сведения', values: ['24/7', 'off'] },
  ]);
});

it.each([
  ['way/1', 'osm'],
  ['osm:node:1', 'osm'],
  ['mx4u-17', 'mx4u'],
  ['node', null],
] as const)('takes the source %s for %s', (id, source) => {
  const place = placeWith({ sources: [{ id, label: '', url: '' }] });
  // Tries both names, so an id that matched the wrong one as well would fail. A bare `node` lacks
  // the separator and matches neither.
  expect((['osm', 'mx4u'] as const).filter((name) => hasSource(place, name))).toEqual(
    source ? [source] : [],
  );
});

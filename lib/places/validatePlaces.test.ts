/*
 * Runs validatePlaces over two tables: lists that must come back as the very same array, and
 * broken ones that must throw the message of the check that caught them. Records come from
 * placeWith with a field or two replaced, which ties a refusal to that change.
 */
import { placeWith } from '@/test/places';

import { validatePlaces } from './validatePlaces';

const RECORD = 'Некорректная запись каталога мест';
const LEGACY = 'Некорректные прежние ID каталога мест';
const source = (url: string) => [{ id: 'mx4u-1', label: 'MX4U', url }];

// toBe compares identity, so a copied or tidied list would fail here. Length 0 and a legacy id of
// 200 characters sit right on the accepted limits.
it.each<[string, unknown[]]>([
  ['an empty list', []],
  ['a track of no length', [placeWith({ lengthM: 0, sources: [] })]],
  ['a legacy id of 200 characters', [placeWith({ legacyIds: ['x'.repeat(200)] })]],
  ['what it does not know', [{ ...placeWith(), mototrek: { version: 7 }, extra: 1 }]],
])('takes %s as it is', (_name, list) => expect(validatePlaces(list)).toBe(list));

// None of the three messages contains another, so each row also proves which check refused. The
// last row needs the whole list read first: the place with id '2' comes after the legacy id '2'.
it.each<[string, unknown, string]>([
  ['no list', { length: 0 }, 'Некорректный каталог мест'],
  ['null', [null], RECORD],
  ['a missing field', [{ ...placeWith(), operator: undefined }], RECORD],
  ['a blank name', [placeWith({ name: '  ' })], RECORD],
  ['a place off the globe', [placeWith({ latitude: NaN })], RECORD],
  ['no category', [placeWith({ categories: [] })], RECORD],
  ['a category of every object', [{ ...placeWith(), categories: ['toString'] }], RECORD],
  ['a negative length', [placeWith({ lengthM: -1 })], RECORD],
  ['a source with a login', [placeWith({ sources: source('https://a:b@mx.ru') })], RECORD],
  ['a list in place of conflicts', [{ ...placeWith(), conflicts: [] }], RECORD],
  ['one id twice', [placeWith(), placeWith()], RECORD],
  ['a long legacy id', [placeWith({ legacyIds: ['x'.repeat(201)] })], RECORD],
  [
    'one legacy id twice',
    [placeWith({ legacyIds: ['a'] }), placeWith({ id: '2', legacyIds: ['a'] })],
    RECORD,
  ],
  ['an id that is its own legacy id', [placeWith({ id: 'a', legacyIds: ['a'] })], LEGACY],
  [
    'a legacy id that a later place bears',
    [placeWith({ legacyIds: ['2'] }), placeWith({ id: '2' })],
    LEGACY,
  ],
])('refuses %s', (_name, list, message) => expect(() => validatePlaces(list)).toThrow(message));

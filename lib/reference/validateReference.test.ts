/*
 * Feeds small hand-made lists to validateReference and compares the message it throws, then fixes
 * the exact keys that localityKey gives. The builders make entries that are valid in themselves,
 * and a row overrides just what it is about, so a failure comes from that field and not from a
 * careless fixture.
 */
import type { ReferenceKind } from './referenceRecords';
import { localityKey, validateReference } from './validateReference';

/**
 * The validator has two messages, and the table tells them apart: this one is for a wrong shape or
 * value, the other for keys that occur twice.
 */
const INCORRECT = 'Некорректный справочник';
const DUPLICATE = 'Дубликат в справочнике';

/**
 * The given fields are spread last, so they win over the defaults, even when one is set to
 * undefined.
 */
const brand = (fields: object) => ({ id: 'ktm', name: 'KTM', aliases: [], models: [], ...fields });
const model = (fields: object) => [brand({ models: [{ name: 'EXC', ...fields }] })];
/**
 * Valid as an entry, yet a list needs two of these, one for each engine.
 */
const template = (engineType: string, fields: object = {}) => ({
  id: engineType.toLowerCase(),
  engineType,
  source: { notice: 'Общий шаблон' },
  tasks: [{ id: 'builtin:oil', title: 'Масло', interval: 1.5, unit: 'hours' }],
  ...fields,
});
/**
 * The 2T template comes along because a list of one is refused. The given tasks go into the 4T one
 * and share an id unless they bring their own, which is how the row with one task twice gets its
 * duplicate.
 */
const tasks = (...list: object[]) => [
  template('2T'),
  template('4T', {
    tasks: list.map((task) => ({
      id: 'builtin:oil',
      title: 'Масло',
      interval: 1,
      unit: 'months',
      ...task,
    })),
  }),
];
/**
 * Region can be overridden with null, which is allowed, or with undefined, which is not.
 */
const locality = (fields: object) => ({
  id: 'locality:1',
  kind: 'locality',
  city: 'Ирбит',
  region: 'Свердловская обл.',
  coordinates: {
    latitude: 57.7,
    longitude: 63.1,
    precision: 'locality',
    source_url: 'https://example.org/irbit',
  },
  ...fields,
});
/**
 * The hash is 64 small hexadecimal letters, the exact length that the pattern asks for.
 */
const pin = (fields: object) => ({
  id: 'pin:1',
  kind: 'pin',
  raceId: '0F8FAD5B-D9CB-469F-A165-70867728950E',
  source_url: 'https://example.org/race',
  source_hash: 'a'.repeat(64),
  latitude: 57,
  longitude: 63,
  ...fields,
});

// The last column is the expected message, or null for a list that must pass. The spellings K.T.M,
// k-t-m and KTM share one search key: within a brand that is fine, between two brands it is a
// duplicate.
it.each<[string, ReferenceKind, unknown, string | null]>([
  ['an empty list', 'motorcycles', [], INCORRECT],
  ['a blank id', 'motorcycles', [brand({ id: ' ' })], INCORRECT],
  ['two equal ids', 'motorcycles', [brand({}), brand({ name: 'Beta' })], DUPLICATE],
  [
    'an alias that is another brand',
    'motorcycles',
    [brand({}), brand({ id: 'beta', name: 'Beta', aliases: ['K.T.M'] })],
    DUPLICATE,
  ],
  ['an alias that spells its own brand', 'motorcycles', [brand({ aliases: ['k-t-m'] })], null],
  ['an alias of dashes only', 'motorcycles', [brand({ aliases: ['– .'] })], INCORRECT],
  [
    'one model written twice',
    'motorcycles',
    [brand({ models: [{ name: 'EXC' }, { name: 'E-X-C' }] })],
    DUPLICATE,
  ],
  [
    'an electric model with a displacement',
    'motorcycles',
    model({ engineKind: 'electric', displacementCc: 250 }),
    INCORRECT,
  ],
  ['the largest displacement', 'motorcycles', model({ displacementCc: 3000 }), null],
  ['no displacement at all', 'motorcycles', model({ displacementCc: 0 }), INCORRECT],
  ['aliases that are null', 'motorcycles', model({ aliases: null }), INCORRECT],
  ['a source without https', 'motorcycles', model({ sourceUrl: 'http://ktm.com' }), INCORRECT],
  ['one template', 'maintenance', [template('2T')], INCORRECT],
  ['two templates', 'maintenance', [template('2T'), template('4T')], null],
  ['one engine twice', 'maintenance', [template('2T'), template('2T', { id: 'x' })], DUPLICATE],
  ['half a month', 'maintenance', tasks({ interval: 1.5 }), INCORRECT],
  ['one task twice', 'maintenance', tasks({}, { title: 'Ещё раз' }), DUPLICATE],
  ['a task of the rider', 'maintenance', tasks({ id: 'own:oil' }), INCORRECT],
  [
    'one town written in two ways',
    'race_locations',
    [locality({}), locality({ id: 'locality:2', city: 'ирбит', region: 'Свердловская область' })],
    DUPLICATE,
  ],
  ['a town without a region', 'race_locations', [locality({ region: null })], null],
  ['a town that lacks the field', 'race_locations', [locality({ region: undefined })], INCORRECT],
  ['a pin', 'race_locations', [pin({})], null],
  ['a pin off the globe', 'race_locations', [pin({ latitude: 91 })], INCORRECT],
  [
    'a pin whose hash is in capitals',
    'race_locations',
    [pin({ source_hash: 'A'.repeat(64) })],
    INCORRECT,
  ],
])('judges %s', (_name, kind, list, message) => {
  // Wrapped in a function, because toThrow has to make the call itself to catch the error.
  const judge = () => validateReference(kind, list);
  if (message) expect(judge).toThrow(message);
  else expect(judge).not.toThrow();
});

it('matches towns however their region is written', () => {
  // One input goes through all the steps: the leading space is dropped, capitals become small, ё
  // becomes е, the short word for region is written out and the double space shrinks to one.
  expect(localityKey(' Ёлкино', 'Московская  обл.')).toBe('елкино|московская область');
  // A missing region leaves its side empty but keeps the bar, so the key still has two parts.
  expect(localityKey('Москва', null)).toBe('москва|');
});

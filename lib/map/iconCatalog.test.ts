/*
 * Feeds the validator one sound icon set and many copies that are each spoiled in one respect. All
 * refusals must carry the same message, whichever check fails.
 */
import { iconManifest } from '@/test/mapIcons';

import { validateSnapshot, type MapIcon, type MapIconManifest } from './iconCatalog';

const manifest = iconManifest();
const [icon] = manifest.icons as [MapIcon];

test('keeps a sound set and drops what stands beside it', () => {
  const snapshot = { revision: 7, manifest };
  // The result is built from the revision and the manifest alone, so the extra note is gone.
  expect(validateSnapshot({ ...snapshot, note: 'beside' })).toEqual(snapshot);
});

const withIcons = (icons: unknown[]) => ({ ...manifest, icons });
const { meeting: _, ...withoutMeeting } = manifest.bindings;
/**
 * These share one valid picture and sum and differ by id, so that the number of icons is what
 * breaks the rule.
 */
const more = (count: number) =>
  Array.from({ length: count }, (_none, index) => ({ ...icon, id: `more-${index}` }));

// "toString" is refused because bound ids are looked up in a set of the listed icons, not as
// properties of an object.
test.each<[string, unknown]>([
  ['no icon for a kind', { ...manifest, bindings: withoutMeeting }],
  ['a kind bound to nothing', { ...manifest, bindings: { ...manifest.bindings, race: 'gone' } }],
  [
    'an inherited name as an icon',
    { ...manifest, bindings: { ...manifest.bindings, race: 'toString' } },
  ],
  ['the same id twice', withIcons([...manifest.icons, icon])],
  ['an id with a capital', withIcons([...manifest.icons, { ...icon, id: 'Race' }])],
  ['an id of 65 letters', withIcons([...manifest.icons, { ...icon, id: 'r'.repeat(65) }])],
  ['65 icons', withIcons([...manifest.icons, ...more(65 - manifest.icons.length)])],
  ['a short sum', withIcons([...manifest.icons, { ...icon, id: 'more', sha256: 'abc' }])],
  ['another format', { ...manifest, schemaVersion: 2 }],
  ['a list in place of it', [manifest]],
])('refuses a set with %s', (_name, broken) => {
  expect(() => validateSnapshot({ revision: 1, manifest: broken as MapIconManifest })).toThrow(
    'Некорректный набор иконок',
  );
});

// 2 ** 53 is the first whole number past the safe integers.
test.each([0, 1.5, '1', 2 ** 53])('refuses revision %p', (revision) => {
  expect(() => validateSnapshot({ revision, manifest })).toThrow('Некорректный набор иконок');
});

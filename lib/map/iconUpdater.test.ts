/*
 * Runs the icon updater against a pretend phone that records what was asked, applied, saved and
 * reported. Each updater first restores a stored set and then asks the backend, passing the
 * restored revision or 0. The recorded lists therefore show both which set won and that failures
 * end in a message, not in a rejected promise.
 */
import { iconManifest } from '@/test/mapIcons';

import type { MapIconSnapshot } from './iconCatalog';
import { createIconUpdater, type IconFiles, type IconUpdaterParts } from './iconUpdater';

const manifest = iconManifest();
const set = (revision: number): MapIconSnapshot => ({ revision, manifest });
const FAILED = 'Не удалось обновить иконки. Используется сохранённый набор.';

/**
 * The given parts are spread last and replace the defaults. The clock and the answer are read at
 * call time, so a test can change them between refreshes.
 */
function createPhone(stored: unknown = [], parts: Partial<IconUpdaterParts> = {}) {
  const phone = {
    now: 0,
    answer: null as unknown,
    asked: [] as number[],
    applied: [] as number[],
    saved: [] as number[][],
    errors: [] as (string | null)[],
  };
  const refresh = createIconUpdater({
    load: async () => stored,
    save: async (sets) => void phone.saved.push(sets.map(({ revision }) => revision)),
    fetch: async (known) => {
      phone.asked.push(known);
      return phone.answer;
    },
    prepare: async () => ({}) as IconFiles,
    apply: ({ revision }) => void phone.applied.push(revision),
    error: (text) => void phone.errors.push(text),
    now: () => phone.now,
    ...parts,
  });
  return { phone, refresh };
}

test('asks once for all who ask together, and not again for five minutes', async () => {
  const { phone, refresh } = createPhone();
  // The second call gets the promise of the refresh already running.
  await Promise.all([refresh(), refresh()]);
  phone.now = 299_999;
  await refresh();
  expect(phone.asked).toEqual([0]);
  // The spacing is exclusive: at exactly 300,000 ms the next refresh may go ahead.
  phone.now = 300_000;
  await refresh();
  expect(phone.asked).toEqual([0, 0]);
  // Somebody has set the clock back.
  phone.now = 0;
  await refresh();
  // The age is now -300,000 ms. A negative age does not count as recent; otherwise refreshes would
  // wait until the clock caught up.
  expect(phone.asked).toEqual([0, 0, 0]);
  expect(phone.errors).toEqual([null, null, null]);
});

// Sets are tried in stored order and the first sound one ends the search. More than two are
// refused as a whole, even though each is valid.
test.each<[string, unknown, number[], number]>([
  ['the newest set', [set(7), set(6)], [7], 7],
  ['the older set when the newest is damaged', [{ ...set(7), manifest: {} }, set(6)], [6], 6],
  ['nothing from three sets', [set(7), set(6), set(5)], [], 0],
  ['nothing from something else', { revision: 7 }, [], 0],
])('restores %s', async (_, stored, applied, asked) => {
  const { phone, refresh } = createPhone(stored);
  await refresh();
  expect(phone).toMatchObject({ applied, asked: [asked] });
});

// The files are made before the set becomes current, so the failure of 7 leaves nothing behind and
// 6 is both applied and reported as known.
test('a stored set whose files cannot be made gives way to the one before', async () => {
  const { phone, refresh } = createPhone([set(7), set(6)], {
    prepare: async ({ revision }) => {
      if (revision === 7) throw new Error('Размер PNG');
      return {} as IconFiles;
    },
  });
  await refresh();
  expect(phone).toMatchObject({ applied: [6], asked: [6] });
});

test.each<[string, unknown[], unknown, string | null]>([
  ['nothing new', [set(5)], { unchanged: true, revision: 5 }, null],
  ['"unchanged" for another revision', [set(5)], { unchanged: true, revision: 4 }, FAILED],
  ['"unchanged" without a set', [], { unchanged: true }, FAILED],
  ['the set in use once more', [set(5)], set(5), FAILED],
  ['a broken set', [set(5)], { revision: 6, manifest: {} }, FAILED],
])('keeps what it has on %s', async (_, stored, answer, error) => {
  const { phone, refresh } = createPhone(stored);
  phone.answer = answer;
  await refresh();
  // The 5 comes from restoring, which applies a set without saving it again. No case here reaches
  // a save.
  expect(phone).toMatchObject({ applied: stored.length ? [5] : [], saved: [], errors: [error] });
});

// Saving comes after the files are made but before the set is applied, so a full disk leaves
// revision 5 in use.
test('a set that cannot be stored is not used', async () => {
  const { phone, refresh } = createPhone([set(5)], {
    save: async () => {
      throw new Error('disk full');
    },
  });
  phone.answer = set(6);
  await refresh();
  expect(phone).toMatchObject({ applied: [5], errors: [FAILED] });
});

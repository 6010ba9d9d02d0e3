/*
 * Runs the exploration cache against the test database to check what is stored, what is answered
 * from memory, and what happens on failure or deletion. The tests clear the cache's memory before
 * a read when they want to see the stored rows and not the remembered objects. Statement counts
 * show the opposite case, where memory alone must answer.
 */
import { resetDevice } from '@/test/device';
import { interceptStatements } from '@/test/platform/sqlite';

import type { ExplorationContribution, ExplorationMeta } from './cache';
import { EMPTY_CATALOG } from './records';

let cache: typeof import('./cache');

// The cache keeps its memory and its queue in module variables, so each test imports a new copy
// after the reset.
beforeEach(async () => {
  resetDevice();
  jest.resetModules();
  cache = await import('./cache');
});

const goOn = () => {};
/**
 * A deleted entry without an activity is enough here, as reading it back skips `parseActivity`.
 */
const contribution = (id: string, revision = 0): ExplorationContribution => ({
  id,
  revision,
  deleted: true,
  activity: null,
  updatedAt: '2026-05-01T08:00:00.000Z',
  signature: null,
  dirty: false,
  restore: false,
});
const META: ExplorationMeta = {
  catalog: EMPTY_CATALOG,
  snapshot: null,
  healthConsent: false,
  confirmed: false,
  snapshotInputKey: 'key',
  localSourcesKey: 'sources',
};

async function countStatements(work: () => Promise<unknown>): Promise<number> {
  let count = 0;
  const stop = interceptStatements(() => void (count += 1));
  await work();
  stop();
  return count;
}

test('what is stored comes back, and from memory without a statement', async () => {
  // Written in reverse, so that the expected order can only come from sorting by id.
  await cache.writeContribution('a', contribution('velq:2'), goOn);
  await cache.writeContribution('a', contribution('velq:1'), goOn);
  await cache.writeMeta('a', META, goOn);
  cache.clearExplorationMemory();
  const ids = (await cache.readContributions('a', goOn)).map(({ id }) => id);
  expect(ids).toEqual(['velq:1', 'velq:2']);
  expect(await cache.readMeta('a', goOn)).toEqual(META);

  // The rewritten contribution has the same JSON text, and the copied meta has identical fields,
  // so both writes return before any transaction.
  const again = async () => {
    await cache.readContributions('a', goOn);
    await cache.writeContribution('a', contribution('velq:1'), goOn);
    const meta = (await cache.readMeta('a', goOn))!;
    await cache.writeMeta('a', { ...meta }, goOn);
  };
  expect(await countStatements(again)).toBe(0);
  expect(await cache.readContributions('b', goOn)).toEqual([]);
  // An account without a row costs one statement; the null is then remembered, so the second read
  // costs none.
  expect(await countStatements(() => cache.readMeta('b', goOn))).toBe(1);
  expect(await countStatements(() => cache.readMeta('b', goOn))).toBe(0);
});

test('a new result keeps the catalog that is stored', async () => {
  const ring = [
    [30, 60],
    [31, 60],
    [31, 61],
    [30, 60],
  ];
  // At some 250 characters a place, 2000 places exceed the 128,000 characters sent at once, so the
  // text has to be joined from several parts. The quotes in the attribution must survive that as
  // well.
  const catalog: ExplorationMeta['catalog'] = {
    version: '1',
    attribution: '"Границы"',
    completeCountries: ['RU'],
    places: Array.from({ length: 2000 }, (_, id) => ({
      id: `city:${id}`,
      name: 'Выборг',
      kind: 'city',
      country: 'RU',
      regionId: null,
      center: [28.7, 60.7],
      boundary: {
        type: 'Feature',
        properties: {},
        geometry: { type: 'Polygon', coordinates: [ring] },
      },
      source: 'test',
      boundaryVersion: '1',
    })),
  };
  await cache.writeMeta('a', { ...META, catalog }, goOn);
  // The catalog is the same object as in the write before, which makes this an update that carries
  // over the stored catalog instead of sending it again.
  await cache.writeMeta('a', { ...META, catalog, confirmed: true }, goOn);
  cache.clearExplorationMemory();
  expect(await cache.readMeta('a', goOn)).toEqual({ ...META, catalog, confirmed: true });
});

test('a guard that fails leaves nothing behind and stops no one else', async () => {
  await cache.readMeta('a', goOn);
  let calls = 0;
  // Opening the database makes calls 1 and 2, the single part of this small meta call 3, and the
  // insert is preceded by call 4.
  const guard = () => {
    calls += 1;
    // The last call comes after the statement, inside the transaction.
    if (calls === 5) throw new Error('recording');
  };
  const failed = cache.writeMeta('a', META, guard);
  // Queued before the first write has failed, to show that a rejected turn lets the next one run.
  const next = cache.writeContribution('a', contribution('velq:1'), goOn);
  await expect(failed).rejects.toThrow('recording');
  await next;
  // Without this the null could come from memory and would not prove that the transaction was
  // rolled back.
  cache.clearExplorationMemory();
  expect(await cache.readMeta('a', goOn)).toBeNull();
});

test('a deleted account leaves nothing and can store nothing', async () => {
  for (const owner of ['a', 'b']) {
    await cache.writeContribution(owner, contribution('velq:1'), goOn);
    await cache.writeMeta(owner, META, goOn);
  }
  await cache.purgeExplorationOwner('a');
  expect(await cache.readMeta('a', goOn)).toBeNull();
  expect(await cache.readContributions('a', goOn)).toEqual([]);
  // The owner's entry among the deleted ones outlives the purge, and the insert triggers refuse
  // new rows because of it.
  await expect(cache.writeMeta('a', META, goOn)).rejects.toThrow('account_deleted');
  await expect(cache.writeContribution('a', contribution('velq:1'), goOn)).rejects.toThrow(
    'account_deleted',
  );
  expect(await cache.readContributions('b', goOn)).toHaveLength(1);
});

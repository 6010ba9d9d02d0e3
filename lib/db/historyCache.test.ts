/*
 * Checks the cached ride history against the real key-value store, both through its functions and
 * by writing raw text under its key. The raw writes show what reading does with entries that
 * saving would not have produced.
 */
import { keyValue } from '@/lib/platform/keyValue';
import { randomUuid } from '@/lib/platform/crypto';
import { finishedRide } from '@/test/rides';
import { pointAt } from '@/test/trackPoints';

import {
  hasCachedSessionHistory,
  readCachedSessionDetails,
  readCachedSessionHistory,
  removeCachedSession,
  saveCachedSessionDetails,
  saveCachedSessionHistory,
} from './historyCache';
import { getLocalSession } from './sessions';

/**
 * A new id per test keeps the entries apart and lets a test find its key by searching for the id.
 */
let account: string;
beforeEach(() => {
  account = randomUuid();
});

const ride = async (owner = account) => (await getLocalSession(await finishedRide(owner)))!;

it('shows an account its own sound rides and nothing else', async () => {
  const own = await ride();
  // One ride of another owner, one without a start time and one of an unaccepted type.
  const broken = [
    await ride(randomUuid()),
    { ...own, startedAt: undefined },
    { ...own, type: 'mx_race' },
  ];
  await saveCachedSessionHistory(account, [own, ...(broken as (typeof own)[])]);
  const [key] = (await keyValue.getAllKeys()).filter((name) => name.includes(account));
  expect(JSON.parse((await keyValue.getItem(key!))!)).toHaveLength(1);
  // Puts the unsound rides back behind the filter of the save, so reading has to drop them by
  // itself.
  await keyValue.setItem(key!, JSON.stringify([own, ...broken]));
  expect(await readCachedSessionHistory(account)).toEqual([own]);
});

// An empty list counts as loaded; a missing entry, a non-list or broken JSON doesn't. All four
// still read as an empty history.
it.each([
  [null, false],
  ['{}', false],
  ['[', false],
  ['[]', true],
])('takes %j in the store for a loaded history: %s', async (text, loaded) => {
  await saveCachedSessionHistory(account, []);
  const key = (await keyValue.getAllKeys()).find((name) => name.includes(account))!;
  if (text === null) await keyValue.removeItem(key);
  else await keyValue.setItem(key, text);
  expect(await hasCachedSessionHistory(account)).toBe(loaded);
  expect(await readCachedSessionHistory(account)).toEqual([]);
});

it('forgets a removed ride in the list and in its details', async () => {
  const [removed, kept] = [await ride(), await ride()];
  await saveCachedSessionHistory(account, [removed, kept]);
  // The source comes back as `cache` whatever was saved here, while the extra `note` is kept.
  const details = { session: removed, points: [pointAt(1)], source: 'server', note: 'x' };
  await saveCachedSessionDetails(account, details);
  expect(await readCachedSessionDetails(account, removed.id)).toEqual({
    ...details,
    source: 'cache',
  });
  await removeCachedSession(account, removed.id);
  expect(await readCachedSessionDetails(account, removed.id)).toBeNull();
  expect(await readCachedSessionHistory(account)).toEqual([kept]);
});

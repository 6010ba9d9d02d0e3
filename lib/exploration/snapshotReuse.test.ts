/*
 * Checks when a snapshot can be extended with activities that have no route instead of being made
 * anew, and which inputs change the key that stands for them. Small builders make activities,
 * snapshots and contributions that are alike except for the fields a case names. Object identity
 * matters here: the listed map holds the very activities that most cases pass in.
 */
import type { ExplorationContribution } from './cache';
import type { ExplorationActivity, ExplorationSnapshot } from './records';
import { explorationInputKey, reuseSnapshotWithEmptyActivities } from './snapshotReuse';

/**
 * Months count from zero, so 4 is May.
 */
const START = Date.UTC(2026, 4, 1, 8);

/**
 * Makes a one-minute ride that starts the given seconds after START. It has a coverage and a
 * distance, so it counts as a route, and its fingerprint is its id, so two rides are no duplicates
 * unless a case says so.
 */
const activity = (
  id: string,
  seconds: number,
  changes: Partial<ExplorationActivity> = {},
): ExplorationActivity => ({
  version: 1,
  id,
  source: 'velq',
  startedAt: new Date(START + seconds * 1000).toISOString(),
  endedAt: new Date(START + seconds * 1000 + 60_000).toISOString(),
  fingerprint: id,
  catalogVersion: '1',
  coverage: { type: 'Feature', properties: {}, geometry: { type: 'Polygon', coordinates: [] } },
  buckets: [],
  placeMeters: {},
  distanceM: 500,
  ...changes,
});
const EMPTY = { coverage: null, distanceM: 0 };

/**
 * Lists the activities in the order given, which lets a case build a snapshot whose order
 * disagrees with the start times.
 */
const snapshotOf = (...activities: ExplorationActivity[]): ExplorationSnapshot => ({
  version: 1,
  catalogVersion: '1',
  coverage: null,
  areaM2: 7,
  processed: activities.length,
  skipped: 0,
  catalogPending: 0,
  activities: activities.map(({ id }) => ({
    id,
    newAreaM2: 7,
    newRouteFraction: 1,
    newRoute: true,
    duplicate: false,
  })),
  places: [],
  boundaryAwards: [],
  badges: [],
});

const [first, second] = [activity('a', 0), activity('b', 3600)];
const listed = new Map([first, second].map((one) => [one.id, one]));
const reuse = (snapshot: ExplorationSnapshot, activities: ExplorationActivity[]) =>
  reuseSnapshotWithEmptyActivities(snapshot, '1', activities, listed);

test('an activity without a route takes its place among the known ones', () => {
  // The input is out of order on purpose. By start time c comes first at -60 seconds, then a at 0
  // and b at 3600, and the result must follow that. The new one is counted as processed and
  // skipped, and the area stays at 7.
  const reused = reuse(snapshotOf(first, second), [second, activity('c', -60, EMPTY), first]);
  expect(reused).toMatchObject({ processed: 3, skipped: 1, areaM2: 7 });
  expect(reused!.activities.map(({ id, newAreaM2 }) => [id, newAreaM2])).toEqual([
    ['c', 0],
    ['a', 7],
    ['b', 7],
  ]);
});

test('two starts with the same fingerprint are one ride up to ten minutes apart', () => {
  const duplicates = (seconds: number) =>
    reuse(snapshotOf(), [
      activity('c', 0, { ...EMPTY, fingerprint: 'x' }),
      activity('d', seconds, { ...EMPTY, fingerprint: 'x' }),
    ])!.activities.map(({ duplicate }) => duplicate);
  // 600 seconds is still within the limit, and one millisecond more is beyond it. The earlier
  // start is kept as the ride and the later one marked as the duplicate.
  expect(duplicates(600)).toEqual([false, true]);
  expect(duplicates(600.001)).toEqual([false, false]);
});

// Each row breaks one condition for reuse, and null is the answer to all of them. The copy in the
// second row equals the listed record in content but is another object, which is enough to refuse
// it.
test.each<[string, ExplorationSnapshot, ExplorationActivity[]]>([
  ['a new route', snapshotOf(first), [first, activity('c', 60)]],
  ['a record derived anew', snapshotOf(first), [{ ...first }]],
  ['an activity that has gone', snapshotOf(first, second), [first]],
  ['another order', snapshotOf(second, first), [first, second]],
  ['another catalog', { ...snapshotOf(first), catalogVersion: '2' }, [first]],
])('%s needs a new snapshot', (_what, snapshot, activities) => {
  expect(reuse(snapshot, activities)).toBeNull();
});

/**
 * Without an activity the id falls back to a fixed one, so a record with nothing to count can be
 * built too.
 */
const contribution = (
  of: ExplorationActivity | null,
  changes: Partial<ExplorationContribution> = {},
): ExplorationContribution => ({
  id: of?.id ?? 'gone',
  revision: 1,
  deleted: false,
  activity: of,
  updatedAt: '2026-05-01T08:00:00.000Z',
  signature: null,
  dirty: false,
  restore: false,
  ...changes,
});

test('the key of the inputs changes with what counts, and with nothing else', () => {
  const key = (...contributions: ExplorationContribution[]) =>
    explorationInputKey('1', false, contributions);
  const [a, b] = [contribution(first), contribution(second)];
  const workout = contribution(activity('w', 5, { source: 'apple_health' }));
  const known = key(a, b);
  // The order in which contributions arrive must not matter.
  expect(key(b, a)).toBe(known);
  // Without consent the imported workout leaves the key as it was, and so does a record that has
  // no activity.
  expect(key(a, workout, b, contribution(null), { ...workout, deleted: true })).toBe(known);
  expect(explorationInputKey('1', true, [a, b, workout])).not.toBe(
    explorationInputKey('1', true, [a, b]),
  );
  // Each entry changes a single field of the first record, so a field left out of the key would
  // fail here by itself.
  const changed = [
    { ...a, revision: 2 },
    { ...a, signature: 'x' },
    { ...a, updatedAt: '2026-05-01T09:00:00.000Z' },
    { ...a, activity: { ...first, catalogVersion: '2' } },
    { ...a, activity: { ...first, fingerprint: 'x' } },
  ];
  for (const change of changed) expect(key(change, b)).not.toBe(known);
  expect(explorationInputKey('2', false, [a, b])).not.toBe(known);
});

/*
 * Checks the path of heart rates from a watch batch through parsing and storage to the chart, with
 * a real ride in the local database. Before each test Anna is signed in and gets a fresh
 * unfinished ride that began a minute ago, which the helpers `batch` and `stored` refer to. Times
 * are written as seconds into that ride, so expectations don't depend on the clock.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { createLocalSession } from '@/lib/db/sessions';
import { PERSONAL } from '@/lib/db/recordingContext';
import { randomUuid } from '@/lib/platform/crypto';
import { wallTime } from '@/lib/platform/clock';
import { passTime } from '@/test/platform/clock';

import { parseHeartBatch } from './heartBatch';
import { heartFigures } from './heartChart';
import { getHeartSamples, ingestHeartBatch, subscribeHeartSamples } from './heartSamples';

const ANNA = 'a0000000-0000-4000-8000-000000000001';
const BORIS = 'b0000000-0000-4000-8000-000000000002';

let ride: string;
let start: number;

beforeEach(async () => {
  setSocialAuthIdentity(ANNA);
  ride = randomUuid();
  start = wallTime();
  await createLocalSession({
    id: ride,
    ownerId: ANNA,
    motorcycleId: null,
    type: 'free',
    recordingContext: PERSONAL,
    startedAt: new Date(start).toISOString(),
  });
  // An unfinished ride ends at the present moment, so samples count from second 0 to second 60.
  // Without this step the samples at 10 and 20 seconds would lie in the future and be dropped.
  passTime(60_000);
});

/** Samples as [seconds into the ride, bpm]. */
const batch = (samples: [number, number][], more: object = {}) => ({
  version: 1,
  kind: 'heart',
  id: randomUuid(),
  ownerId: ANNA,
  sessionId: ride,
  samples: samples.map(([second, bpm]) => ({ timestamp: start + second * 1000, bpm })),
  ...more,
});

const stored = async () =>
  (await getHeartSamples(ANNA, ride)).map(({ timestamp, bpm }) => [
    (timestamp - start) / 1000,
    bpm,
  ]);

test('keeps what was measured during the ride, once for each instant', async () => {
  const heard = jest.fn();
  const stop = subscribeHeartSamples(heard);
  const first: [number, number][] = [
    [20, 120],
    [10, 100],
    [10, 101],
    [-1, 90],
    [61, 90],
  ];
  // Of the two samples at second 10 the later entry, 101, wins within the batch; those at -1 and
  // 61 fall outside the ride.
  expect(await ingestHeartBatch(batch(first))).toBe(true);
  // Across batches it is the other way round: the insert ignores an instant that is already
  // stored, so second 20 keeps 120 and not 150.
  expect(
    await ingestHeartBatch(
      batch([
        [20, 150],
        [30, 130],
      ]),
    ),
  ).toBe(true);
  stop();
  expect(await stored()).toEqual([
    [10, 101],
    [20, 120],
    [30, 130],
  ]);
  // Listeners are called once per stored batch, however many samples it held.
  expect(heard).toHaveBeenCalledTimes(2);
});

test('a parsed batch can still be stored', async () => {
  expect(await ingestHeartBatch(parseHeartBatch(batch([[5, 100]])))).toBe(true);
  expect(await stored()).toEqual([[5, 100]]);
});

test('a batch waits for its account, and nobody else reads the ride', async () => {
  await ingestHeartBatch(batch([[10, 100]]));
  setSocialAuthIdentity(BORIS);
  // False tells the sender to keep the batch, since Anna's samples can still be stored once she is
  // back.
  expect(await ingestHeartBatch(batch([[20, 110]]))).toBe(false);
  expect(await getHeartSamples(ANNA, ride)).toEqual([]);
  expect(await getHeartSamples(BORIS, ride)).toEqual([]);
  // A ride that isn't Boris's is no reason to keep his batch.
  expect(await ingestHeartBatch(batch([[20, 110]], { ownerId: BORIS }))).toBe(true);
  setSocialAuthIdentity(ANNA);
  expect(await stored()).toEqual([[10, 100]]);
});

// The limits themselves, 20 and 300 bpm, are still accepted; 19 is not.
test('one unsound part spoils a batch', () => {
  expect(
    parseHeartBatch(
      batch([
        [1, 20],
        [2, 300],
      ]),
    ),
  ).not.toBeNull();
  const unsound = [
    null,
    batch([]),
    batch([
      [1, 100],
      [2, 19],
    ]),
    batch([[1, NaN]]),
    batch(Array.from({ length: 101 }, (_, second) => [second, 100])),
    batch([[1, 100]], { version: 2 }),
    batch([[1, 100]], { sessionId: 'ride' }),
  ];
  expect(unsound.map(parseHeartBatch)).toEqual(unsound.map(() => null));
});

test('the chart breaks where the watch was silent, and long lines are thinned', () => {
  const at = (seconds: number[], bpm = 100) =>
    seconds.map((second) => ({ timestamp: 1 + second * 1000, bpm }));
  expect(heartFigures([])).toBeNull();
  // A pause of exactly 30 seconds keeps the line going, one of 31 breaks it. The middle x is 5 +
  // 30 / 61 * 290, and equal rates all lie at y 80.
  expect(heartFigures(at([0, 30, 61]))!.lines).toEqual(['5,80 147.62295081967213,80', '295,80']);
  expect(heartFigures([...at([0], 100.4), ...at([10], 100.6)])).toMatchObject({
    averageBpm: 101,
    maxBpm: 101,
  });
  // 10,800 samples give a step of 18, which keeps 600 points; the last sample, index 10,799, is
  // added so that the line reaches its end.
  const threeHours = heartFigures(at(Array.from({ length: 10_800 }, (_, second) => second)))!;
  expect(threeHours.lines.map((line) => line.split(' ').length)).toEqual([601]);
});

test('a batch waits when its rider has left meanwhile, also when they are back', async () => {
  // Not awaited on purpose: the call takes its account guard before its first await, so both
  // changes of identity happen while it is under way. The guard must stay revoked even though Anna
  // is signed in again.
  const ingested = ingestHeartBatch(batch([[5, 100]]));
  setSocialAuthIdentity(BORIS);
  setSocialAuthIdentity(ANNA);
  expect(await ingested).toBe(false);
  expect(await stored()).toEqual([]);
});

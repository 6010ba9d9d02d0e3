/*
 * Feeds the parsers one valid fixture per record and variants of it. Most refusal cases change a
 * single field of a valid record, so the refusal points at one rule. The accepting tests show what
 * is dropped on the way through and that values exactly on a limit still pass. Times are counted
 * back from the test clock, so the age of an activity doesn't depend on the day of the run.
 */
import { assumeClockLead } from '@/lib/time/serverTime';
import { wallTime } from '@/test/platform/clock';

import { INVALID_DATA, parseActivity, parseCatalog, parseCoverage, parseSnapshot } from './parsers';

/**
 * The smallest ring the parser takes: four positions, the last equal to the first. `RING.slice(1)`
 * leaves three, and `RING.slice(0, 3)` needs a closing position of its own.
 */
const RING = [
  [30, 60],
  [31, 60],
  [31, 61],
  [30, 60],
];
/**
 * Each argument is one polygon, given as a list of rings. The extra property is there to be
 * dropped.
 */
const coverageOf = (...polygons: number[][][][]) => ({
  type: 'Feature',
  properties: { more: 1 },
  geometry: { type: 'MultiPolygon', coordinates: polygons },
});
const LAND = coverageOf([RING]);

const PLACE = {
  id: 'city:1',
  name: 'Выборг',
  kind: 'city',
  country: 'RU',
  regionId: null,
  center: [28.7, 60.7],
  boundary: LAND,
  source: 'test',
  boundaryVersion: '1',
};
const CATALOG = { version: '1', attribution: 'test', completeCountries: [], places: [PLACE] };

const BADGE = { id: 'area:1', name: 'Знак', value: 1, target: 1, unit: 'km²', earned: true };
const SNAPSHOT = {
  version: 1,
  catalogVersion: '1',
  coverage: LAND,
  areaM2: 5,
  processed: 1,
  skipped: 0,
  catalogPending: 0,
  activities: [],
  places: [],
  badges: [BADGE],
};

/**
 * Negative minutes lie in the future: `time(-5)` is exactly the lead that the parser allows,
 * `time(-6)` a minute more.
 */
const time = (minutesAgo: number) => new Date(wallTime() - minutesAgo * 60_000).toISOString();
const BUCKET = { id: '1:1', center: [30, 60], meters: 100 };
/**
 * Lasts ten minutes, so the speed limit gives 600 s × 41.67 m/s + 1 m = 25,001 m at most.
 */
const activity = (changes: object = {}) => ({
  version: 1,
  id: 'velq:1',
  source: 'velq',
  startedAt: time(20),
  endedAt: time(10),
  fingerprint: 'x',
  catalogVersion: '1',
  coverage: LAND,
  buckets: [BUCKET],
  placeMeters: { 'city:1': 10 },
  distanceM: 1000,
  ...changes,
});

test('records come through, without what does not belong to them', () => {
  expect(parseCoverage(LAND)).toEqual({ ...LAND, properties: {} });
  expect(parseCoverage(null)).toBeNull();
  expect(parseCatalog(CATALOG).places[0]).toEqual({
    ...PLACE,
    boundary: { ...LAND, properties: {} },
  });
  expect(parseActivity(activity({ endedAt: time(-5) })).id).toBe('velq:1');
  expect(parseActivity(activity({ distanceM: 25_001 })).distanceM).toBe(25_001);
  // Badges keep `historicalBoundary` only when it is true, and a snapshot without `boundaryAwards`
  // gets an empty list.
  const { badges, boundaryAwards } = parseSnapshot({
    ...SNAPSHOT,
    badges: [{ ...BADGE, historicalBoundary: false }],
  });
  expect([badges, boundaryAwards]).toEqual([[BADGE], []]);
});

/**
 * One closed ring with exactly `positions` positions. At 150,000 it stays below the 200,000
 * allowed for a single ring, so that only the total of 300,000 can refuse it.
 */
const long = (positions: number) => [
  [[30, 60], ...Array.from({ length: positions - 2 }, () => [31, 60]), [30, 60]],
];

test('land has a limit for all its outlines together', () => {
  expect(parseCoverage(coverageOf(long(150_000), long(150_000)))).not.toBeNull();
  expect(() => parseCoverage(coverageOf(long(150_000), long(150_001)))).toThrow(INVALID_DATA);
});

// The parsers are wrapped in functions so that they throw inside `expect` and not while the table
// is built.
test.each<[string, () => unknown]>([
  ['an open ring', () => parseCoverage(coverageOf([[...RING.slice(0, 3), [30, 60.1]]]))],
  ['a ring of three positions', () => parseCoverage(coverageOf([RING.slice(1)]))],
  ['a position off the earth', () => parseCoverage(coverageOf([[[190, 0], ...RING, [190, 0]]]))],
  ['no polygons', () => parseCoverage(coverageOf())],
  [
    'a place without a region field',
    () => parseCatalog({ ...CATALOG, places: [{ ...PLACE, regionId: undefined }] }),
  ],
  ['the same place twice', () => parseCatalog({ ...CATALOG, places: [PLACE, PLACE] })],
  ['a text without end', () => parseCatalog({ ...CATALOG, version: 'x'.repeat(2000) })],
  ['an unknown field', () => parseActivity(activity({ more: 1 }))],
  ['another source', () => parseActivity(activity({ source: 'watch' }))],
  ['an end in the future', () => parseActivity(activity({ endedAt: time(-6) }))],
  ['an end before the start', () => parseActivity(activity({ endedAt: time(21) }))],
  ['more than 150 km/h', () => parseActivity(activity({ distanceM: 25_001.5 }))],
  [
    'a place longer than the ride',
    () => parseActivity(activity({ placeMeters: { 'city:1': 1001.5 } })),
  ],
  ['a bucket twice', () => parseActivity(activity({ buckets: [BUCKET, BUCKET] }))],
  ['a bucket too full', () => parseActivity(activity({ buckets: [{ ...BUCKET, meters: 100.5 }] }))],
  ['a target of nothing', () => parseSnapshot({ ...SNAPSHOT, badges: [{ ...BADGE, target: 0 }] })],
  ['an unknown unit', () => parseSnapshot({ ...SNAPSHOT, badges: [{ ...BADGE, unit: 'м' }] })],
  [
    'an award that was not earned',
    () => {
      // The unit and the place are what an award needs, which leaves `earned` as the one reason to
      // refuse it.
      const badge = { ...BADGE, unit: '%', placeId: 'city:1', earned: false };
      return parseSnapshot({ ...SNAPSHOT, boundaryAwards: [{ badge, boundary: LAND }] });
    },
  ],
])('refuses %s', (_what, parse) => {
  expect(parse).toThrow(INVALID_DATA);
});

test('takes a ride at the time of its phone, whose clock runs hours ahead', () => {
  // The ride ends at the phone's present, three hours after the server's. Measured by server time
  // alone it would exceed the five minutes of lead.
  assumeClockLead(3 * 3_600_000);
  expect(() => parseActivity(activity({ endedAt: time(0) }))).not.toThrow();
});

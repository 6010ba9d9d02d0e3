/*
 * Runs the kernel on made-up rides whose areas can be worked out by hand. `straightRide` lays the
 * points, `derive` makes an activity of them and `explore` builds the snapshot; both results pass
 * through the parsers before a test sees them. The ride counter is shared by all tests and gives
 * ids and default start times in the order of the calls.
 */
import { parseActivity, parseSnapshot } from '@/lib/exploration/parsers';
import {
  EMPTY_CATALOG,
  type ExplorationActivity,
  type ExplorationCatalog,
  type ExplorationPlace,
  type ExplorationSnapshot,
} from '@/lib/exploration/records';
import { METRES_PER_DEGREE, pointAt, trackPoint } from '@/test/trackPoints';

import { createExplorationKernel } from './kernel';
import type { ExplorationTrack } from './route';

const kernel = createExplorationKernel();
/**
 * The guard for work that is wanted to its end: it neither waits nor throws.
 */
const goOn = () => {};
const START = trackPoint();
const SPEED_MPS = 10;

interface Way {
  /** Where it begins, in metres from the start of all. */
  north?: number;
  east?: number;
  length?: number;
  /** Degrees from north. */
  bearing?: number;
  minutesLater?: number;
}

let rides = 0;
function straightRide({
  north = 0,
  east = 0,
  length = 10_000,
  bearing = 0,
  minutesLater,
}: Way = {}): ExplorationTrack {
  rides += 1;
  const angle = (bearing * Math.PI) / 180;
  // Unless told otherwise, rides begin an hour apart; 10 km take 1000 seconds, so such rides don't
  // overlap in time. A `minutesLater` of 0 counts as given.
  const begin = START.timestamp - 30 * 86_400_000 + (minutesLater ?? rides * 60) * 60_000;
  // One point a second with both ends included: 10 km at 10 m/s make 1001 points.
  const points = Array.from({ length: length / SPEED_MPS + 1 }, (_, second) => {
    const metres = second * SPEED_MPS;
    // Still metres to the east; a degree of longitude shrinks with the cosine of the latitude,
    // hence the second division below.
    const lng = east + Math.sin(angle) * metres;
    return pointAt(second, north + Math.cos(angle) * metres, {
      lng: START.lng + lng / METRES_PER_DEGREE / Math.cos((START.lat * Math.PI) / 180),
      timestamp: begin + second * 1000,
    });
  });
  return {
    id: `ride-${String(rides).padStart(3, '0')}`,
    source: 'velq',
    startedAt: new Date(begin).toISOString(),
    endedAt: new Date(points.at(-1)!.timestamp).toISOString(),
    points,
  };
}

async function derive(track: ExplorationTrack, catalog = EMPTY_CATALOG) {
  return parseActivity(await kernel.deriveActivity(track, catalog, goOn));
}

async function explore(
  activities: ExplorationActivity[],
  catalog: ExplorationCatalog = EMPTY_CATALOG,
  previous?: ExplorationSnapshot,
): Promise<ExplorationSnapshot> {
  return parseSnapshot(await kernel.buildExplorationSnapshot(activities, catalog, goOn, previous));
}

/** A rectangle, in metres north of the start of all and as wide to both sides. */
function place(kind: ExplorationPlace['kind'], from: number, to: number): ExplorationPlace {
  const lat = (north: number) => START.lat + north / METRES_PER_DEGREE;
  const [west, east] = [START.lng - 0.05, START.lng + 0.05];
  return {
    id: `${kind}:1`,
    name: 'Поле',
    kind,
    country: 'RU',
    regionId: null,
    center: [START.lng, lat((from + to) / 2)],
    boundary: {
      type: 'Feature',
      properties: {},
      geometry: {
        type: 'Polygon',
        // Clockwise, which isn't how outlines should run, but how they often come.
        coordinates: [
          [
            [west, lat(from)],
            [west, lat(to)],
            [east, lat(to)],
            [east, lat(from)],
            [west, lat(from)],
          ],
        ],
      },
    },
    source: 'drawn for this test',
    boundaryVersion: '1',
  };
}
const catalogOf = (...places: ExplorationPlace[]): ExplorationCatalog => ({
  version: JSON.stringify(places).length.toString(),
  attribution: 'test',
  completeCountries: [],
  places,
});

test.each([0, 37, 90, 200])(
  'ten kilometres straight on towards %i° open two km²',
  async (bearing) => {
    const { areaM2 } = await explore([await derive(straightRide({ bearing }))]);
    // 10 km by 200 m are 2 km², and the two round ends add π · 0.1², about 0.03.
    expect(areaM2 / 1e6).toBeGreaterThan(1.98);
    expect(areaM2 / 1e6).toBeLessThan(2.04);
  },
);

test('the same road back adds next to nothing, a road beside it only what is new', async () => {
  const there = await derive(straightRide());
  const back = await derive(straightRide({ north: 10_000, east: 4, bearing: 180 }));
  const beside = await derive(straightRide({ east: 100 }));
  // The list is handed over in reverse, yet the earliest ride must be the one that opens the road.
  const { activities } = await explore([beside, back, there]);
  expect(activities.map(({ id }) => id)).toEqual([there.id, back.id, beside.id]);
  expect(activities[0]).toMatchObject({ newRoute: true, newRouteFraction: 1 });
  expect(activities[1]).toMatchObject({ newRoute: false, newRouteFraction: 0 });
  // Four metres aside over 10 km are 40,000 m².
  expect(activities[1]!.newAreaM2).toBeLessThan(50_000);
  // The rides there and back reach 104 m to the east and this one 200 m, which leaves 96 m by 10
  // km.
  expect(activities[2]!.newAreaM2 / 1e6).toBeCloseTo(0.96, 1);
});

test('one more ride gives the same as all rides at once, and a deleted one leaves no trace', async () => {
  const all = await Promise.all(
    [0, 40, 80, 120].map((bearing) => derive(straightRide({ bearing, north: bearing * 20 }))),
  );
  const before = await explore(all.slice(0, 3));
  // `before` holds three of the four rides, so only the last one is new to it.
  const after = await explore(all, EMPTY_CATALOG, before);
  const atOnce = await explore(all);
  expect(after.activities).toEqual(atOnce.activities);
  expect(after.areaM2).toBe(atOnce.areaM2);
  // Now the earlier snapshot holds a ride that the list lacks, and what it opened must go with it.
  expect(await explore(all.slice(0, 3), EMPTY_CATALOG, after)).toEqual(before);
});

test('a place is visited by the way inside it, and explored by its land', async () => {
  const village = place('village', 1000, 1300);
  const city = place('city', 3000, 3900);
  const catalog = catalogOf(village, city);
  const activity = await derive(straightRide(), catalog);
  // A precision of -1.5 allows almost 16 m either way, which is more than the 10 m between two
  // points.
  expect(activity.placeMeters[village.id]).toBeCloseTo(300, -1.5);
  expect(activity.placeMeters[city.id]).toBeCloseTo(900, -1.5);

  const { places } = await explore([activity], catalog);
  expect(places.map(({ visited }) => visited)).toEqual([true, false]);
  // The band is 200 m wide, the places 6.4 km.
  for (const { percent } of places) expect(percent).toBeCloseTo(3.1, 0);

  // The 900 m of one ride didn't make the city visited; a second ride brings them to some 1800 m.
  const again = await derive(straightRide(), catalog);
  const both = await explore([activity, again], catalog);
  expect(both.places.map(({ visited }) => visited)).toEqual([true, true]);
});

test('a badge earned within an earlier boundary stays', async () => {
  const small = place('village', 0, 150);
  // Without the clone, narrowing the boundary in place would narrow that of `small` as well.
  const slim = { ...small, boundary: structuredClone(small.boundary) };
  for (const position of (slim.boundary.geometry.coordinates as number[][][])[0]!) {
    // This leaves not quite 130 m to each side. The band covers 200 m of some 256 m, about 78 %,
    // which reaches the village targets of 25 and 60 but not 95.
    position[0] = START.lng + Math.sign(position[0]! - START.lng) * 0.002;
  }
  const former = catalogOf(slim);
  const activities = [await derive(straightRide({ length: 1000 })), await derive(straightRide())];
  // The rides were derived with an empty catalog, so their metres in the village are put in by
  // hand.
  const withMeters = activities.map((activity) => ({
    ...activity,
    placeMeters: { [small.id]: 150 },
  }));
  const before = await explore(withMeters, former);
  const earned = ({ badges }: ExplorationSnapshot) =>
    badges.filter((badge) => badge.placeId && badge.earned);
  expect(earned(before).length).toBeGreaterThan(0);

  // Of the wide boundary the same land is only some 3 %, below the lowest target of 25, so these
  // badges can come from the former boundary alone.
  const after = await explore(withMeters, catalogOf(small), before);
  expect(earned(after)).toEqual(
    earned(before).map((badge) => ({ ...badge, historicalBoundary: true })),
  );
  // With the land gone, the former boundary is explored to 0 %, and the badges carried along in
  // `after` are dropped.
  const elsewhere = await derive(straightRide({ north: 50_000 }));
  expect(earned(await explore([elsewhere], catalogOf(small), after))).toEqual([]);
});

test('two recordings of one ride count once', async () => {
  const phone = await derive(straightRide({ minutesLater: 0 }));
  const watch = await derive({
    ...straightRide({ minutesLater: 2, east: 3 }),
    source: 'apple_health',
  });
  // A fingerprint holds no time, so this ride has the same one as `phone`, and still it must count
  // as a ride of its own.
  const later = await derive(straightRide({ minutesLater: 30 }));
  const { activities } = await explore([phone, watch, later]);
  expect(activities.map(({ duplicate }) => duplicate)).toEqual([false, true, false]);
});

test('what is no way opens nothing', async () => {
  const ride = straightRide({ length: 200 });
  const [first, second] = ride.points;
  const tracks = {
    'no points': [],
    'one point': [first!],
    'a leap over half the earth': [first!, { ...second!, lat: -40, lng: -100 }],
    'a day without GPS': [first!, { ...second!, timestamp: first!.timestamp + 86_400_000 }],
    'the north pole': ride.points.map((point) => ({ ...point, lat: 89.9 })),
    'broken numbers': ride.points.map((point) => ({ ...point, lat: NaN })),
  };
  for (const points of Object.values(tracks)) {
    // The times of the 20-second ride are kept. They alone would allow some 830 m, so the zero has
    // to come from reading the points.
    const activity = await derive({ ...ride, points });
    expect(activity).toMatchObject({ coverage: null, distanceM: 0, buckets: [], placeMeters: {} });
  }
});

test('a ring road leaves its middle in the fog', async () => {
  // A full turn takes 690 steps; the last points run on past the start, so that the band closes
  // without a gap.
  const points = Array.from({ length: 700 }, (_, second) => {
    const angle = (second / 690) * 2 * Math.PI;
    const lat = START.lat + (Math.cos(angle) * 1000) / METRES_PER_DEGREE;
    return pointAt(second, 0, { lat, lng: START.lng + Math.sin(angle) * 0.0157 });
  });
  const ride = straightRide({ length: 7000 });
  // The times are borrowed from a straight ride of 701 points, so they fit its start and end.
  const { coverage } = await derive({
    ...ride,
    points: points.map((point, index) => ({ ...point, timestamp: ride.points[index]!.timestamp })),
  });
  const [outline, middle] = coverage!.geometry.coordinates;
  expect(coverage!.geometry.coordinates).toHaveLength(2);
  const fog = kernel.explorationFog(coverage!)!;
  // The outline is a hole in the world's polygon, and the middle is a polygon of fog by itself.
  expect(fog.geometry.coordinates).toEqual([[expect.anything(), outline], [middle]]);
});

test('stops between two steps when the work is not wanted any more', async () => {
  let calls = 0;
  const guard = () => {
    calls += 1;
    // The fourth call ends the work, and the caller must get this very error.
    if (calls > 3) throw new Error('enough');
  };
  await expect(kernel.deriveActivity(straightRide(), EMPTY_CATALOG, guard)).rejects.toThrow(
    'enough',
  );
});

test('long ways come out in one piece', async () => {
  const rides = await Promise.all(
    [20, 75, 110].map((bearing) => derive(straightRide({ bearing, length: 60_000 }))),
  );
  const { coverage, areaM2 } = await explore(rides);
  // Bands are made from short pieces and land is kept in cells about 5 km high, so a single
  // polygon shows that no seam is left between them.
  expect(coverage!.geometry.type).toBe('Polygon');
  // Three ways of 60 km by 200 m are 12 km² each; they share little more than their common start.
  expect(areaM2 / 1e6).toBeCloseTo(36, 0);
});

/*
 * Makes rides up by formula, derives the explored land of each in the background and joins the
 * results into a snapshot. Single rides of growing length come first, then laps on one spot, then
 * 200 rides together. The last figure adds one ride to the snapshot just built, which shows what
 * an update costs beside a full build.
 */
import { readShippedCatalog } from '@/backend/exploration/catalog';
import {
  buildSnapshotInBackground,
  deriveActivityInBackground,
} from '@/lib/exploration/compute/background';
import type { ExplorationActivity } from '@/lib/exploration/records';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { resetDevice } from '@/test/device';
import { passTimeUntil } from '@/test/platform/clock';
import { METRES_PER_DEGREE, trackPoint } from '@/test/trackPoints';

import { report, rounded } from './report';

/* Explored land, computed by the very text that phones evaluate, on a thread of its own. */

jest.setTimeout(20 * 60_000);
beforeAll(resetDevice);

const catalog = readShippedCatalog();
const START = trackPoint();
const HOUR_S = 3600;

/** A winding way through the woods, at 30 km/h; each ride has another one. */
function trail(points: number, ride = 0): TrackPoint[] {
  // Starts lie on a grid 1500 metres apart, twenty to a column: ride 45 begins 7500 metres north
  // and 3000 east.
  let [north, east] = [(ride % 20) * 1500, Math.floor(ride / 20) * 1500];
  return Array.from({ length: points }, (_, second) => {
    const bearing = ride + second / 2000 + Math.sin(second / 17) + Math.sin(second / 71) * 1.5;
    // Eight metres a second are 28.8 km/h.
    north += Math.cos(bearing) * 8;
    east += Math.sin(bearing) * 8;
    // A degree of longitude is shorter than one of latitude, hence the factor for the east. Ride 0
    // starts 100 days before START and every higher number a day earlier.
    return trackPoint({
      lat: START.lat + north / METRES_PER_DEGREE,
      lng: START.lng + (east / METRES_PER_DEGREE) * 1.74,
      timestamp: START.timestamp - (ride + 100) * 24 * HOUR_S * 1000 + second * 1000,
    });
  });
}

/** Each lap of two minutes a little beside the last one. */
function laps(points: number): TrackPoint[] {
  return trail(points).map((point, second) => {
    // The angle makes a full turn in 120 seconds. As 120 % 7 is 1, the same bend lies a metre
    // further out on the next lap and falls back after seven. The radius stays between 170 and 336
    // metres.
    const angle = (second / 60) * Math.PI;
    const radius = (250 + 80 * Math.sin(3 * angle) + (second % 7)) / METRES_PER_DEGREE;
    const lat = START.lat + Math.cos(angle) * radius;
    return { ...point, lat, lng: START.lng + Math.sin(angle) * radius * 1.74 };
  });
}

function derive(points: TrackPoint[]): Promise<ExplorationActivity> {
  // Needs at least one point. The start also serves as the id, which differs between rides because
  // each has its own day.
  const startedAt = new Date(points[0]!.timestamp).toISOString();
  const endedAt = new Date(points.at(-1)!.timestamp).toISOString();
  const track = { id: startedAt, source: 'velq', startedAt, endedAt, points } as const;
  return passTimeUntil(deriveActivityInBackground(track, catalog));
}

async function seconds(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await work();
  return rounded((performance.now() - start) / 1000);
}

it('measures the land of single rides', async () => {
  // A tiny ride outside the clock, so that the cost of the first call doesn't fall on the first
  // row.
  await derive(trail(2));
  const rows = [];
  for (const count of [7200, 36_000, 100_000]) {
    rows.push({
      what: 'a ride',
      points: count,
      seconds: await seconds(() => derive(trail(count))),
    });
  }
  const onTrack = await seconds(() => derive(laps(20_000)));
  rows.push({ what: 'laps on a motocross track', points: 20_000, seconds: onTrack });

  const activities: ExplorationActivity[] = [];
  // Counts down, so the list runs from the oldest ride to the newest. The first 200 leave out ride
  // 0, the latest, which is then added on top.
  for (let ride = 200; ride >= 0; ride -= 1) activities.push(await derive(trail(2 * HOUR_S, ride)));
  const build = (count: number, previous?: Awaited<ReturnType<typeof buildSnapshotInBackground>>) =>
    passTimeUntil(
      buildSnapshotInBackground(activities.slice(0, count), catalog, undefined, previous),
    );
  const start = performance.now();
  // Timed by hand, as the snapshot itself is needed for the next step.
  const before = await build(200);
  const all = rounded((performance.now() - start) / 1000);
  rows.push({ what: '200 rides of 2 hours, joined', points: 200 * 7200, seconds: all });
  const more = await seconds(() => build(201, before));
  rows.push({ what: 'one more on top of them', points: 7200, seconds: more });
  report('Explored land', rows);
});

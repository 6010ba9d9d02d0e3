/*
 * Generates synthetic one-hour rides, derives an activity from each through the background compute
 * client, and builds one snapshot from all of them. Ride 0 runs before the clock starts; rides 500
 * to 1 and the snapshot are measured together. The points are generated inside the measured work,
 * so both that and the final reading of the snapshot hand the event loop a turn at intervals, or
 * they would show up as one long block of their own.
 */
import { setImmediate } from 'node:timers/promises';

import { readShippedCatalog } from '@/backend/exploration/catalog';
import { startNodeRuntime } from '@/backend/exploration/nodeRuntime';
import { createComputeClient } from '@/lib/exploration/compute/client';
import { KERNEL_CODE } from '@/lib/exploration/compute/kernelCode';
import { createComputeTransport } from '@/lib/exploration/compute/transport';
import { JsonList } from '@/lib/exploration/jsonParts';
import { parseActivity, readSnapshot } from '@/lib/exploration/parsers';
import type { ExplorationActivity } from '@/lib/exploration/records';
import { METRES_PER_DEGREE, trackPoint } from '@/test/trackPoints';

import { measure } from './measure';
import { report, rounded } from './report';

/*
 * The explored land of 500 rides outside of a browser, with the phones' own code: for how long all else
 * on the main thread waits.
 */

const RIDES = 500;
const RIDE_S = 3600;
const DAY_MS = 86_400_000;
const START = trackPoint();

/** Pages of points as the database writes them; each ride winds its own way through the woods. */
async function recordedPages(ride: number): Promise<string[]> {
  // Rides start on a grid of 1,500 m with 20 steps northwards: ride 41 begins 1,500 m north and
  // 3,000 m east of the start.
  let [north, east] = [(ride % 20) * 1500, Math.floor(ride / 20) * 1500];
  const pages: string[] = [];
  for (let page = 0; page < RIDE_S; page += 400) {
    const points = Array.from({ length: 400 }, (_, index) => {
      const second = page + index;
      const bearing = ride + second / 2000 + Math.sin(second / 17) + Math.sin(second / 71) * 1.5;
      north += Math.cos(bearing) * 8;
      east += Math.sin(bearing) * 8;
      return trackPoint({
        lat: START.lat + north / METRES_PER_DEGREE,
        lng: START.lng + (east / METRES_PER_DEGREE) * 1.74,
        timestamp: START.timestamp - ride * DAY_MS + second * 1000,
      });
    });
    // Without its outer brackets a page is a bare run of comma-separated points, the form that
    // JsonList is given here. Nine pages of 400 make up the hour.
    pages.push(JSON.stringify(points).slice(1, -1));
    await setImmediate();
  }
  return pages;
}

async function main(): Promise<void> {
  const catalog = readShippedCatalog();
  const { deriveActivityInBackground, buildSnapshotInBackground } = createComputeClient(
    createComputeTransport(startNodeRuntime, async () => KERNEL_CODE),
  );
  const derive = async (ride: number): Promise<ExplorationActivity> => {
    const start = START.timestamp - ride * DAY_MS;
    const track = {
      id: String(ride),
      source: 'velq',
      startedAt: new Date(start).toISOString(),
      endedAt: new Date(start + RIDE_S * 1000).toISOString(),
      points: new JsonList(await recordedPages(ride)),
    } as const;
    return parseActivity(await deriveActivityInBackground(track, catalog));
  };
  // Both threads have read their code by then.
  await derive(0);

  const activities: ExplorationActivity[] = [];
  const { seconds, longestBlockMs, peakMegabytes } = await measure(RIDES * RIDE_S, async () => {
    // A higher number means an earlier day, so counting down collects the activities from the
    // oldest to the newest.
    for (let ride = RIDES; ride > 0; ride -= 1) activities.push(await derive(ride));
    const built = await buildSnapshotInBackground(activities, catalog);
    const check = readSnapshot(built);
    // Steps run for about 8 ms between two turns of the loop. With end at 0 the first step yields
    // at once. The clock is looked at only between steps, so a single long step still counts as a
    // block.
    for (let end = 0; !check.next().done;) {
      if (performance.now() < end) continue;
      await setImmediate();
      end = performance.now() + 8;
    }
  });
  report('Explored land, the first run outside of a browser', [
    {
      what: `${RIDES} rides of an hour`,
      seconds: rounded(seconds),
      'longest block, ms': rounded(longestBlockMs),
      'peak memory, MB': Math.round(peakMegabytes),
    },
  ]);
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});

/*
 * Times how long the page of a 36,000-point ride takes to show its track, charts and map, once for
 * a ride written straight into the browser's database and once for a ride added on the backend.
 * Each is opened several times, and the medians make one row of the report. The clock is the
 * page's own and the count starts when the loading indicator appears, so the start of the app
 * before it is left out.
 */
import type { Page } from 'playwright-core';

import { openApp, type OpenApp } from '@/e2e/openApp';
import { addServerRides } from '@/test/serverRides';

import { changeRideDatabase } from './phoneDatabase';
import { report, rounded, type Row } from './report';

/* How soon the result of a ride of ten hours stands, in a browser without a graphics card. */

const POINTS = 36_000;
const ROUNDS = 3;
const RIDE = '5e551011-0000-4000-8000-000000036000';

/** A ride that was recorded here and isn't on the server yet. */
async function recordRide({ page, backend, riderId }: OpenApp): Promise<string> {
  // By now the app has its database.
  await page.goto(`${backend.url}/session/${RIDE}`);
  await page.getByText('Заезд не найден').waitFor();
  // The recursive query yields seconds 0 to 35,999, one point each, which fills the ten hours of
  // the session row. Months count from 0 in `Date.UTC`, so 4 is May and the first point falls on
  // `started_at`.
  await changeRideDatabase(page, backend.url, [
    `INSERT INTO local_sessions (id, owner_id, type, started_at, finished_at, duration_sec,
       distance_m, max_speed_kmh, avg_speed_kmh, elevation_gain_m)
     VALUES ('${RIDE}', '${riderId}', 'enduro', '2026-05-02T05:00:00Z', '2026-05-02T15:00:00Z',
       ${POINTS}, 290000, 62, 29, 4000)`,
    `WITH RECURSIVE past (second) AS (
       SELECT 0 UNION ALL SELECT second + 1 FROM past WHERE second + 1 < ${POINTS}
     )
     INSERT INTO local_points (session_id, lat, lng, alt, speed, accuracy, timestamp)
     SELECT '${RIDE}', 55 + sin(second / 3e3) / 5 + sin(second / 40.0) / 900,
       38 + cos(second / 2e3) / 5 + cos(second / 60.0) / 900, 150 + sin(second / 500.0) * 60,
       32 + 25 * sin(second / 30.0) + second % 5, 5, ${Date.UTC(2026, 4, 2, 5)} + second * 1000
     FROM past`,
  ]);
  return RIDE;
}

/** When something is first on the page, by the page's own clock. */
async function timeOf(page: Page, selector: string): Promise<number> {
  // The check gives null until the element exists and then the time itself, which ends the wait.
  // It runs once per animation frame, so the result is exact to about a frame.
  const time = await page.waitForFunction(
    (wanted) => document.querySelector(wanted) && performance.now(),
    selector,
    { polling: 'raf', timeout: 120_000 },
  );
  return Number(await time.jsonValue());
}

async function measureOpening({ page, backend }: OpenApp, what: string, id: string): Promise<Row> {
  const rounds: { track: number; map: number }[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // Returning at `commit` lets the waits below begin before the page has loaded; otherwise the
    // loading indicator could be gone before anyone looked for it.
    await page.goto(`${backend.url}/session/${id}`, { waitUntil: 'commit' });
    // All four waits must run at once: one after another, an element that came early would get the
    // later time at which its turn came.
    const [start, charts, track, map] = await Promise.all([
      timeOf(page, '[aria-label="Загружаем заезд"]'),
      timeOf(page, '[aria-label^="Средняя"]'),
      timeOf(page, '[aria-label^="Скорость на маршруте"]'),
      timeOf(page, '[aria-label="Карта заезда"][aria-busy="false"]'),
    ]);
    // The track counts as ready only when the charts stand as well, hence the later of the two.
    rounds.push({ track: Math.max(charts, track) - start, map: map - start });
  }
  const median = (part: 'track' | 'map') => {
    const times = rounds.map((round) => round[part]).sort((a, b) => a - b);
    // With three rounds this is index 1, the middle one, turned from milliseconds into seconds.
    return rounded(times[Math.floor(ROUNDS / 2)]! / 1000);
  };
  return {
    what,
    points: POINTS,
    'track and charts, s': median('track'),
    'map below the track, s': median('map'),
  };
}

async function main(): Promise<void> {
  const app = await openApp();
  try {
    const recorded = await recordRide(app);
    const [uploaded] = await addServerRides(app.backend, app.riderId, { points: POINTS });
    // The rows are awaited in order, so the two openings never share the page.
    report('The result of a long ride', [
      await measureOpening(app, 'recorded on this phone', recorded),
      await measureOpening(app, 'from the server', uploaded!),
    ]);
  } finally {
    await app.close();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});

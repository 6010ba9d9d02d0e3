/*
 * Starts a replayed ride in the built web app, then gives it a past of 600, 36,000 and 100,000
 * points in turn and measures the map at each length. Everything happens on one page with one
 * unfinished ride. Each round rewrites the stored points while the app is not shown, opens the
 * recording again, and then counts frames and busy time over the same 20 seconds. The lengths do
 * not add up, because each round first removes the earlier past.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import type { CDPSession, Page } from 'playwright-core';

import { startBackend } from '@/backend/server';
import { DEMO_PHONE } from '@/backend/settings';
import { openBrowser } from '@/e2e/browser';

import { changeRideDatabase } from './phoneDatabase';
import { report, rounded, type Row } from './report';

/*
 * How smoothly the map of a running ride moves while its track grows by a point each second: on the
 * built app, in a browser that draws without a graphics card.
 */

const root = path.join(__dirname, '../..');
/**
 * A relative WEB_ROOT is resolved against the working directory, while the default lies below the
 * root of the project.
 */
const webRoot = path.resolve(process.env.WEB_ROOT ?? path.join(root, '.build/web'));
const RIDE = readFileSync(path.join(root, 'e2e/tracks/enduro.gpx'), 'utf8');

/** Seconds, and so points, that lie behind the rider. */
const LENGTHS = [600, 36_000, 100_000];
const MEASURED_SEC = 20;

interface Frames {
  perSecond: number;
  longestMs: number;
}

/**
 * Leaves the page with a ride in progress whose first points are stored, which the rewriting of
 * the database needs. The replay is started before the ride, so the positions of the track are
 * there when recording begins.
 */
async function startRide(page: Page, url: string): Promise<void> {
  await page.goto(url);
  await page.getByLabel('Номер телефона с кодом страны').fill(DEMO_PHONE);
  await page.getByRole('button', { name: 'Продолжить' }).click();
  await page.getByRole('tab', { name: 'Открыть заезд' }).click();
  await page.evaluate(
    (gpx) =>
      (window as unknown as { velqReplay: { start(gpx: string): Promise<void> } }).velqReplay.start(
        gpx,
      ),
    RIDE,
  );
  await page.getByRole('button', { name: 'Начать заезд' }).click();
  await page.getByText('Запись идёт').waitFor();
  // The first points have to be stored before the page is gone.
  await page.waitForTimeout(3000);
}

/** Gives the unfinished ride a past: lap after lap through the same forest. */
async function lengthenRide(page: Page, url: string, seconds: number): Promise<void> {
  // The first statement keeps only the points of the last two seconds. The second counts back from
  // the oldest of them, one point a second: for 600, from 1 s to 600 s before it. The sine and
  // cosine shifts are all zero at second 0, so the past joins the kept point without a leap. The
  // third moves the start of the ride to the earliest point, so that its duration fits the track.
  const statements = [
    `DELETE FROM local_points WHERE session_id = (SELECT id FROM local_sessions WHERE finished_at IS NULL)
       AND timestamp < (SELECT max(timestamp) FROM local_points) - 2000`,
    `WITH RECURSIVE
       ride AS (SELECT id FROM local_sessions WHERE finished_at IS NULL),
       first AS (SELECT * FROM local_points WHERE session_id = (SELECT id FROM ride)
                 ORDER BY timestamp LIMIT 1),
       past (second) AS (SELECT 1 UNION ALL SELECT second + 1 FROM past WHERE second < ${seconds})
     INSERT INTO local_points (session_id, lat, lng, alt, speed, accuracy, timestamp)
     SELECT session_id, lat + sin(second / 40.0) * 0.002 + sin(second / 9e3) * 0.001,
            lng + (cos(second / 55.0) - 1) * 0.004 + sin(second / 7e3) * 0.002, alt, 30, 5,
            timestamp - second * 1000
     FROM past, first`,
    `UPDATE local_sessions SET started_at = (
       SELECT strftime('%Y-%m-%dT%H:%M:%fZ', min(timestamp) / 1000.0, 'unixepoch') FROM local_points
     ) WHERE finished_at IS NULL`,
  ];
  // This needs a page on which the app has opened its databases, and leaves the page at an address
  // without the app. The caller has to open the app again.
  await changeRideDatabase(page, url, statements);
}

/** Runs in the page. */
async function countFrames(seconds: number): Promise<Frames> {
  // Playwright sends the source of this function to the browser, so it can use only its argument
  // and what the page itself offers.
  const begin = await new Promise(requestAnimationFrame);
  let last = begin;
  let frames = 0;
  let longestMs = 0;
  while (last - begin < seconds * 1000) {
    const now = await new Promise(requestAnimationFrame);
    longestMs = Math.max(longestMs, now - last);
    frames += 1;
    last = now;
  }
  // The last frame can end after the set time, so the rate uses the time that really passed: 600
  // frames in 20,000 ms are 30 a second.
  return { perSecond: (frames * 1000) / (last - begin), longestMs };
}

async function busySeconds(session: CDPSession): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  // The metric is a running total in seconds, so only the difference of two readings says
  // anything. Should it be missing, NaN spoils the figure visibly, where a zero would pass for no
  // work.
  return metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN;
}

async function measureRide(page: Page, url: string, seconds: number): Promise<Row> {
  await lengthenRide(page, url, seconds);
  const opened = Date.now();
  await page.goto(`${url}/recording/active`);
  // Playwright waits until the button can be clicked, so the opening time covers loading the app
  // and the long track. The timeout is raised for the longest rides.
  await page.getByRole('button', { name: 'К записи' }).click({ timeout: 120_000 });
  const openingSec = (Date.now() - opened) / 1000;
  // Until the map has come to rest and goes with the rider.
  await page.waitForTimeout(8000);

  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const before = await busySeconds(session);
  const { perSecond, longestMs } = await page.evaluate(countFrames, MEASURED_SEC);
  // Read right after the frames, so that the busy time covers the same seconds.
  const busy = (await busySeconds(session)) - before;
  await session.detach();
  // A point arrives each second, so the busy time per second is the work for one point: 3 s of
  // work within 20 s make 150 ms.
  return {
    points: seconds,
    'opens in, s': rounded(openingSec),
    'frames a second': rounded(perSecond),
    'longest frame, ms': Math.round(longestMs),
    'work for a point, ms': Math.round((busy / MEASURED_SEC) * 1000),
  };
}

async function measureRecordingMap(): Promise<Row[]> {
  const backend = await startBackend({ port: 0, webRoot, seeded: true });
  const { context, close } = await openBrowser();
  try {
    const page = await context.newPage();
    await startRide(page, backend.url);
    const rows: Row[] = [];
    // The rounds share the page and its database and have to run one after another.
    for (const seconds of LENGTHS) rows.push(await measureRide(page, backend.url, seconds));
    return rows;
  } finally {
    await close();
    await backend.close();
  }
}

measureRecordingMap().then(
  (rows) => report('The map of a running ride', rows),
  (error: unknown) => {
    console.error(error);
    process.exitCode = 1;
  },
);

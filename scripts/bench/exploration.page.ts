/*
 * Writes hundreds of rides straight into the app's database in the browser, then opens the app and
 * waits until it stores its first result. Meanwhile the browser records a trace, from which the
 * load on the main thread is worked out. The rides go in before the script that watches for the
 * result, and that script before the page is opened again. With 500 rides of 3600 points the app
 * has 1.8 million points to work through.
 */
import type { Page } from 'playwright-core';

import { openApp, type OpenApp } from '@/e2e/openApp';

import { changeRideDatabase } from './phoneDatabase';
import { report, rounded } from './report';

/* The explored land of a rider who has 500 rides on the phone when the app first looks at them. */

const RIDES = Number(process.env.BENCH_RIDES ?? 500);
const RIDE_S = 3600;
/**
 * Months count from zero here, so 10 is November. The value is in seconds, as SQLite's 'unixepoch'
 * expects.
 */
const LAST_RIDE = Date.UTC(2026, 10, 1) / 1000;
const NO_RIDE = '5e551011-0000-4000-8000-000000999999';

/** Each leads its own winding way through the woods, at 30 km/h. */
async function recordRides({ page, backend, riderId }: OpenApp): Promise<void> {
  // By now the app has its database.
  await page.goto(`${backend.url}/session/${NO_RIDE}`);
  await page.getByText('Заезд не найден').waitFor();
  // A piece of SQL that reads the column ride of the query around it: ride 3 starts three days
  // before the last one.
  const day = (seconds = 0) =>
    `strftime('%Y-%m-%dT%H:%M:%fZ', ${LAST_RIDE + seconds} - ride * 86400, 'unixepoch')`;
  // The divisors are written as fractions, because SQLite would drop the remainder when dividing
  // whole numbers.
  const bearing = 'ride + second / 2e3 + sin(second / 17.0) + sin(second / 71.0) * 1.5';
  // The first statement writes the sessions and the second walks through them, so their order
  // matters. The id has 24 characters before its last twelve digits, so substr(id, 25) gives the
  // ride number back. Each second adds 8 metres, 28,800 in an hour. A degree is 111,195 metres to
  // the north and, at latitude 55, about 63,780 to the east.
  await changeRideDatabase(page, backend.url, [
    `WITH RECURSIVE rides (ride) AS (
       SELECT 0 UNION ALL SELECT ride + 1 FROM rides WHERE ride + 1 < ${RIDES}
     )
     INSERT INTO local_sessions (id, owner_id, type, started_at, finished_at, duration_sec,
       distance_m, max_speed_kmh, avg_speed_kmh, elevation_gain_m, synced)
     SELECT printf('5e551011-0000-4000-8000-%012d', ride), '${riderId}', 'enduro', ${day()},
       ${day(RIDE_S)}, ${RIDE_S}, 28800, 62, 29, 400, 1 FROM rides`,
    `WITH RECURSIVE way (id, ride, second, north, east) AS (
       SELECT id, CAST(substr(id, 25) AS INTEGER), 0, CAST(substr(id, 25) AS INTEGER) % 20 * 1500.0,
         CAST(substr(id, 25) AS INTEGER) / 20 * 1500.0 FROM local_sessions
       UNION ALL
       SELECT id, ride, second + 1, north + 8 * cos(${bearing}), east + 8 * sin(${bearing})
       FROM way WHERE second + 1 < ${RIDE_S}
     )
     INSERT INTO local_points (session_id, lat, lng, alt, speed, accuracy, timestamp)
     SELECT id, 55 + north / 111195, 38 + east / 63780, 150, 29, 5,
       (${LAST_RIDE} - ride * 86400 + second) * 1000 FROM way`,
  ]);
}

/** The result is there as soon as the app stores it. */
function noteResult(): void {
  const send = Worker.prototype.postMessage;
  Worker.prototype.postMessage = function (message: { arguments?: unknown[] }, ...others: []) {
    const sql = String(message?.arguments?.[1]);
    if (/(INSERT INTO|UPDATE) exploration_meta/.test(sql))
      Object.assign(globalThis, { found: true });
    send.call(this, message, ...others);
  };
}

/**
 * Times are in microseconds. ts and dur follow the clock on the wall, unlike tdur.
 */
interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  ts: number;
  dur?: number;
  /** What the thread has worked meanwhile: on a busy machine it may have to wait in between. */
  tdur?: number;
  args: { name?: string; usedHeapSizeBefore?: number; src_file?: string };
}

/** What the browser's threads do during `work`. */
async function trace(page: Page, work: () => Promise<unknown>): Promise<TraceEvent[]> {
  const browser = await page.context().newCDPSession(page);
  await browser.send('Tracing.start', {
    transferMode: 'ReturnAsStream',
    traceConfig: {
      recordMode: 'recordAsMuchAsPossible',
      includedCategories: ['toplevel', 'devtools.timeline'],
    },
  });
  await work();
  // The listener is there before tracing is told to end, so the event can't slip by.
  const complete = new Promise<string>((resolve) =>
    browser.once('Tracing.tracingComplete', ({ stream }) => resolve(stream!)),
  );
  await browser.send('Tracing.end');
  const handle = await complete;
  const parts: string[] = [];
  // The trace comes in pieces of up to a mebibyte, and only all of them joined are valid JSON.
  for (let isWhole = false; !isWhole;) {
    const { data, eof } = await browser.send('IO.read', { handle, size: 2 ** 20 });
    parts.push(data);
    isWhole = eof;
  }
  return (JSON.parse(parts.join('')) as { traceEvents: TraceEvent[] }).traceEvents;
}

/**
 * Gives 0 for an empty list and copes with lists too long to be spread into arguments.
 */
const longest = (times: readonly number[]) => rounded(times.reduce((a, b) => Math.max(a, b), 0));

/** For how long the thread that draws the interface was busy in one go. */
function summarize(events: readonly TraceEvent[]) {
  // Several processes may have a thread of this name; the one with the most events is taken as the
  // app's page. If there is none, all figures are 0.
  const threads = events.filter(({ args }) => args.name === 'CrRendererMain');
  const [page = []] = threads
    .map(({ pid, tid }) => events.filter((event) => event.pid === pid && event.tid === tid))
    .sort((a, b) => b.length - a.length);
  const steps: number[] = [];
  const cleanings: number[] = [];
  // end is when the latest ordinary step finishes, heap the largest size seen before a cleaning.
  let [end, heap] = [0, 0];
  for (const { name, ts, dur = 0, tdur = 0, args } of page.sort((a, b) => a.ts - b.ts)) {
    const ms = tdur / 1000;
    if (name === 'ThreadControllerImpl::RunTask') {
      const isCleaning = args.src_file?.includes('/heap/');
      (isCleaning ? cleanings : steps).push(ms);
      // After a cleaning task there is no step to shorten, so 0 keeps the collections inside it
      // from being taken off an earlier one.
      end = isCleaning ? 0 : ts + dur;
    } else if (name === 'MinorGC' || name === 'MajorGC') {
      cleanings.push(ms);
      heap = Math.max(heap, args.usedHeapSizeBefore ?? 0);
      // It may interrupt a step, which isn't longer for that.
      if (ts < end) steps[steps.length - 1]! -= ms;
    }
  }
  return {
    'longest step, ms': longest(steps),
    'steps above 16 ms': steps.filter((ms) => ms > 16).length,
    'longest cleaning of memory, ms': longest(cleanings),
    'peak memory, MB': Math.round(heap / 2 ** 20),
  };
}

async function main(): Promise<void> {
  const app = await openApp();
  const { page, backend } = app;
  try {
    await recordRides(app);
    await page.addInitScript(noteResult);
    // Waiting begins before the page is opened, or a quick request would be missed. The clock
    // starts when the app asks for its stored state.
    const asked = page.waitForRequest('**/exploration_get_state', { timeout: 120_000 });
    // A screen without a map, which would have work of its own.
    await page.goto(`${backend.url}/notifications`);
    await asked;
    const start = performance.now();
    // Looking once a second keeps the check from adding much work to the thread being measured.
    const events = await trace(page, () =>
      page.waitForFunction(() => 'found' in globalThis, null, {
        polling: 1000,
        timeout: 1_800_000,
      }),
    );
    const seconds = rounded((performance.now() - start) / 1000);
    report('Explored land, the first run in the browser', [
      { what: `${RIDES} rides of an hour`, seconds, ...summarize(events) },
    ]);
  } finally {
    await app.close();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});

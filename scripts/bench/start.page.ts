/*
 * Measures how soon the startup screen and the events tab appear for a signed-in rider, how large
 * the first scripts are, and how long one backend call takes. An observer injected into each
 * document notes when the elements first appear, and every visit reads the notes once the events
 * tab is there. The order matters: one visit fills the caches, then come the warm visits, then
 * those over a slowed network without the browser cache, and the backend calls run last, with the
 * app closed.
 */
import type { Page } from 'playwright-core';

import type { Backend } from '@/backend/server';
import { openApp } from '@/e2e/openApp';

import { report, rounded, type Row } from './report';

/* How soon the app stands for a rider who is signed in, and how long the backend takes. */

const VISITS = 9;
const CALLS = 200;

const FAR_VISITS = 3;
/** Bytes a second; latency in milliseconds. */
const WEAK_NETWORK = {
  offline: false,
  latency: 150,
  downloadThroughput: 200_000,
  uploadThroughput: 90_000,
};

const MOMENTS = {
  startup: '[aria-label="Загрузка VELQ"]',
  events: '[role="tab"][aria-selected="true"][aria-label^="События"]',
};
type Moments = Record<keyof typeof MOMENTS, number>;

/**
 * Sorts a copy, since the caller's list is read-only. Nine visits give index 4, the true middle;
 * 200 calls give index 100, the upper of the two middle values.
 */
function median(times: readonly number[]): number {
  return rounded([...times].sort((a, b) => a - b)[Math.floor(times.length / 2)]!);
}

/** Runs in the page from its very beginning: the startup screen is gone before anyone asks. */
function noteMoments(selectors: typeof MOMENTS): void {
  const moments: Partial<Moments> = {};
  // The object is published while still empty; the observer fills this same object later, so the
  // waiting code sees each new moment.
  Object.assign(globalThis, { moments });
  // Attributes are watched too, because a tab can become selected without any element being added.
  // `??=` keeps the first time when later changes match again.
  new MutationObserver(() => {
    for (const [name, selector] of Object.entries(selectors)) {
      if (document.querySelector(selector)) moments[name as keyof Moments] ??= performance.now();
    }
  }).observe(document, { subtree: true, childList: true, attributes: true });
}

/**
 * `performance.now()` starts over with each document, so the moments count from the start of this
 * navigation.
 */
async function open(page: Page, url: string): Promise<Moments> {
  await page.goto(url);
  const moments = await page.waitForFunction(() => {
    const seen = (globalThis as unknown as { moments: Moments }).moments;
    // The wait goes on until `events` is noted and then yields the whole object, with `startup` if
    // it was seen.
    return seen.events && seen;
  });
  return (await moments.jsonValue()) as Moments;
}

/** A first visit over a weak mobile network. */
async function openFarOut(page: Page, url: string): Promise<Moments> {
  // These settings go through the Chrome DevTools Protocol, so the page must run in a Chromium
  // browser.
  const browser = await page.context().newCDPSession(page);
  await browser.send('Network.enable');
  // Without the HTTP cache every visit downloads the files again, as a first one would. Cookies
  // and storage aren't touched by this.
  await browser.send('Network.setCacheDisabled', { cacheDisabled: true });
  // 200,000 bytes a second times 8 are the 1.6 Mbit/s named in the report.
  await browser.send('Network.emulateNetworkConditions', WEAK_NETWORK);
  const moments = await open(page, url);
  // This ends both settings.
  await browser.detach();
  return moments;
}

/** The scripts that the page itself names; those of the screens come later. */
async function firstScripts(page: Page): Promise<{ kilobytes: number; sentKilobytes: number }> {
  // Resource entries belong to the current document, so this must run after a visit and before the
  // next navigation. Inline scripts have an empty `src` and match no entry. `toJSON` makes plain
  // objects, which can be passed out of the page.
  const files = await page.evaluate(() => {
    const addresses = [...document.scripts].map(({ src }) => src);
    return performance
      .getEntriesByType('resource')
      .filter(({ name }) => addresses.includes(name))
      .map((file) => file.toJSON() as PerformanceResourceTiming);
  });
  // The decoded size is what the browser has to parse; the encoded one is the body as it was sent,
  // before decompression.
  const bytes = files.reduce((sum, file) => sum + file.decodedBodySize, 0);
  const sentBytes = files.reduce((sum, file) => sum + file.encodedBodySize, 0);
  return { kilobytes: Math.round(bytes / 1024), sentKilobytes: Math.round(sentBytes / 1024) };
}

async function measureCalls(backend: Backend, riderId: string): Promise<number> {
  const { access_token: token } = await backend.signIn(riderId);
  const times: number[] = [];
  // The calls run one by one and signing in is left out of the times, so each figure is a single
  // round trip without a queue.
  for (let call = 0; call < CALLS; call += 1) {
    const start = performance.now();
    const answer = await fetch(`${backend.url}/rest/v1/rpc/rider_profile_v2`, {
      method: 'POST',
      headers: {
        apikey: backend.key,
        authorization: `Bearer ${token}`,
        'content-type': 'application/json',
      },
      body: JSON.stringify({ p_id: riderId }),
    });
    if (!answer.ok) throw new Error(await answer.text());
    // The body is read before the clock stops, so its transfer and parsing count as well.
    await answer.json();
    times.push(performance.now() - start);
  }
  return median(times);
}

async function main(): Promise<void> {
  const { backend, riderId, page, close } = await openApp();
  try {
    // The function is sent to the page as text and can't see `MOMENTS`, so it gets them as an
    // argument. It runs anew in each document, which gives every visit an empty set of moments.
    await page.addInitScript(noteMoments, MOMENTS);
    // The first visit fills the caches of the account and of the browser.
    await open(page, backend.url);
    const scripts = await firstScripts(page);
    const visits: Moments[] = [];
    while (visits.length < VISITS) visits.push(await open(page, backend.url));
    const farVisits: Moments[] = [];
    while (farVisits.length < FAR_VISITS) farVisits.push(await openFarOut(page, backend.url));
    // Leaving the app ends its work in the page, which could otherwise disturb the backend calls
    // timed below.
    await page.goto('about:blank');
    const rows: Row[] = [
      { what: 'Startup screen, ms', figure: median(visits.map(({ startup }) => startup)) },
      { what: 'Events tab, ms', figure: median(visits.map(({ events }) => events)) },
      {
        what: 'Events tab, first visit at 1.6 Mbit/s, ms',
        figure: median(farVisits.map(({ events }) => events)),
      },
      { what: 'First scripts, KB', figure: scripts.kilobytes },
      { what: 'First scripts as sent, KB', figure: scripts.sentKilobytes },
      { what: 'One remote call, ms', figure: await measureCalls(backend, riderId) },
    ];
    report('Start with a known account, and the backend', rows);
  } finally {
    await close();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});

import type { Page } from 'playwright-core';

import { openApp } from '@/e2e/openApp';
import { addServerRides } from '@/test/serverRides';

import { report, rounded } from './report';
import { scroll } from './scroll';

/* The ride history of a rider who has 1,000 rides: how soon it stands, and how it scrolls. */

const RIDES = 1000;
const MORE = 'Показать ещё';

async function since(start: number, page: Page, text: string): Promise<number> {
  await page.getByText(text).first().waitFor({ state: 'attached' });
  return performance.now() - start;
}

/** Opens a ride and comes back: the list begins anew, as at every visit. */
async function measureVisit(page: Page): Promise<{ firstMs: number; completeMs: number }> {
  await page.getByRole('button', { name: 'Дистанция' }).first().click();
  await page.waitForURL('**/session/*');
  const start = performance.now();
  await page.goBack();
  const firstMs = await since(start, page, 'Дистанция');
  // More can be asked for as soon as the server has answered.
  return { firstMs, completeMs: await since(start, page, MORE) };
}

/** Loads the whole list, 20 rides at a time; returns how long the last 20 took. */
async function loadAll(page: Page): Promise<number> {
  for (let shown = 20; ; shown += 20) {
    const start = performance.now();
    // The button lies far below the window, where the list ends.
    await page.getByRole('button', { name: MORE }).dispatchEvent('click');
    await page.getByRole('progressbar').waitFor({ state: 'attached' });
    await page.getByRole('progressbar').waitFor({ state: 'detached' });
    if (shown + 20 === RIDES) return performance.now() - start;
  }
}

async function main(): Promise<void> {
  const { backend, riderId, page, close } = await openApp();
  try {
    await addServerRides(backend, riderId, { count: RIDES });
    await page.goto(`${backend.url}/history`);
    await since(0, page, MORE);
    const { firstMs, completeMs } = await measureVisit(page);
    const lastPageMs = await loadAll(page);
    const frames = (await scroll(page)).sort((a, b) => a - b);
    report('Ride history with 1,000 rides in the browser', [
      { step: 'Visit: first rides', ms: rounded(firstMs) },
      { step: 'Visit: answer of the server', ms: rounded(completeMs) },
      { step: 'From 980 to 1,000 rides', ms: rounded(lastPageMs) },
      { step: 'Scrolling: median frame', ms: rounded(frames[300]!) },
      { step: 'Scrolling: 95 % of frames within', ms: rounded(frames[570]!) },
    ]);
  } finally {
    await close();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});

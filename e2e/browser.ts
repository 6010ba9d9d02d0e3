import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { chromium, type BrowserContext, type Page } from 'playwright-core';

import { prepareBrowser } from '@/scripts/tools/browser.mjs';

/** A browser with a profile of its own, as a rider's phone would have it. */
export async function openBrowser(): Promise<{
  context: BrowserContext;
  close: () => Promise<void>;
}> {
  const profile = await mkdtemp(path.join(tmpdir(), 'velq-browser-'));
  const context = await chromium.launchPersistentContext(profile, {
    ...(await prepareBrowser()),
    headless: true,
    viewport: { width: 390, height: 844 },
    locale: 'ru-RU',
  });
  // Journeys run side by side, and a busy machine takes its time.
  context.setDefaultTimeout(60_000);
  // A journey presses faster than any hand, and the app would take two presses for the double tap of a
  // glove. Only `dblclick` is meant as one.
  await context.addInitScript(() => {
    let presses = 0;
    addEventListener(
      'click',
      (event) => {
        if (event.detail === 1) presses += 1;
        Object.defineProperty(event, 'pageX', { value: event.pageX + presses * 1000 });
      },
      true,
    );
  });
  return {
    context,
    async close() {
      await context.close();
      await rm(profile, { recursive: true, force: true });
    },
  };
}

/**
 * Loads the page anew. A sheet steps back in the history a moment after it has closed; on a busy machine
 * that step can come between and keep the browser where it is.
 */
export async function reloadPage(page: Page): Promise<void> {
  await page.waitForFunction(() => !history.state?.overlay);
  await page.reload();
}

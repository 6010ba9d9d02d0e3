/*
 * Renders the SVG drawings of the source folder in a browser and saves each as a JPEG of the same
 * base name one folder higher. One page serves them all in turn, and the browser is closed even
 * when a drawing fails.
 */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

import chromium from '@sparticuz/chromium';
import { chromium as playwright } from 'playwright-core';

/* Draws the posters of `assets/races` from their SVG files: `npx tsx scripts/buildRacePosters`. */

const FOLDER = path.join(__dirname, '../assets/races');

async function main(): Promise<void> {
  const browser = await playwright.launch({
    executablePath: await chromium.executablePath(),
    args: chromium.args.filter((arg) => arg !== '--single-process'),
  });
  try {
    const page = await browser.newPage();
    for (const file of readdirSync(path.join(FOLDER, 'source'))) {
      const svg = readFileSync(path.join(FOLDER, 'source', file), 'utf8');
      await page.setContent(`<style>body{margin:0}svg{display:block}</style>${svg}`);
      await page.locator('svg').screenshot({
        type: 'jpeg',
        quality: 82,
        path: path.join(FOLDER, `${path.basename(file, '.svg')}.jpg`),
      });
    }
  } finally {
    await browser.close();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  // Setting the exit code, instead of exiting at once, lets Node finish its output before it
  // reports the failure.
  process.exitCode = 1;
});

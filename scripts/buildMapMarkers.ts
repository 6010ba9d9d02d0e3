import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';

import { chromium } from 'playwright-core';

import { prepareBrowser } from './tools/browser.mjs';

/*
 * Draws the pictures of `assets/map-markers` from the SVG files in its folder `source`:
 *
 *     npx tsx scripts/buildMapMarkers
 *
 * The first size is the one that the map counts in; sharp screens take the second. The pictures of a
 * ride have only the first: the phone's location puck would draw the second twice as large.
 */

const FOLDER = path.join(__dirname, '../assets/map-markers');
const SIZES = [
  { suffix: '', scale: 1 },
  { suffix: '@2x', scale: 2 },
];

async function main(): Promise<void> {
  const browser = await chromium.launch(await prepareBrowser());
  try {
    for (const { suffix, scale } of SIZES) {
      const page = await browser.newPage({ deviceScaleFactor: scale });
      for (const file of readdirSync(path.join(FOLDER, 'source'))) {
        if (scale > 1 && file.startsWith('recording-')) continue;
        const svg = readFileSync(path.join(FOLDER, 'source', file), 'utf8');
        await page.setContent(`<style>body{margin:0}svg{display:block}</style>${svg}`);
        const picture = await page.locator('svg').screenshot({ omitBackground: true });
        writeFileSync(path.join(FOLDER, `${path.basename(file, '.svg')}${suffix}.png`), picture);
      }
    }
  } finally {
    await browser.close();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});

/*
 * Renders the SVG drawings of two asset folders to JPEG files. Each folder holds its drawings in a
 * subfolder named source, and a picture lands beside that subfolder under the drawing's base name.
 * One page is shared by both folders; an error stops the run, but pictures already written stay.
 */
import { readdirSync, readFileSync } from 'node:fs';
import path from 'node:path';

import { chromium, type Page } from 'playwright-core';

import { prepareBrowser } from './tools/browser.mjs';

/*
 * Draws the posters of the trial races and the layouts of the trial track from their SVG files:
 * `npx tsx scripts/buildTrialPictures`.
 */
const FOLDERS = ['races', 'places/layouts'].map((folder) =>
  path.join(__dirname, '../assets', folder),
);

async function drawFolder(page: Page, folder: string): Promise<void> {
  for (const file of readdirSync(path.join(folder, 'source'))) {
    const svg = readFileSync(path.join(folder, 'source', file), 'utf8');
    await page.setContent(`<style>body{margin:0}svg{display:block}</style>${svg}`);
    // The shot covers the box of the SVG element, so the drawing sets the size of the picture, not
    // the window.
    await page.locator('svg').screenshot({
      type: 'jpeg',
      quality: 82,
      path: path.join(folder, `${path.basename(file, '.svg')}.jpg`),
    });
  }
}

async function main(): Promise<void> {
  const browser = await chromium.launch(await prepareBrowser());
  try {
    const page = await browser.newPage();
    for (const folder of FOLDERS) await drawFolder(page, folder);
  } finally {
    await browser.close();
  }
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});

// Draws the app's pictures from assets/images/mark.svg: `node scripts/drawImages.mjs`.
import { readFile, writeFile } from 'node:fs/promises';
import path from 'node:path';

import { chromium } from 'playwright-core';

import { prepareBrowser } from './tools/browser.mjs';

const folder = path.join(import.meta.dirname, '../assets/images');
const DARK = '#111111';

/** `mark` is the part of the picture's side that the mark takes. */
const pictures = [
  { file: 'icon.png', size: 1024, mark: 0.62, background: DARK },
  // The system cuts any shape out of the middle two thirds.
  { file: 'adaptive-icon.png', size: 1024, mark: 0.44 },
  { file: 'splash-icon.png', size: 480, mark: 0.94 },
  { file: 'favicon.png', size: 64, mark: 0.74, background: DARK, radius: 14 },
  // Of a notification's icon Android takes the shape alone.
  { file: 'notification-icon.png', size: 96, mark: 0.9, isWhite: true },
];

const mark = await readFile(path.join(folder, 'mark.svg'), 'utf8');
const browser = await chromium.launch(await prepareBrowser());
try {
  const page = await browser.newPage();
  for (const picture of pictures) {
    const { file, size, mark: share, background = 'transparent', radius = 0, isWhite } = picture;
    await page.setViewportSize({ width: size, height: size });
    await page.setContent(`<style>
      html, body { margin: 0; background: transparent }
      body { width: ${size}px; height: ${size}px; display: grid; place-items: center;
        background: ${background}; border-radius: ${radius}px }
      svg { width: ${size * share}px; height: ${size * share}px }
      ${isWhite ? 'path { fill: #ffffff }' : ''}
    </style>${mark}`);
    await writeFile(
      path.join(folder, file),
      await page.screenshot({ omitBackground: true, type: 'png' }),
    );
  }
} finally {
  await browser.close();
}

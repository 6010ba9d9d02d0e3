// Draws the pictures of the trial clubs: `node scripts/drawClubPictures.mjs`.
import { mkdir, writeFile } from 'node:fs/promises';
import path from 'node:path';

import { chromium } from 'playwright-core';

import { prepareBrowser } from './tools/browser.mjs';

/**
 * An ES module has no __dirname; this gives the same, so the script can be started from any
 * working directory.
 */
const folder = path.join(import.meta.dirname, '../supabase/seed/clubs');
/**
 * The side of a picture in pixels. The field of 100 units is stretched to it, so one unit is 2.56
 * pixels.
 */
const SIZE = 256;

/**
 * Counts from zero: range(3) gives [0, 1, 2].
 */
const range = (count) => Array.from({ length: count }, (_, index) => index);

/* What the emblems are made of, on a field of 100 × 100 around its middle. */
const pine = (x, y, height, fill) =>
  range(3)
    .map((step) => {
      // The point y is near the foot of the tree, and smaller values lie higher. For y 34 and
      // height 62 the three tiers start at -28, -12.5 and 3; each is about 28 tall, so they
      // overlap without gaps.
      const top = y - height + (step * height) / 4;
      // Half the width of a tier: the path runs this far to the right, then twice as far back. The
      // share grows from 0.2 to 0.38 of the height, which makes the lowest tier the widest.
      const width = height * (0.2 + step * 0.09);
      return `<path fill="${fill}" d="M${x} ${top}l${width} ${height / 2.2}h${-2 * width}z"/>`;
    })
    .join('') + `<rect fill="${fill}" x="${x - 1.5}" y="${y - 6}" width="3" height="8"/>`;
/**
 * The dashed outer ring makes the knobs of the tyre. A dash and its gap take 0.393 of the radius
 * and the circumference is 6.283 of it, so sixteen knobs close the ring almost exactly; change
 * both factors together. Spokes are one line from the middle, turned by equal angles: nine stand
 * 40 degrees apart, and two form a single upright line.
 */
const wheel = (x, y, radius, color, spokes = 9) => `
  <g fill="none" stroke="${color}" transform="translate(${x} ${y})">
    <circle r="${radius}" stroke-width="${radius * 0.24}" stroke-dasharray="${radius * 0.26} ${radius * 0.133}"/>
    <circle r="${radius * 0.86}" stroke-width="${radius * 0.12}"/>
    ${range(spokes)
      .map(
        (n) =>
          `<path stroke-width="1.2" d="M0 0V${-radius * 0.8}" transform="rotate(${(360 / spokes) * n})"/>`,
      )
      .join('')}
    <circle r="${radius * 0.17}" fill="${color}"/>
  </g>`;
/**
 * Spreads the tops evenly from -60 to 60 and fills the area below them. Six tops stand 24 units
 * apart, at -60, -36, -12, 12, 36 and 60. The shape reaches past the visible edge at 50, so its
 * sides and bottom do not show. One emblem replaces the closing "V60z" to get a narrow band, so
 * that ending has to stay as it is.
 */
const hills = (color, ...tops) =>
  `<path fill="${color}" d="M-60 60V${tops[0]}${tops
    .slice(1)
    .map((top, index) => `L${-60 + ((index + 1) * 120) / (tops.length - 1)} ${top}`)
    .join('')}V60z"/>`;
/**
 * Each repeat is a crest and its mirrored trough, 30 units wide together, so four of them span the
 * 120 units from -60 to 60.
 */
const wave = (y, color, width = 5) =>
  `<path fill="none" stroke="${color}" stroke-width="${width}" d="M-60 ${y}${'q7.5 -9 15 0t15 0'.repeat(4)}"/>`;
const sun = (x, y, radius, color) => `<circle cx="${x}" cy="${y}" r="${radius}" fill="${color}"/>`;

/**
 * A key becomes the file name, and its value is a pair of background colour and emblem markup.
 * Later shapes cover earlier ones, so the order within an emblem matters: the sun precedes the
 * pines to stand behind them, and the swamp's ground follows the wheel to hide its lower part.
 */
const pictures = {
  'lesnaya-bratiya': [
    '#1F3B2C',
    sun(0, -8, 24, '#F2B705') +
      pine(-20, 30, 46, '#0E2018') +
      pine(0, 34, 62, '#2F6B48') +
      pine(21, 30, 42, '#0E2018'),
  ],
  'dva-takta': [
    '#E4572E',
    wheel(0, 0, 30, '#FFF4E6', 2) +
      '<path stroke="#FFF4E6" stroke-width="5" d="M-12 -14V14M12 -14V14"/>',
  ],
  'odin-bak': [
    '#17324D',
    '<path fill="#FFB627" d="M0 -34c15 20 23 30 23 42a23 23 0 0 1-46 0c0-12 8-22 23-42z"/><path fill="none" stroke="#17324D" stroke-width="4" stroke-linecap="round" d="M-12 9a12 12 0 0 0 11 12"/>',
  ],
  'korni-i-kamni': [
    '#4A4E57',
    hills('#2B2E35', 30, 2, 22, -12, 16, 6, 34) +
      '<g fill="#C9CED6"><path d="M-30 30l8 -20 18 -4 10 14 -4 12z"/><path fill="#8E96A3" d="M2 30l6 -14 16 -2 10 16z"/></g>' +
      sun(20, -22, 8, '#E4572E'),
  ],
  'severny-grunt': [
    '#0F4C5C',
    '<g fill="#FFFFFF"><path d="M0 -34L9 0H-9z"/><path fill="#E36414" d="M0 34L9 0H-9z"/></g><circle r="38" fill="none" stroke="#FFFFFF" stroke-width="3" stroke-dasharray="2 8"/>',
  ],
  'peschany-karier': [
    '#F4A259',
    hills('#D17B32', 0, 14, -6, 16, 4, 20) +
      hills('#8C4A1D', 30, 16, 28, 14, 32) +
      sun(-16, -20, 11, '#FFF1D6'),
  ],
  'gatchina-mx': [
    '#101820',
    '<g transform="skewX(-14)"><rect x="-30" y="-24" width="60" height="48" fill="#F2F2F2"/><g fill="#101820">' +
      range(12)
        .map(
          (n) =>
            `<rect x="${-30 + (n % 6) * 10}" y="${-24 + ((n % 2) + 2 * Math.floor(n / 6)) * 12}" width="10" height="12"/>`,
        )
        .join('') +
      '</g></g><path stroke="#E4572E" stroke-width="5" d="M-31 -34L-19 36"/>',
  ],
  'ladozhsky-bereg': [
    '#1B6CA8',
    sun(0, -4, 20, '#FFD166') +
      '<rect x="-60" y="4" width="120" height="60" fill="#0B3C5D"/>' +
      wave(14, '#8FD3F4') +
      wave(26, '#4FA3D1') +
      wave(38, '#2C7DA0'),
  ],
  'pervy-grunt': [
    '#5B3A8C',
    hills('#3A2161', 22, 16, 20, 14, 22) +
      '<path fill="none" stroke="#D7F2A1" stroke-width="5" stroke-linecap="round" d="M0 20V-8"/>' +
      '<path fill="#A7D948" d="M0 -6C-4 -24 -20 -28 -30 -24C-28 -10 -14 -2 0 -6z"/>' +
      '<path fill="#D7F2A1" d="M0 0C2 -16 16 -22 28 -18C26 -4 12 4 0 0z"/>',
  ],
  'luzhskie-peski': [
    '#2A9D8F',
    hills('#E9C46A', 18, 0, 20, 6, 26) +
      pine(-22, 16, 34, '#144D46') +
      pine(18, 14, 44, '#144D46') +
      hills('#F4A261', 36, 24, 34, 22, 38),
  ],
  bolotohod: [
    '#3A4A1F',
    '<g stroke="#A3B763" stroke-width="4" stroke-linecap="round">' +
      [-26, -17, 20, 29]
        .map(
          (x, n) =>
            `<path d="M${x} 20V${-14 - n * 4}"/><path stroke="#6B3E1D" stroke-width="7" d="M${x} ${-14 - n * 4}v10"/>`,
        )
        .join('') +
      '</g>' +
      wheel(1, 10, 17, '#E8EBD3') +
      '<rect x="-60" y="20" width="120" height="40" fill="#25300F"/>' +
      wave(21, '#5C7330', 4),
  ],
  'pskovsky-proselok': [
    '#6A994E',
    '<path fill="#F2E8CF" d="M-30 60C-20 20 22 14 4 -12H10C34 16 4 24 22 60z"/>' +
      sun(18, -22, 10, '#F2E8CF') +
      hills('#386641', -10, -16, -8, -14, -10).replace('V60z', 'V-4H-60z'),
  ],
  'dmitrovskie-gorki': [
    '#BC4749',
    hills('#7A1E2C', 20, -18, 14, -28, 20) +
      '<path fill="#FFFFFF" d="M0 -28m30 0l-9 13 5 -2 4 5 5 -6 5 3z" transform="translate(0 0)"/>' +
      hills('#F2E8CF', 38, 22, 36, 20, 38),
  ],
  'karelsky-kamen': [
    '#22333B',
    sun(0, 0, 34, '#EAE0D5') +
      '<g fill="none" stroke="#22333B" stroke-width="5" stroke-linecap="round" stroke-linejoin="round"><path d="M-4 22V4C-16 2 -24 -6 -24 -20M-22 -8L-14 -18M-13 0L-6 -10M4 22V4C16 2 24 -6 24 -20M22 -8L14 -18M13 0L6 -10"/></g>',
  ],
};

// Creates missing parent folders too, and does not fail when the folder is already there.
await mkdir(folder, { recursive: true });
const browser = await chromium.launch(await prepareBrowser());
try {
  // The window is as large as a picture, because the screenshot below takes the whole window and
  // not an element.
  const page = await browser.newPage({ viewport: { width: SIZE, height: SIZE } });
  for (const [name, [background, emblem]] of Object.entries(pictures)) {
    // The view box puts the point 0, 0 in the middle of the picture and cuts off what lies beyond
    // 50. The colour belongs to the body, since the emblems do not paint their whole field.
    await page.setContent(`<style>body { margin: 0; background: ${background} }</style>
      <svg width="${SIZE}" height="${SIZE}" viewBox="-50 -50 100 100">${emblem}</svg>`);
    await writeFile(
      path.join(folder, `${name}.jpg`),
      await page.screenshot({ type: 'jpeg', quality: 80 }),
    );
  }
} finally {
  // Nothing catches an error here: once the browser is closed, it leaves the module and ends the
  // script as failed.
  await browser.close();
}

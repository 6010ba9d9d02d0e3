// Draws the landscapes of the trial guides: `node scripts/drawGuidePictures.mjs`.
import { Buffer } from 'node:buffer';
import { mkdir } from 'node:fs/promises';
import path from 'node:path';

import sharp from 'sharp';

const folder = path.join(import.meta.dirname, '../supabase/seed/guides');
const [WIDTH, HEIGHT] = [1200, 900];

/* Sky from top to bottom, layers of land from far to near, their shape, and how many trees stand there. */
const SCENES = {
  pines: [['#f6c27a', '#d98455'], ['#8a6a5c', '#5d5148', '#3b3a35', '#1f2521'], 'hills', 0.9],
  lake: [['#cfe3ea', '#88b1c4'], ['#7f9fae', '#557886', '#2f4d52', '#182a2b'], 'hills', 0.6],
  ridge: [['#fbe3c0', '#e9a07b'], ['#b48a8c', '#84667a', '#544a62', '#2b2a3d'], 'peaks', 0.2],
  tundra: [['#dfe9f2', '#9fb6cf'], ['#a9b9c8', '#7d8f9b', '#6a7360', '#3d4432'], 'peaks', 0],
  dunes: [['#fdeecb', '#f0c98a'], ['#e3b679', '#cf9a5d', '#a87443', '#5e4128'], 'dunes', 0.25],
  dusk: [['#3e4a72', '#d9795d'], ['#5a4a66', '#41395a', '#2a2843', '#14162a'], 'hills', 0.8],
  steppe: [['#bfe0ee', '#eaf1d6'], ['#a8bf8b', '#86a062', '#5f7c43', '#35491f'], 'dunes', 0.1],
  autumn: [['#e8eef0', '#c5d3d6'], ['#b98d58', '#a9652f', '#7b4324', '#3a2618'], 'hills', 1],
};

let seed = 7;
/** The same pictures each time. */
const chance = () => (seed = (seed * 16807) % 2147483647) / 2147483647;

function skyline(shape, layer) {
  const height = { peaks: 150 - layer * 35, dunes: 50, hills: 70 }[shape];
  const waves = [1 + chance() * 1.5, 2.5 + chance() * 2, 6 + chance() * 3];
  const shifts = waves.map(() => chance() * 6);
  return (x) => {
    const wave = (index, stretch = 1) =>
      Math.sin((x / WIDTH) * Math.PI * waves[index] * stretch + shifts[index]);
    const rise =
      shape === 'peaks'
        ? 1 - 1.6 * Math.abs(wave(0, 1.4)) + wave(2, 2) * 0.12
        : wave(0) * 0.55 + wave(1) * 0.3 + (shape === 'dunes' ? 0 : wave(2) * 0.15);
    return 380 + layer * 125 - rise * height;
  };
}

function tree(x, ground, height, color) {
  const width = height * 0.32;
  const branches = [0, 1, 2].map((step) => {
    const half = width * (0.55 + step * 0.22);
    const foot = ground - height * (0.62 - step * 0.3);
    const top = ground - height * (1.05 - step * 0.25);
    return `<path d="M${x - half} ${foot}L${x} ${top}L${x + half} ${foot}Z" fill="${color}"/>`;
  });
  const trunk = `<rect x="${x - 1.5}" y="${ground - height * 0.1}" width="3" height="${height * 0.14}" fill="${color}"/>`;
  return branches.join('') + trunk;
}

function land(color, layer, shape, trees) {
  const line = skyline(shape, layer);
  let outline = `M0 ${HEIGHT}`;
  for (let x = 0; x <= WIDTH; x += 8) outline += `L${x} ${line(x).toFixed(1)}`;
  let drawing = `<path d="${outline}L${WIDTH} ${HEIGHT}Z" fill="${color}"/>`;
  const count = layer === 0 ? 0 : trees * (60 - layer * 10);
  for (let number = 0; number < count; number += 1) {
    const x = chance() * WIDTH;
    drawing += tree(x, line(x) + 6, (14 + chance() * 22) * (1 + layer * 0.9), color);
  }
  return drawing;
}

await mkdir(folder, { recursive: true });
for (const [name, [[top, bottom], layers, shape, trees]] of Object.entries(SCENES)) {
  const sun = `<circle cx="${250 + chance() * 700}" cy="${190 + chance() * 120}" r="56" fill="#fff" opacity=".75"/>`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}">
    <linearGradient id="sky" x2="0" y2="1"><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient>
    <rect width="${WIDTH}" height="${HEIGHT}" fill="url(#sky)"/>${sun}
    ${layers.map((color, layer) => land(color, layer, shape, trees)).join('')}</svg>`;
  await sharp(Buffer.from(drawing))
    .jpeg({ quality: 72, mozjpeg: true })
    .toFile(path.join(folder, `${name}.jpg`));
}

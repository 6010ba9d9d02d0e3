// Draws what the trial listings show: `node scripts/drawListingPictures.mjs`.
import { Buffer } from 'node:buffer';
import { mkdir } from 'node:fs/promises';
import path from 'node:path';

import sharp from 'sharp';

const folder = path.join(import.meta.dirname, '../supabase/seed/classifieds');
const SIZE = 800;

const range = (count) => Array.from({ length: count }, (_, index) => index);
const turned = (count, draw) =>
  range(count)
    .map((n) => `<g transform="rotate(${(360 / count) * n})">${draw}</g>`)
    .join('');

/* Each picture is drawn on a field of 800 × 800: a wall, a floor, and the thing on it. */

const tyre = (radius) => `
  ${turned(36, `<rect x="-7" y="${-radius - 8}" width="14" height="18" rx="3" fill="#17181A"/>`)}
  <circle r="${radius - 14}" fill="none" stroke="#232528" stroke-width="30"/>`;
const wheel = (x, y, radius, rim) => `
  <g transform="translate(${x} ${y})">${tyre(radius)}
    <circle r="${radius - 32}" fill="none" stroke="${rim}" stroke-width="7"/>
    ${turned(18, `<path stroke="#C9CED6" stroke-width="2" d="M4 0L0 ${34 - radius}"/>`)}
    <circle r="${radius * 0.34}" fill="none" stroke="#9AA1AB" stroke-width="5"/>
    <circle r="14" fill="#5B616B"/>
  </g>`;

const motorcycle = (color, trim) => `
  ${wheel(205, 545, 122, trim)}${wheel(606, 545, 128, trim)}
  <path stroke="#8D949E" stroke-width="22" stroke-linecap="round" d="M205 545L392 512"/>
  <path stroke="#C7A13A" stroke-width="18" stroke-linecap="round" d="M606 545L556 372"/>
  <path stroke="#3A3D43" stroke-width="26" stroke-linecap="round" d="M564 400L518 248"/>
  <path fill="none" stroke="#44484F" stroke-width="16" stroke-linejoin="round" d="M516 290L372 330L352 500L470 556L520 420z"/>
  <path fill="#6B717B" d="M386 424l92-22 34 58-16 74-86 18-44-40z"/>
  <path fill="#8D949E" d="M416 352l60-10 16 66-66 16z"/>
  <path stroke="#5B616B" stroke-width="4" d="M418 368l64-10M421 384l64-10M424 400l64-10"/>
  <circle cx="420" cy="502" r="34" fill="#4B5058"/><circle cx="420" cy="502" r="20" fill="#7B828C"/>
  <path fill="none" stroke="#A9AFB8" stroke-width="20" stroke-linecap="round" d="M488 398c46 26 30 96-30 84l-96-54-70-24"/>
  <path stroke="#D5D9DF" stroke-width="34" stroke-linecap="round" d="M292 404L196 372"/>
  <path fill="#1D1F22" d="M150 316c60-20 150-14 262-2l30 22-30 26-170 4z"/>
  <path fill="${color}" d="M96 290c70 8 120 26 178 66l76 6-14 50-92-20c-60-50-100-70-148-102z"/>
  <path fill="${color}" d="M390 312l92-42 50 10 26 62-72 116-50-22-12-72-46-20z"/>
  <path fill="${trim}" d="M426 330l78-34 22 40-54 66-14-44z"/>
  <path fill="${color}" d="M474 392c40-42 120-60 206-6-70-10-120 4-176 34z"/>
  <path fill="#F4F5F7" d="M512 236l42 10 10 78-40 8z"/>
  <path fill="none" stroke="#23262A" stroke-width="14" stroke-linecap="round" d="M520 248l-18-42-46-10"/>
  <path stroke="${color}" stroke-width="16" stroke-linecap="round" d="M470 198l-16 24"/>`;

const helmet = (color, trim) => `
  <path fill="${color}" d="M214 470c-24-170 70-262 204-258 122 4 190 84 190 190l-8 60-176-8-40 88-150 26z"/>
  <path fill="#15171A" d="M404 352l196-4 4 92-154 8c-34-14-50-50-46-96z"/>
  <path fill="#3F88C5" opacity=".8" d="M430 370l160-4 2 56-128 6c-20-12-34-30-34-58z"/>
  <path fill="${trim}" d="M330 208c70-60 230-66 344 4l-18 32c-100-34-190-30-290 12z"/>
  <path fill="${trim}" d="M390 540l44-88 188 14 46 60-70 56-150 12z"/>
  <path stroke="#15171A" stroke-width="10" stroke-linecap="round" d="M520 520l80-6M516 546l80-6"/>
  <path fill="none" stroke="${trim}" stroke-width="20" d="M236 400c40-80 90-110 160-124"/>`;

const boots = (color, trim) =>
  [
    [0, 1],
    [196, 0.96],
  ]
    .map(
      ([x, scale]) => `<g transform="translate(${x} ${(1 - scale) * 620}) scale(${scale})">
  <path fill="${color}" d="M196 170l150-12 22 270c60 34 112 50 126 110l-4 62H180l-12-60z"/>
  <path fill="#15171A" d="M172 588h326v34H176z"/>
  <path fill="${trim}" d="M208 200l120-8 10 120-124 10zM350 440l110 66-6 40-130-30z"/>
  ${[230, 310, 390, 470].map((y) => `<path stroke="#15171A" stroke-width="16" d="M196 ${y + 10}l176-16"/><rect x="318" y="${y - 18}" width="34" height="28" rx="5" fill="#D5D9DF"/>`).join('')}
  </g>`,
    )
    .join('');

const jersey = (color, trim) => `
  <path fill="${color}" d="M290 190l110 34 110-34 160 110-56 120-76-34v240H262V386l-76 34-56-120z"/>
  <path fill="#15171A" d="M300 188l100 32 100-32-40 62H340z"/>
  <path fill="${trim}" d="M262 420l276-90v70L262 490zM262 520l276-90v40L262 560z"/>
  <path fill="${trim}" d="M130 300l60-42-2 160zM670 300l-60-42 2 160z" opacity=".8"/>`;

const goggles = (color, trim) => `
  <path fill="none" stroke="${trim}" stroke-width="54" d="M90 360c60 60 560 60 620 0"/>
  <path fill="${color}" d="M190 310c120-50 300-50 420 0 40 60 20 170-50 200-60 20-90-10-124-50-20-20-52-20-72 0-34 40-64 70-124 50-70-30-90-140-50-200z"/>
  <path fill="#2B59C3" d="M222 336c110-36 246-36 356 0 22 50 4 118-40 136-34 10-56-14-84-44-34-30-74-30-108 0-28 30-50 54-84 44-44-18-62-86-40-136z"/>
  <path fill="#FFFFFF" opacity=".35" d="M250 350l90-18-70 110c-20-20-30-60-20-92z"/>`;

const tyreAlone = () => `<g transform="translate(400 410) scale(1.75)">${tyre(122)}
  <circle r="86" fill="none" stroke="#3A3D43" stroke-width="6"/></g>`;

const exhaust = () => `
  <path fill="none" stroke="#C7A13A" stroke-width="44" stroke-linecap="round" d="M150 560c-40-120 60-190 150-150"/>
  <path fill="#B8BEC7" d="M280 370c80-10 130 0 190-30l60 84c-70 50-150 60-230 40z"/>
  <path fill="#2B2E33" d="M470 330l170-120 66 90-172 126z"/>
  <path stroke="#E8EBEF" stroke-width="12" d="M500 322l60 86M610 244l60 86"/>
  <circle cx="674" cy="254" r="24" fill="#0F1012"/>`;

const sprocket = (color) => `<g transform="translate(400 410)">
  ${turned(30, '<path fill="' + color + '" d="M-15 -196L0 -232L15 -196z"/>')}
  <circle r="180" fill="none" stroke="${color}" stroke-width="44"/>
  <circle r="82" fill="none" stroke="${color}" stroke-width="40"/>
  ${turned(6, `<path stroke="${color}" stroke-width="26" d="M0 -90V-170"/><circle cy="-84" r="10" fill="#1D1F22"/>`)}</g>`;

const fork = () =>
  [300, 500]
    .map(
      (x) => `<g transform="rotate(6 ${x} 400)">
  <rect x="${x - 30}" y="130" width="60" height="280" rx="14" fill="#2B2E33"/>
  <rect x="${x - 20}" y="400" width="40" height="190" fill="#D9A441"/>
  <path fill="#8D949E" d="M${x - 32} 580h64v50l-20 34h-30l-14-34z"/>
  <circle cx="${x}" cy="634" r="13" fill="#2B2E33"/>
  <path stroke="#FF4500" stroke-width="12" d="M${x - 30} 190h60"/><rect x="${x - 14}" y="112" width="28" height="22" fill="#FF4500"/></g>`,
    )
    .join('');

const piston = () => `
  <path fill="#C9CED6" d="M240 200h320v210H240z"/><path fill="#E8EBEF" d="M240 186h320v30H240z"/>
  <path stroke="#5B616B" stroke-width="12" d="M240 246h320M240 278h320"/>
  <circle cx="400" cy="360" r="40" fill="#5B616B"/>
  <path fill="#8D949E" d="M372 370h56l22 210h-100z"/>
  <circle cx="400" cy="610" r="70" fill="#8D949E"/><circle cx="400" cy="610" r="38" fill="#2B2E33"/>`;

const spanners = () =>
  range(5)
    .map(
      (n) => `<g transform="translate(${190 + n * 106} ${250 + n * 14}) scale(${1 - n * 0.08})">
  <rect x="-16" y="20" width="32" height="290" rx="12" fill="#AEB4BD"/>
  <path fill="#AEB4BD" d="M-44 -30l24-34v50h40v-50l24 34-12 60h-64z"/>
  <circle cy="326" r="36" fill="none" stroke="#AEB4BD" stroke-width="22"/></g>`,
    )
    .join('');

const stand = (color) => `
  <path fill="${color}" d="M230 250h340l20 40H210z"/>
  <path stroke="${color}" stroke-width="30" stroke-linecap="round" d="M270 300L190 630M530 300l80 330M236 470h328"/>
  <path stroke="#15171A" stroke-width="34" stroke-linecap="round" d="M160 640h90M550 640h90"/>`;

const lamp = () => `
  <path fill="#F4F5F7" d="M260 180h280l40 190-80 250H300l-80-250z"/>
  <circle cx="400" cy="330" r="100" fill="#23262A"/><circle cx="400" cy="330" r="82" fill="#FFE08A"/>
  <path fill="#FFFFFF" opacity=".7" d="M340 300c14-34 50-48 84-42l-60 100c-18-14-28-34-24-58z"/>
  <path fill="#FF4500" d="M420 470l-70 84h40l-14 60 74-88h-42z"/>`;

const handguards = (color) => `
  <path fill="none" stroke="#8D949E" stroke-width="24" stroke-linecap="round" d="M120 420L270 400l70-60h120l70 60 150 20"/>
  <path stroke="#15171A" stroke-width="40" stroke-linecap="round" d="M110 422l110-14M690 422l-110-14"/>
  <path fill="${color}" d="M80 350c70-50 150-40 190 10l-20 110c-60 20-130 10-170-30zM720 350c-70-50-150-40-190 10l20 110c60 20 130 10 170-30z"/>
  <rect x="344" y="318" width="112" height="44" rx="14" fill="${color}"/>`;

const ORANGE = '#FF5A1F';
const pictures = {
  'bike-orange': ['#39424E', motorcycle(ORANGE, '#20242A')],
  'bike-blue': ['#4B4038', motorcycle('#2B6BE4', '#F4F5F7')],
  'bike-red': ['#3A4A45', motorcycle('#E0262D', '#F4F5F7')],
  'bike-green': ['#47404F', motorcycle('#3BA935', '#15171A')],
  'bike-white': ['#2F4858', motorcycle('#F1F3F5', '#2B6BE4')],
  'bike-yellow': ['#35495E', motorcycle('#F6C915', '#20242A')],
  helmet: ['#5A4A42', helmet('#F4F5F7', ORANGE)],
  'helmet-blue': ['#454B57', helmet('#1F4E9E', '#F6C915')],
  boots: ['#4A5748', boots('#F1F3F5', ORANGE)],
  'boots-black': ['#6A5545', boots('#34383E', '#E0262D')],
  jersey: ['#3D4C5C', jersey('#E0262D', '#F4F5F7')],
  goggles: ['#57504A', goggles('#23262A', ORANGE)],
  tyre: ['#7A6A58', tyreAlone()],
  exhaust: ['#40505A', exhaust()],
  sprocket: ['#454B57', sprocket(ORANGE)],
  fork: ['#4D5B66', fork()],
  piston: ['#5C4740', piston()],
  spanners: ['#8A3B2A', spanners()],
  stand: ['#4A5748', stand('#2B6BE4')],
  lamp: ['#37414D', lamp()],
  handguards: ['#58606A', handguards(ORANGE)],
};

await mkdir(folder, { recursive: true });
for (const [name, [wall, thing]] of Object.entries(pictures)) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${SIZE} ${SIZE}" width="${SIZE}" height="${SIZE}">
    <defs>
      <radialGradient id="light" cx=".5" cy=".35" r=".75">
        <stop stop-color="#FFFFFF" stop-opacity=".3"/><stop offset="1" stop-color="#000000" stop-opacity=".3"/>
      </radialGradient>
      <radialGradient id="shadow"><stop stop-color="#000000" stop-opacity=".5"/><stop offset="1" stop-opacity="0"/></radialGradient>
    </defs>
    <rect width="800" height="800" fill="${wall}"/>
    <rect y="600" width="800" height="200" fill="#000000" opacity=".22"/>
    <rect width="800" height="800" fill="url(#light)"/>
    <ellipse cx="400" cy="672" rx="350" ry="44" fill="url(#shadow)"/>
    ${thing}
  </svg>`;
  await sharp(Buffer.from(svg))
    .jpeg({ quality: 78, mozjpeg: true })
    .toFile(path.join(folder, `${name}.jpg`));
}

import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { gzipSync } from 'node:zlib';

import { packTiles } from './pack';
import { readShapes } from './source';
import { buildTiles } from './tiles';

/*
 * Makes the offline base map of the web build from the files in `assets/basemap/source` and the
 * towns in `assets/search/source`:
 *
 *     npx tsx scripts/buildBasemap
 */

const OUTPUT = path.join(__dirname, '../../assets/basemap');

/** The rest of the world, coarse, for whoever zooms out: land and lakes without borders. */
function world(): string {
  const features = readShapes('world')
    .filter(({ kind }) => kind !== 'border')
    .map(({ kind, lines }) => ({
      type: 'Feature',
      properties: { kind },
      geometry: { type: 'Polygon', coordinates: lines },
    }));
  return JSON.stringify({ type: 'FeatureCollection', features });
}

const tiles = buildTiles();
const bytes = gzipSync(packTiles(tiles), { level: 9 });
writeFileSync(path.join(OUTPUT, 'tiles.bin'), bytes);
writeFileSync(path.join(OUTPUT, 'world.geojson'), world());
console.log(`${tiles.size} tiles, ${(bytes.length / 1e6).toFixed(1)} MB`);

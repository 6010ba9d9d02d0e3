import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { gzipSync } from 'node:zlib';

import { readShapes } from './source';
import { buildTiles } from './tiles';

/*
 * Makes the offline base map of the web build from the files in `assets/basemap/source` and the
 * towns in `assets/search/source`:
 *
 *     npx tsx scripts/buildBasemap
 */

const OUTPUT = path.join(__dirname, '../../public/basemap');

/** All tiles in one file: the length of its table, the table, then the tiles one after another. */
function pack(tiles: ReadonlyMap<string, Uint8Array>): Buffer {
  const table: Record<string, [offset: number, length: number]> = {};
  let offset = 0;
  for (const [name, { length }] of tiles) {
    table[name] = [offset, length];
    offset += length;
  }
  const tableBytes = Buffer.from(JSON.stringify(table));
  const size = Buffer.alloc(4);
  size.writeUInt32LE(tableBytes.length);
  return gzipSync(Buffer.concat([size, tableBytes, ...tiles.values()]), { level: 9 });
}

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
const bytes = pack(tiles);
mkdirSync(OUTPUT, { recursive: true });
writeFileSync(path.join(OUTPUT, 'tiles.bin'), bytes);
writeFileSync(path.join(OUTPUT, 'world.json'), world());
console.log(`${tiles.size} tiles, ${(bytes.length / 1e6).toFixed(1)} MB`);

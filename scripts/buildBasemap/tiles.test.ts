/*
 * Builds and packs the tiles anew and compares them with the unpacked file that ships, so a change
 * of the sources without a new build fails.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { gunzipSync } from 'node:zlib';

import { packTiles } from './pack';
import { buildTiles } from './tiles';

test('the map that ships is made of the sources as they are now', () => {
  const shipped = path.join(__dirname, '../../assets/basemap/tiles.bin');
  const isCurrent = packTiles(buildTiles()).equals(gunzipSync(readFileSync(shipped)));
  // Otherwise run `npx tsx scripts/buildBasemap`.
  expect(isCurrent).toBe(true);
});

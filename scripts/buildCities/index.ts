import { writeFileSync } from 'node:fs';
import path from 'node:path';

import sqlite3InitModule from '@sqlite.org/sqlite-wasm';

import { checkRows } from './check';
import { cityDatabase } from './database';
import { cityRows } from './rows';
import { readPlaces, readRegions } from './source';

/*
 * Makes the town database of the search from the tables in `assets/search/source`:
 *
 *     npx tsx scripts/buildCities
 *
 * A phone keeps the copy that it has. Data that riders shall get with an update needs a new name,
 * in `lib/search/cityDatabase.ts`.
 */
async function main(): Promise<void> {
  const rows = cityRows(readRegions(), readPlaces());
  checkRows(rows);
  const bytes = cityDatabase(await sqlite3InitModule(), rows);
  writeFileSync(path.join(__dirname, '../../assets/search/cities-v2.db'), bytes);
  console.log(`${rows.length} towns and regions, ${(bytes.length / 1e6).toFixed(1)} MB`);
}

main().catch((error: unknown) => {
  console.error(error);
  process.exitCode = 1;
});

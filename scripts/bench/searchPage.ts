/*
 * Fetches the town database, opens it with the WebAssembly engine and measures the search over it.
 */
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';

import { measureSearch } from './search';
import { searchDatabase } from './searchDatabase';

/* What `search.page.ts` runs in the browser. */

async function measure() {
  const file = await fetch('cities.db');
  const bytes = new Uint8Array(await file.arrayBuffer());
  return measureSearch(searchDatabase(await sqlite3InitModule(), bytes));
}

// The promise is published unawaited, so the property appears at once and a failure reaches
// whoever awaits it.
Object.assign(globalThis, { figures: measure() });

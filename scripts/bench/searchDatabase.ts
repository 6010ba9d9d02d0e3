/*
 * Opens the bytes of a database file as an in-memory SQLite database and hands it out as the
 * reader that the search expects.
 */
import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm';

import type { SqlValue } from '@/lib/platform/sqlite';
import { selectRows } from '@/lib/platform/sqliteStatements';
import type { CityReader } from '@/lib/search/cityIndex';

/** The town database in memory, in Node as in the browser. */
export function searchDatabase(sqlite3: Sqlite3Static, bytes: Uint8Array): CityReader {
  const { capi, wasm, oo1 } = sqlite3;
  const database = new oo1.DB(':memory:');
  // SQLite can read only from the WebAssembly heap, so the bytes are copied there. The flag passes
  // ownership of that memory to SQLite, which is why nothing here frees it.
  const memory = wasm.allocFromTypedArray(bytes);
  const { SQLITE_DESERIALIZE_FREEONCLOSE: flags } = capi;
  database.checkRc(
    capi.sqlite3_deserialize(database, 'main', memory, bytes.length, bytes.length, flags),
  );
  return {
    getAllAsync: async <Row>(sql: string, params?: readonly SqlValue[]) =>
      selectRows(database, sql, params) as Row[],
  };
}

/*
 * Fills an SQLite database in memory and returns it as the bytes of a file. Each row goes into the
 * table and, under the same id, into the full-text index, and its words into a list of their own.
 * The order of the rows shapes the bytes as well.
 */
import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm';

import type { CityRow } from './rows';

/**
 * With empty `content` the index keeps no texts: a hit gives only a rowid, which leads to the row
 * in `cities`.
 */
const SCHEMA = `
  CREATE TABLE cities (
    id INTEGER PRIMARY KEY,
    payload TEXT NOT NULL,
    region_id INTEGER REFERENCES cities (id),
    title TEXT NOT NULL,
    population INTEGER NOT NULL
  );
  CREATE VIRTUAL TABLE city_fts USING fts5 (
    names, further, content = '', prefix = '2 3', tokenize = 'unicode61 remove_diacritics 0'
  );
  CREATE TABLE city_words (term TEXT PRIMARY KEY) WITHOUT ROWID;
`;

/** The bytes of the database file: the same rows always give the same bytes. */
export function cityDatabase(sqlite3: Sqlite3Static, rows: CityRow[]): Uint8Array {
  const db = new sqlite3.oo1.DB(':memory:');
  try {
    db.exec(SCHEMA);
    db.transaction(() => {
      const city = db.prepare('INSERT INTO cities VALUES (?, ?, ?, ?, ?)');
      const index = db.prepare('INSERT INTO city_fts (rowid, names, further) VALUES (?, ?, ?)');
      const word = db.prepare('INSERT OR IGNORE INTO city_words VALUES (?)');
      for (const row of rows) {
        const payload = JSON.stringify(row.payload);
        city.bind([row.id, payload, row.regionId, row.title, row.population]).stepReset();
        index.bind([row.id, row.names, row.further]).stepReset();
        for (const term of `${row.names} ${row.further}`.split(' ')) word.bind([term]).stepReset();
      }
      for (const statement of [city, index, word]) statement.finalize();
    });
    // Merges the index into one piece, then rewrites the file compactly. `VACUUM` can't run inside
    // a transaction, so both wait for its end.
    db.exec("INSERT INTO city_fts (city_fts) VALUES ('optimize')");
    db.exec('VACUUM');
    return sqlite3.capi.sqlite3_js_db_export(db);
  } finally {
    db.close();
  }
}

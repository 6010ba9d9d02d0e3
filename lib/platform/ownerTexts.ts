import { openDatabaseSync } from 'expo-sqlite';

import type { OwnerTexts } from './ownerTexts.types';

export type * from './ownerTexts.types';

/** Opened at the first use. The table is one that earlier versions of the app have filled. */
export function ownerTexts(database: string, table: string): OwnerTexts {
  let opened: ReturnType<typeof openDatabaseSync> | undefined;
  function open() {
    if (opened) return opened;
    const handle = openDatabaseSync(database);
    handle.execSync(
      `PRAGMA journal_mode=WAL;
       CREATE TABLE IF NOT EXISTS ${table} (owner TEXT PRIMARY KEY, payload TEXT NOT NULL);`,
    );
    opened = handle;
    return handle;
  }
  return {
    read: (owner) =>
      open().getFirstSync<{ payload: string }>(`SELECT payload FROM ${table} WHERE owner = ?`, [
        owner,
      ])?.payload ?? null,
    write(owner, text) {
      open().runSync(`INSERT OR REPLACE INTO ${table} (owner, payload) VALUES (?, ?)`, [
        owner,
        text,
      ]);
    },
    remove(owner) {
      open().runSync(`DELETE FROM ${table} WHERE owner = ?`, [owner]);
    },
  };
}

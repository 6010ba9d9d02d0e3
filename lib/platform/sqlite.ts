import * as SQLite from 'expo-sqlite';

import type { SqlConnection, SqlDatabase, SqlValue } from './sqlite.types';
import { withTransactions } from './sqliteTransactions';

export type * from './sqlite.types';

function connectionTo(database: SQLite.SQLiteDatabase): SqlConnection {
  const bound = (params: readonly SqlValue[] = []) => [...params];
  return {
    execAsync: (sql) => database.execAsync(sql),
    runAsync: (sql, params) => database.runAsync(sql, bound(params)),
    getFirstAsync: (sql, params) => database.getFirstAsync(sql, bound(params)),
    getAllAsync: (sql, params) => database.getAllAsync(sql, bound(params)),
    closeAsync: () => database.closeAsync(),
  };
}

const open = new Map<string, Promise<SqlDatabase>>();

/** Callers that ask for one name share one handle: its turns are what makes transactions exclusive. */
export function openDatabase(name: string): Promise<SqlDatabase> {
  const known = open.get(name);
  if (known) return known;
  const opening = SQLite.openDatabaseAsync(name).then((connection) => {
    const database = withTransactions(connectionTo(connection));
    return {
      ...database,
      async closeAsync() {
        open.delete(name);
        await database.closeAsync();
      },
    };
  });
  open.set(name, opening);
  opening.catch(() => open.delete(name));
  return opening;
}

/** Opens a database that ships with the app, copied into place when it is absent. */
export async function openAssetDatabase(name: string, asset: number): Promise<SqlDatabase> {
  await SQLite.importDatabaseFromAssetAsync(name, { assetId: asset });
  return openDatabase(name);
}

import * as SQLite from 'expo-sqlite';

import type { SqlDatabase, SqlHandle, SqlValue } from './sqlite.types';

export type { SqlDatabase, SqlHandle, SqlRunResult, SqlValue } from './sqlite.types';

function handleOf(database: SQLite.SQLiteDatabase): SqlHandle {
  const bound = (params: readonly SqlValue[] = []) => [...params];
  return {
    execAsync: (sql) => database.execAsync(sql),
    runAsync: (sql, params) => database.runAsync(sql, bound(params)),
    getFirstAsync: (sql, params) => database.getFirstAsync(sql, bound(params)),
    getAllAsync: (sql, params) => database.getAllAsync(sql, bound(params)),
  };
}

function databaseOf(database: SQLite.SQLiteDatabase): SqlDatabase {
  return {
    ...handleOf(database),
    async withExclusiveTransactionAsync<Result>(
      task: (transaction: SqlHandle) => Promise<Result>,
    ): Promise<Result> {
      let result!: Result;
      await database.withExclusiveTransactionAsync(async (transaction) => {
        result = await task(handleOf(transaction));
      });
      return result;
    },
    closeAsync: () => database.closeAsync(),
  };
}

export async function openDatabase(name: string): Promise<SqlDatabase> {
  return databaseOf(await SQLite.openDatabaseAsync(name));
}

/** Opens a read-only database that ships with the app, copied into place when it is absent. */
export async function openAssetDatabase(name: string, asset: number): Promise<SqlDatabase> {
  await SQLite.importDatabaseFromAssetAsync(name, { assetId: asset });
  return databaseOf(await SQLite.openDatabaseAsync(name));
}

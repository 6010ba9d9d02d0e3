import { Asset } from 'expo-asset';
import { File } from 'expo-file-system';
import * as SQLite from 'expo-sqlite';

import type { SqlConnection, SqlDatabase, SqlValue } from './sqlite.types';
import { openOnce } from './sqliteHandles';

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

/** In the folder of all databases, unless it needs one of its own. */
export function openDatabase(name: string, folder?: string): Promise<SqlDatabase> {
  return openOnce(name, async () =>
    connectionTo(await SQLite.openDatabaseAsync(name, undefined, folder)),
  );
}

/** Puts the file into place in one step: a copy that is cut short must not pass for the database. */
async function copyAsset(asset: number, target: File): Promise<void> {
  const { localUri } = await Asset.fromModule(asset).downloadAsync();
  if (!localUri) throw new Error(`The asset for ${target.name} is missing`);
  target.parentDirectory.create({ intermediates: true, idempotent: true });
  const copy = new File(`${target.uri}.part`);
  await new File(localUri).copy(copy, { overwrite: true });
  await copy.move(target);
}

/**
 * Opens a read-only database that ships with the app. A new version of the data needs a new name:
 * the copy of an earlier version stays in place.
 */
export async function openAssetDatabase(name: string, asset: number): Promise<SqlDatabase> {
  const target = new File(`file://${SQLite.defaultDatabaseDirectory}/${name}`);
  if (!target.exists) await copyAsset(asset, target);
  const database = await openDatabase(name);
  await database.execAsync('PRAGMA query_only = ON');
  return database;
}

import { openDatabase, type SqlDatabase } from '@/lib/platform/sqlite';

/**
 * The way to one of the app's own databases: the first call opens it and brings its tables up to
 * date, all calls answer the same handle, which stays open. After a failure the next call begins
 * anew.
 */
export function preparedDatabase(
  name: string,
  prepare: (database: SqlDatabase) => Promise<unknown>,
): () => Promise<SqlDatabase> {
  let opening: Promise<SqlDatabase> | null = null;

  async function open(): Promise<SqlDatabase> {
    const database = await openDatabase(name);
    try {
      await prepare(database);
      return database;
    } catch (error) {
      await database.closeAsync().catch(() => undefined);
      throw error;
    }
  }

  return () =>
    (opening ??= open().catch((error: unknown) => {
      opening = null;
      throw error;
    }));
}

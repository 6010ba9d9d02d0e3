import './importMetaUrl';

import sqliteModule, {
  type Database,
  type SAHPoolUtil,
  type Sqlite3Static,
} from '@sqlite.org/sqlite-wasm';
import engineUrl from '@sqlite.org/sqlite-wasm/sqlite3.wasm';

import { DatabaseAccessError } from './databaseProblem';
import type { SqliteAnswer, SqliteCallName, SqliteCalls, SqliteRequest } from './sqliteProtocol';
import { runStatement, selectRows } from './sqliteStatements';

/** The package's own types leave out the settings. */
const startSqlite = sqliteModule as (settings: {
  locateFile: () => string;
}) => Promise<Sqlite3Static>;

/**
 * Holds the databases of the web build, in files that belong to this origin and survive reloads.
 * The page starts this worker only once it has them for itself.
 */
const POOL_FOLDER = 'velq-databases';

/** Known to workers only, so the types of pages lack it. */
interface SyncFileHandle extends FileSystemFileHandle {
  createSyncAccessHandle(): Promise<{ close(): void }>;
}

/** A database and its journal take a file each. */
const POOL_FILES = 32;

/**
 * A reloaded page may find the files still held by the worker of the page before it, for seconds on
 * a busy machine.
 */
const TAKEOVER_MS = 10_000;

async function retry<Result>(attempt: () => Promise<Result>): Promise<Result> {
  const deadline = Date.now() + TAKEOVER_MS;
  for (;;) {
    try {
      return await attempt();
    } catch (error) {
      if (Date.now() > deadline) throw error;
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  }
}

/**
 * When the library can't open one of the pool's files, it deletes them all, and with them every
 * ride that isn't uploaded yet. So it only starts once each file is free, and a file held open
 * among them makes the browser refuse to delete the folder.
 */
async function guardPool(): Promise<void> {
  let folder = await navigator.storage.getDirectory();
  for (const name of [POOL_FOLDER, '.opaque']) {
    folder = await folder.getDirectoryHandle(name, { create: true });
  }
  const checks: Promise<void>[] = [];
  for await (const entry of folder.values()) {
    if (entry.kind !== 'file') continue;
    const file = entry as SyncFileHandle;
    checks.push(retry(async () => (await file.createSyncAccessHandle()).close()));
  }
  await Promise.all(checks);

  const guard = await folder.getDirectoryHandle('guard', { create: true });
  const held = (await guard.getFileHandle('held', { create: true })) as SyncFileHandle;
  await retry(() => held.createSyncAccessHandle());
}

async function openPool(): Promise<SAHPoolUtil> {
  const sqlite = await startSqlite({ locateFile: () => engineUrl }).catch((error: unknown) => {
    console.error('The database engine has not loaded:', error);
    throw new DatabaseAccessError('unloaded');
  });
  await guardPool();
  const pool = await sqlite.installOpfsSAHPoolVfs({
    directory: POOL_FOLDER,
    initialCapacity: POOL_FILES,
  });
  await pool.reserveMinimumCapacity(POOL_FILES);
  return pool;
}

const pool = openPool().catch((error: unknown) => {
  if (error instanceof DatabaseAccessError) throw error;
  console.error('The databases of this page are unavailable:', error);
  throw new DatabaseAccessError('unsupported');
});
const databases = new Map<string, Database>();

function databaseOf(name: string): Database {
  const database = databases.get(name);
  if (!database) throw new Error(`The database "${name}" is closed`);
  return database;
}

async function open(name: string, file = `/${name}`): Promise<void> {
  const { OpfsSAHPoolDb } = await pool;
  databases.get(name)?.close();
  const database = new OpfsSAHPoolDb(file);
  // Making and deleting a journal for each write takes five times as long as emptying it.
  database.exec('PRAGMA journal_mode = TRUNCATE');
  databases.set(name, database);
}

async function openAsset(name: string, url: string): Promise<void> {
  const files = await pool;
  // The address carries a hash of the content.
  const folder = `/assets/${name}/`;
  const file = folder + url.slice(url.lastIndexOf('/') + 1);
  const stored = files.getFileNames();
  if (!stored.includes(file)) {
    const response = await fetch(url);
    if (!response.ok) throw new Error(`${url}: ${response.status}`);
    await files.importDb(file, await response.arrayBuffer());
    for (const old of stored) if (old.startsWith(folder)) files.unlink(old);
  }
  await open(name, file);
  databaseOf(name).exec('PRAGMA query_only = ON');
}

const calls: {
  [Name in SqliteCallName]: (
    ...values: SqliteCalls[Name]['arguments']
  ) => SqliteCalls[Name]['result'] | Promise<SqliteCalls[Name]['result']>;
} = {
  open: (name) => open(name),
  openAsset,
  close(name) {
    databaseOf(name).close();
    databases.delete(name);
  },
  exec: (name, sql) => void databaseOf(name).exec(sql),
  run: (name, sql, params) => runStatement(databaseOf(name), sql, params),
  select: (name, sql, params, limit) => selectRows(databaseOf(name), sql, params, limit),
};

async function answer({ id, name, arguments: values }: SqliteRequest): Promise<SqliteAnswer> {
  try {
    const call = calls[name] as (...values: unknown[]) => unknown;
    return { id, result: await call(...values) };
  } catch (error) {
    return {
      id,
      error: error instanceof Error ? error.message : String(error),
      problem: error instanceof DatabaseAccessError ? error.problem : undefined,
    };
  }
}

globalThis.addEventListener('message', async ({ data }: MessageEvent<SqliteRequest>) => {
  globalThis.postMessage(await answer(data));
});

import { AsyncLocalStorage } from 'node:async_hooks';
import { readFileSync } from 'node:fs';

import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';

import type { SqlConnection, SqlDatabase, SqlValue } from '@/lib/platform/sqlite.types';
import { runStatement, selectRows } from '@/lib/platform/sqliteStatements';
import { serializeRecordingDatabase } from '@/lib/platform/sqliteTransactions';
import { closeWithDevice, inProcess, onDevice } from '@/test/device';

const { sqliteEngine: sqlite } = globalThis as unknown as { sqliteEngine: Sqlite3Static };

/** The first connection to a file in memory keeps it alive while the app is "closed". */
interface MemoryFile {
  anchor: Database;
  open?: Database;
}
const files = onDevice('databases', () => new Map<string, MemoryFile>());
const handles = inProcess('databases', () => new Map<string, SqlDatabase>());

type Interceptor = (sql: string, params: readonly SqlValue[]) => void | Promise<void>;
const interceptors = inProcess('sqlInterceptors', () => new Set<Interceptor>());

/**
 * Calls `interceptor` before each statement of any database: it can watch, throw to make the
 * statement fail, or return a promise to hold it back. Returns the function that ends this.
 */
export function interceptStatements(interceptor: Interceptor): () => void {
  interceptors().add(interceptor);
  return () => interceptors().delete(interceptor);
}

async function attempt<Result>(
  sql: string,
  params: readonly SqlValue[],
  run: () => Result,
): Promise<Result> {
  for (const interceptor of interceptors()) await interceptor(sql, params);
  try {
    return run();
  } catch (error) {
    // The engine lives outside Jest's sandbox, whose `Error` is another class.
    throw Object.assign(new Error((error as Error).message), { cause: error });
  }
}

function connectionTo(database: Database): SqlConnection {
  return {
    execAsync: (sql) => attempt(sql, [], () => void database.exec(sql)),
    runAsync: (sql, params = []) => attempt(sql, params, () => runStatement(database, sql, params)),
    getFirstAsync: <Row>(sql: string, params: readonly SqlValue[] = []) =>
      attempt(sql, params, () => (selectRows(database, sql, params, 1)[0] as Row) ?? null),
    getAllAsync: <Row>(sql: string, params: readonly SqlValue[] = []) =>
      attempt(sql, params, () => selectRows(database, sql, params) as Row[]),
    closeAsync: async () => database.close(),
  };
}

/** On a device the mistake shows as a wait without end; a test should name it. */
function refusingUseInsideTransactions(database: SqlDatabase): SqlDatabase {
  const transaction = new AsyncLocalStorage<{ isOpen: boolean }>();
  const outside = <Result>(call: () => Promise<Result>): Promise<Result> =>
    transaction.getStore()?.isOpen
      ? Promise.reject(
          new Error('The database itself was used inside its transaction: use `transaction`'),
        )
      : call();
  return {
    execAsync: (sql) => outside(() => database.execAsync(sql)),
    runAsync: (sql, params) => outside(() => database.runAsync(sql, params)),
    getFirstAsync: (sql, params) => outside(() => database.getFirstAsync(sql, params)),
    getAllAsync: (sql, params) => outside(() => database.getAllAsync(sql, params)),
    closeAsync: () => outside(() => database.closeAsync()),
    withExclusiveTransactionAsync: (task) =>
      outside(() =>
        database.withExclusiveTransactionAsync((handle) => {
          const state = { isOpen: true };
          return transaction.run(state, () => task(handle)).finally(() => (state.isOpen = false));
        }),
      ),
  };
}

function createFile(name: string, uri: string): MemoryFile {
  const file: MemoryFile = { anchor: new sqlite.oo1.DB(uri, 'c') };
  closeWithDevice(() => {
    file.open?.close();
    file.anchor.close();
  });
  files().set(name, file);
  return file;
}

export async function openDatabase(name: string): Promise<SqlDatabase> {
  const open = handles().get(name);
  if (open) return open;

  const uri = `file:/${name}?vfs=memdb`;
  const file = files().get(name) ?? createFile(name, uri);
  // The process that had it open is gone, and with it whatever it hadn't committed.
  file.open?.close();
  file.open = new sqlite.oo1.DB(uri, 'c');

  const database = refusingUseInsideTransactions(
    serializeRecordingDatabase(connectionTo(file.open)),
  );
  const handle: SqlDatabase = {
    ...database,
    async closeAsync() {
      handles().delete(name);
      await database.closeAsync();
    },
  };
  handles().set(name, handle);
  return handle;
}

/** `asset` is the file's path here, see `test/assetFile.js`. */
export async function openAssetDatabase(_name: string, asset: number): Promise<SqlDatabase> {
  const bytes = new Uint8Array(readFileSync(String(asset)));
  const database = new sqlite.oo1.DB(':memory:', 'c');
  const memory = sqlite.wasm.allocFromTypedArray(bytes);
  const { SQLITE_DESERIALIZE_FREEONCLOSE: freeOnClose, SQLITE_DESERIALIZE_READONLY: readOnly } =
    sqlite.capi;
  database.checkRc(
    sqlite.capi.sqlite3_deserialize(
      database,
      'main',
      memory,
      bytes.length,
      bytes.length,
      freeOnClose | readOnly,
    ),
  );
  return serializeRecordingDatabase(connectionTo(database));
}

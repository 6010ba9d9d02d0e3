import { claimDatabases, failedAccess } from './databaseAccess';
import type { SqlConnection, SqlDatabase } from './sqlite.types';
import { openOnce } from './sqliteHandles';
import type { SqliteAnswer, SqliteCallName, SqliteCalls } from './sqliteProtocol';

export type * from './sqlite.types';

interface Waiting {
  resolve: (result: never) => void;
  reject: (error: Error) => void;
}

const waiting = new Map<number, Waiting>();
let worker: Worker | undefined;
let lastId = 0;

function receive({ data }: MessageEvent<SqliteAnswer>): void {
  const call = waiting.get(data.id);
  waiting.delete(data.id);
  if (!call) return;
  if (!('error' in data)) {
    call.resolve(data.result as never);
  } else if (data.problem) {
    call.reject(failedAccess(data.problem));
  } else {
    call.reject(new Error(data.error));
  }
}

function startWorker(): Worker {
  const started = new Worker(new URL('./sqliteWorker', window.location.href));
  started.addEventListener('message', receive);
  started.addEventListener('error', ({ message }) => {
    const error = new Error(`The database worker failed: ${message}`);
    for (const { reject } of waiting.values()) reject(error);
    waiting.clear();
  });
  return started;
}

async function ask<Name extends SqliteCallName>(
  name: Name,
  ...values: SqliteCalls[Name]['arguments']
): Promise<SqliteCalls[Name]['result']> {
  await claimDatabases();
  worker ??= startWorker();
  const id = ++lastId;
  worker.postMessage({ id, name, arguments: values });
  return new Promise((resolve, reject) => waiting.set(id, { resolve, reject }));
}

function connectionTo(name: string): SqlConnection {
  return {
    execAsync: (sql) => ask('exec', name, sql),
    runAsync: (sql, params) => ask('run', name, sql, params),
    getFirstAsync: async <Row>(...[sql, params]: Parameters<SqlConnection['getFirstAsync']>) =>
      ((await ask('select', name, sql, params, 1))[0] as Row | undefined) ?? null,
    getAllAsync: async <Row>(...[sql, params]: Parameters<SqlConnection['getAllAsync']>) =>
      (await ask('select', name, sql, params)) as Row[],
    closeAsync: () => ask('close', name),
  };
}

/** Browsers keep all databases in one place. */
export function openDatabase(name: string, _folder?: string): Promise<SqlDatabase> {
  return openOnce(name, async () => {
    await ask('open', name);
    return connectionTo(name);
  });
}

/** `asset` is the address of the file in the web build. */
export function openAssetDatabase(name: string, asset: number): Promise<SqlDatabase> {
  return openOnce(name, async () => {
    await ask('openAsset', name, new URL(String(asset), window.location.href).href);
    return connectionTo(name);
  });
}

import type { SqlDatabase } from '@/lib/platform/sqlite';

export type RideDatabase = Omit<SqlDatabase, 'closeAsync'>;

/**
 * Puts every statement and every transaction on one chain, in the order of the calls: concurrent
 * writers would meet "database is locked". A failure reaches its own caller only.
 */
export function serializeRecordingDatabase(connection: RideDatabase): RideDatabase {
  let tail: Promise<unknown> = Promise.resolve();
  const inTurn = <Result>(operation: () => Promise<Result>): Promise<Result> => {
    const step = tail.then(operation);
    tail = step.catch(() => undefined);
    return step;
  };
  return {
    runAsync: (sql, params) => inTurn(() => connection.runAsync(sql, params)),
    execAsync: (sql) => inTurn(() => connection.execAsync(sql)),
    getFirstAsync: (sql, params) => inTurn(() => connection.getFirstAsync(sql, params)),
    getAllAsync: (sql, params) => inTurn(() => connection.getAllAsync(sql, params)),
    withExclusiveTransactionAsync: (task) =>
      inTurn(() => connection.withExclusiveTransactionAsync(task)),
  };
}

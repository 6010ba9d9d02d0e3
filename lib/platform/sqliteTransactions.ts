import type { SqlConnection, SqlDatabase, SqlHandle } from './sqlite.types';
import { takeTurns } from './turns';

/**
 * Gives one connection exclusive transactions. Its statements and transactions take turns, so
 * nothing slips into an open transaction and nobody meets "database is locked". A second
 * connection for transactions would: readers and writers of one file shut each other out, and
 * settings made by PRAGMA hold for one connection only.
 *
 * It has its name from the ride database, which asks the most of it; all others go through it, too.
 */
export function serializeRecordingDatabase(connection: SqlConnection): SqlDatabase {
  const inTurn = takeTurns();
  return {
    execAsync: (sql) => inTurn(() => connection.execAsync(sql)),
    runAsync: (sql, params) => inTurn(() => connection.runAsync(sql, params)),
    getFirstAsync: (sql, params) => inTurn(() => connection.getFirstAsync(sql, params)),
    getAllAsync: (sql, params) => inTurn(() => connection.getAllAsync(sql, params)),
    closeAsync: () => inTurn(() => connection.closeAsync()),
    withExclusiveTransactionAsync: (task) => inTurn(() => runTransaction(connection, task)),
  };
}

async function runTransaction<Result>(
  connection: SqlConnection,
  task: (transaction: SqlHandle) => Promise<Result>,
): Promise<Result> {
  const inTurn = takeTurns();
  let isOpen = true;
  /** A statement that comes after the end must not run outside of the transaction. */
  function whileOpen<Answer>(statement: () => Promise<Answer>): Promise<Answer> {
    return isOpen ? inTurn(statement) : Promise.reject(new Error('The transaction has ended'));
  }

  await connection.execAsync('BEGIN IMMEDIATE');
  try {
    const result = await task({
      execAsync: (sql) => whileOpen(() => connection.execAsync(sql)),
      runAsync: (sql, params) => whileOpen(() => connection.runAsync(sql, params)),
      getFirstAsync: (sql, params) => whileOpen(() => connection.getFirstAsync(sql, params)),
      getAllAsync: (sql, params) => whileOpen(() => connection.getAllAsync(sql, params)),
    });
    isOpen = false;
    await inTurn(() => connection.execAsync('COMMIT'));
    return result;
  } catch (error) {
    isOpen = false;
    // SQLite has already rolled back by itself after some errors; the first error is what counts.
    await inTurn(() => connection.execAsync('ROLLBACK')).catch(() => undefined);
    throw error;
  }
}

import type { SqlConnection, SqlDatabase, SqlHandle } from './sqlite.types';

/**
 * Gives one connection exclusive transactions. Its statements and transactions run one after
 * another in the order of their calls, so nothing slips into an open transaction and nobody meets
 * "database is locked". A second connection for transactions would: readers and writers of one
 * file shut each other out, and settings made by PRAGMA hold for one connection only.
 */
export function withTransactions(connection: SqlConnection): SqlDatabase {
  let tail: Promise<unknown> = Promise.resolve();

  function inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
    const turn = tail.then(step);
    tail = turn.catch(() => undefined);
    return turn;
  }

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
  let isOpen = true;
  /** A statement that nobody waited for must not run after the end, outside the transaction. */
  function whileOpen<Answer>(statement: () => Promise<Answer>): Promise<Answer> {
    return isOpen ? statement() : Promise.reject(new Error('The transaction has ended'));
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
    await connection.execAsync('COMMIT');
    return result;
  } catch (error) {
    isOpen = false;
    // SQLite has already rolled back by itself after some errors; the first error is what counts.
    await connection.execAsync('ROLLBACK').catch(() => undefined);
    throw error;
  }
}

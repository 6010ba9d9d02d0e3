import type { Database, PreparedStatement } from '@sqlite.org/sqlite-wasm';

import type { SqlRunResult, SqlValue } from './sqlite.types';

/** Statements on SQLite's WebAssembly build, which serves the browser and the tests. */

function withStatement<Result>(
  database: Database,
  sql: string,
  params: readonly SqlValue[],
  read: (statement: PreparedStatement) => Result,
): Result {
  const statement = database.prepare(sql);
  try {
    if (params.length > 0) statement.bind([...params]);
    return read(statement);
  } finally {
    statement.finalize();
  }
}

export function runStatement(
  database: Database,
  sql: string,
  params: readonly SqlValue[] = [],
): SqlRunResult {
  withStatement(database, sql, params, (statement) => {
    while (statement.step()) {
      // Rows of a RETURNING clause: the statement is only complete once all are read.
    }
  });
  return {
    changes: Number(database.changes()),
    lastInsertRowId: Number(database.selectValue('SELECT last_insert_rowid()')),
  };
}

export function selectRows(
  database: Database,
  sql: string,
  params: readonly SqlValue[] = [],
  limit = Infinity,
): Record<string, SqlValue>[] {
  return withStatement(database, sql, params, (statement) => {
    const rows: Record<string, SqlValue>[] = [];
    const columns = statement.columnCount > 0 ? [...statement.getColumnNames()] : [];
    while (rows.length < limit && statement.step()) {
      const row: Record<string, SqlValue> = {};
      columns.forEach((column, index) => {
        const value = statement.get(index);
        row[column] = typeof value === 'bigint' ? Number(value) : (value as SqlValue);
      });
      rows.push(row);
    }
    return rows;
  });
}

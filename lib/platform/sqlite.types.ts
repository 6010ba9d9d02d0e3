export type SqlValue = string | number | null | Uint8Array;

export interface SqlRunResult {
  /** Rows changed by the latest INSERT, UPDATE or DELETE. */
  changes: number;
  lastInsertRowId: number;
}

/** What both a database and an open transaction can do. */
export interface SqlHandle {
  /** Runs one or more statements without parameters. */
  execAsync(sql: string): Promise<void>;
  runAsync(sql: string, params?: readonly SqlValue[]): Promise<SqlRunResult>;
  getFirstAsync<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row | null>;
  getAllAsync<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row[]>;
}

export interface SqlConnection extends SqlHandle {
  closeAsync(): Promise<void>;
}

export interface SqlDatabase extends SqlConnection {
  /**
   * Commits what `task` does through `transaction`, or rolls all of it back when `task` fails.
   * Inside, statements go to `transaction` only: the database's own handle would wait for ever.
   */
  withExclusiveTransactionAsync<Result>(
    task: (transaction: SqlHandle) => Promise<Result>,
  ): Promise<Result>;
}

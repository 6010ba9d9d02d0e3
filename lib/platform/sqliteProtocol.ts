import type { SqlRunResult, SqlValue } from './sqlite.types';
import type { DatabaseProblem } from './databaseProblem';

/** What the page asks of the worker that holds the databases, and what comes back. */
export interface SqliteCalls {
  open: { arguments: [name: string]; result: void };
  /** Makes the file at `url` a database of that name, unless this very version is there. */
  openAsset: { arguments: [name: string, url: string]; result: void };
  close: { arguments: [name: string]; result: void };
  exec: { arguments: [name: string, sql: string]; result: void };
  run: {
    arguments: [name: string, sql: string, params?: readonly SqlValue[]];
    result: SqlRunResult;
  };
  select: {
    arguments: [name: string, sql: string, params?: readonly SqlValue[], limit?: number];
    result: Record<string, SqlValue>[];
  };
}

export type SqliteCallName = keyof SqliteCalls;

export interface SqliteRequest<Name extends SqliteCallName = SqliteCallName> {
  id: number;
  name: Name;
  arguments: SqliteCalls[Name]['arguments'];
}

export type SqliteAnswer =
  { id: number; result: unknown } | { id: number; error: string; problem?: DatabaseProblem };

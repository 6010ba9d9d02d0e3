/*
 * Turns a select into one page of JSON and the page into an HTTP response, as the request headers
 * wish. PostgreSQL writes the JSON itself, so rows pass through here as text and are never parsed.
 * `pageSql` wraps the select, `readPage` runs it, and `pageResponse` shapes the result.
 * `assertSingle` has to run between the last two, within the transaction that `answer` opens.
 */
import type { PGlite, Transaction } from '@electric-sql/pglite';

import { asCaller, type Caller } from '../database/caller';
import { HttpError, jsonResponse } from '../http';
import { fromDatabase, isDatabaseError, restError } from './errors';

/** What the client asks for beside the rows themselves. */
export interface Wishes {
  readonly single: boolean;
  readonly csv: boolean;
  readonly count: boolean;
  readonly representation: boolean;
  readonly duplicates: 'merge' | 'ignore' | null;
  readonly missingDefaults: boolean;
  readonly stripNulls: boolean;
}

/**
 * Missing headers leave every wish false or null. `text/csv` must be the whole `Accept` header,
 * while the object type only has to begin it.
 */
export function readWishes(headers: Headers): Wishes {
  const prefer = headers.get('prefer') ?? '';
  const accept = headers.get('accept') ?? '';
  const duplicates = /resolution=(merge|ignore)-duplicates/.exec(prefer)?.[1];
  return {
    single: accept.startsWith('application/vnd.pgrst.object'),
    csv: accept === 'text/csv',
    count: /count=(exact|planned|estimated)/.test(prefer),
    representation: prefer.includes('return=representation'),
    duplicates: duplicates === 'merge' || duplicates === 'ignore' ? duplicates : null,
    missingDefaults: prefer.includes('missing=default'),
    stripNulls: accept.includes('nulls=stripped'),
  };
}

export interface Page {
  /** The rows as PostgreSQL wrote them in JSON: one list. */
  readonly body: string;
  readonly rows: number;
  /**
   * Null when nobody asked for a count.
   */
  readonly total: number | null;
}

/** Runs one statement that gives `body`, `rows` and perhaps `total`. */
export async function readPage(tx: Transaction, sql: string, values: string[]): Promise<Page> {
  const { rows } = await tx.query<Page>(sql, values);
  const page = rows[0];
  return { body: page?.body ?? '[]', rows: Number(page?.rows ?? 0), total: page?.total ?? null };
}

/**
 * `select` and `total` go into the statement as they stand, so they must be SQL built by the
 * server, with client values passed as parameters. `json_agg` over no rows gives null, hence the
 * `coalesce` to an empty list.
 */
export function pageSql(select: string, { stripNulls }: Wishes, total = 'null'): string {
  const row = stripNulls ? 'json_strip_nulls(row_to_json(_))' : 'row_to_json(_)';
  return `select coalesce(json_agg(${row}), '[]')::text as body, count(*)::int as rows,
    (${total})::int as total from (${select}) _`;
}

/** Fails inside the transaction, so that a write that hit several rows is undone. */
export function assertSingle(wishes: Wishes, rows: number): void {
  if (wishes.single && rows !== 1) {
    throw restError(
      406,
      'PGRST116',
      'Cannot coerce the result to a single JSON object',
      `The result contains ${rows} rows`,
    );
  }
}

export function contentRange(offset: number, { rows, total }: Page): string {
  const range = rows > 0 ? `${offset}-${offset + rows - 1}` : '*';
  return `${range}/${total ?? '*'}`;
}

export function pageResponse(status: number, page: Page, wishes: Wishes, offset = 0): Response {
  const headers = { 'content-range': contentRange(offset, page) };
  // Cutting off the brackets makes `[{"id":1}]` into `{"id":1}`. That holds for exactly one row:
  // an empty list would leave an empty body.
  return jsonResponse(status, wishes.single ? page.body.slice(1, -1) : page.body, headers);
}

/** One request, one transaction; database errors take the form that clients know. */
export async function answer(
  db: PGlite,
  caller: Caller,
  work: (tx: Transaction) => Promise<Response>,
  options?: { readOnly?: boolean },
): Promise<Response> {
  try {
    return await asCaller(db, caller, work, options);
  } catch (error) {
    // Errors that already have an HTTP form, and those not from the database, go on unchanged.
    if (error instanceof HttpError || !isDatabaseError(error)) throw error;
    throw fromDatabase(error, caller.role === 'anon');
  }
}

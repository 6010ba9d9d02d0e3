/*
 * Turns a request for one table into a single SQL statement and the result into a response in
 * PostgREST's form. `answerTable` reads the address and headers once; GET and HEAD then go through
 * `read`, while the other methods build an insert, update or delete that `write` wraps in a CTE,
 * so that one statement both changes rows and returns them. Values travel apart from the text in a
 * `Parameters` object, whose numbering ties the parts together: a statement and the select around
 * it must share the same one. Reading and writing happen in the callback given to `answer`, with
 * its transaction.
 */
import type { PGlite, Transaction } from '@electric-sql/pglite';

import type { Caller } from '../database/caller';
import { isRecord, readJson } from '../http';
import {
  answer,
  assertSingle,
  contentRange,
  pageResponse,
  pageSql,
  readPage,
  readWishes,
} from './answer';
import type { Page, Wishes } from './answer';
import type { Catalog, Column, Relation } from './catalog';
import { restError } from './errors';
import { parseReadQuery, unquote, type ReadQuery } from './parse';
import { returnedColumns, selectSql, whereSql, type Source } from './render';
import { identifier, Parameters } from './sql';

/**
 * What the helpers need to know of a request besides its body. `address` is kept next to the
 * parsed query because inserts look up `columns` and `on_conflict` in it.
 */
interface TableRequest {
  readonly catalog: Catalog;
  readonly relation: Relation;
  readonly query: ReadQuery;
  readonly wishes: Wishes;
  readonly address: URLSearchParams;
}

const tableSql = (relation: Relation) => `public.${identifier(relation.name)}`;

async function read(tx: Transaction, request: TableRequest): Promise<Page> {
  const { catalog, relation, query, wishes } = request;
  const parameters = new Parameters();
  const context = { catalog, parameters };
  const source: Source = { name: relation.name, columns: relation.columns, alias: 't' };
  const from = `${tableSql(relation)} t`;
  const rows = selectSql(context, source, from, query);
  // Takes the filters but neither limit nor offset, so the total covers all pages. It shares the
  // context with the rows above, so its placeholders continue their numbering. Without a wish for
  // a count, the SQL null becomes a total of null.
  const total = wishes.count
    ? `select count(*) from ${from}${whereSql(context, source, query.where)}`
    : 'null';
  return readPage(tx, pageSql(rows, wishes, total), parameters.values);
}

/** Lets a write return the rows it touched, in the form that the address asks for. */
async function write(
  tx: Transaction,
  request: TableRequest,
  parameters: Parameters,
  statement: string,
): Promise<Page> {
  const { catalog, relation, query, wishes } = request;
  // Nobody wants the rows back, so `returning 1` yields just something to count, and the body is
  // an empty list.
  if (!wishes.representation) {
    const sql = `with written as (${statement} returning 1)
      select '[]' as body, count(*)::int as rows, count(*)::int as total from written`;
    return readPage(tx, sql, parameters.values);
  }
  const context = { catalog, parameters };
  const source: Source = { name: relation.name, columns: relation.columns, alias: 'written' };
  // The prefix is needed in an update, where `body` has columns of the same names and a bare name
  // would be ambiguous. Each statement passed in must therefore call its table `t`.
  const columns = returnedColumns(context, source, query).map((name) => `t.${identifier(name)}`);
  // The statement has already applied the filters. Applying them again to the new values would
  // lose rows: after setting `km` to 1 where it was 3, no returned row has 3 any more.
  const rows = selectSql(context, source, 'written', { ...query, where: [] });
  const total = 'select count(*) from written';
  // `returning` needs at least one expression, hence the 1 when no column is asked for.
  const sql = `with written as (${statement} returning ${columns.join(', ') || '1'})
    ${pageSql(rows, wishes, total)}`;
  return readPage(tx, sql, parameters.values);
}

/**
 * Maps names from the body or the address to the table's columns, in the order given, and throws
 * at the first unknown one. The SQL is built from what it returns, so a name that the catalog
 * lacks never gets into a statement.
 */
function writtenColumns(relation: Relation, names: Iterable<string>): Column[] {
  return [...names].map((name) => {
    const column = relation.columns.find((candidate) => candidate.name === name);
    if (column) return column;
    throw restError(
      400,
      'PGRST204',
      `Could not find the '${name}' column of '${relation.name}' in the schema cache`,
    );
  });
}

/** Names, within a row of the body, the columns that it left out. */
const MISSING = '?';

/** The body as rows with the table's own types. */
function bodyRows(columns: readonly Column[], parameters: Parameters, rows: unknown[]): string {
  const types = columns.map(({ name, type }) => `${identifier(name)} ${type}`);
  // The whole body is one JSON parameter, however many rows it has. A key that a row lacks is read
  // as null, which is why left-out columns need the extra array to be told from real nulls.
  const json = parameters.addJson(rows);
  return `json_to_recordset(${json}) as body(${types.join(', ')}, ${identifier(MISSING)} text[])`;
}

function insertSql(request: TableRequest, parameters: Parameters, body: unknown): string {
  const { relation, wishes, address } = request;
  // A single object is treated as a list of one.
  const rows = Array.isArray(body) ? body : [body];
  if (!rows.every(isRecord)) throw restError(400, 'PGRST102', 'Empty or invalid json');
  const named = address.get('columns');
  // `columns` in the address decides what is written, and other keys in the rows are ignored.
  // Without it the first row's keys decide.
  const keys = new Set(
    named ? named.split(',').map((name) => unquote(name.trim())) : Object.keys(rows[0] ?? {}),
  );
  // Since the first row speaks for all, a differing row is refused: `[{id}, {id, name}]` would
  // otherwise lose the name. Sorting makes the order of keys irrelevant.
  if (!named && rows.some((row) => Object.keys(row).sort().join() !== [...keys].sort().join())) {
    throw restError(400, 'PGRST102', 'All object keys must match');
  }
  const columns = writtenColumns(relation, keys);
  const names = columns.map(({ name }) => identifier(name)).join(', ');
  // An empty list still needs a statement for `write` to wrap, so it becomes an insert that
  // selects nothing. One empty object becomes a row made of defaults.
  if (columns.length === 0) {
    if (rows.length !== 1) return `insert into ${tableSql(relation)} as t select where false`;
    return `insert into ${tableSql(relation)} as t default values`;
  }
  const useDefaults = wishes.missingDefaults && columns.some((column) => column.default !== null);
  const values = columns.map((column) => {
    const value = `body.${identifier(column.name)}`;
    if (!useDefaults || column.default === null) return value;
    // Chooses per row. With the columns id, name and tags, the row `{id: 22, name: 'B'}` is marked
    // with `['tags']` and takes the default for tags. An explicit null isn't marked and stays
    // null.
    const missing = `${parameters.add(column.name)} = any (body.${identifier(MISSING)})`;
    return `case when ${missing} then ${column.default} else ${value} end`;
  });
  const marked = useDefaults
    ? rows.map((row) => ({ ...row, [MISSING]: [...keys].filter((key) => !(key in row)) }))
    : rows;
  return (
    `insert into ${tableSql(relation)} as t (${names}) select ${values.join(', ')}` +
    ` from ${bodyRows(columns, parameters, marked)}${conflictSql(request, columns)}`
  );
}

function conflictSql(
  { relation, wishes, address }: TableRequest,
  columns: readonly Column[],
): string {
  if (!wishes.duplicates) return '';
  const target = address.get('on_conflict');
  // Without `on_conflict` the primary key tells duplicates apart. A table with neither gets a
  // plain insert, in which a duplicate fails as usual.
  const keys = target
    ? writtenColumns(
        relation,
        target.split(',').map((name) => unquote(name.trim())),
      ).map(({ name }) => name)
    : relation.primaryKey;
  if (keys.length === 0) return '';
  const on = ` on conflict (${keys.map(identifier).join(', ')})`;
  if (wishes.duplicates === 'ignore') return `${on} do nothing`;
  // `excluded` is the row that was to be inserted. For `on_conflict=name` and a body with id, name
  // and km, all three are set on the existing row, the key included; columns that weren't sent
  // keep their values.
  const updates = columns.map(({ name }) => `${identifier(name)} = excluded.${identifier(name)}`);
  return `${on} do update set ${updates.join(', ')}`;
}

function updateSql(request: TableRequest, parameters: Parameters, body: unknown): string {
  const { catalog, relation, query } = request;
  if (!isRecord(body)) throw restError(400, 'PGRST102', 'Empty or invalid json');
  const columns = writtenColumns(relation, Object.keys(body));
  const source: Source = { name: relation.name, columns: relation.columns, alias: 't' };
  // An update with nothing to set isn't valid SQL.
  if (columns.length === 0) throw restError(400, 'PGRST102', 'Empty or invalid json');
  // `body` has exactly one row, so joining it needs no condition and can't multiply the rows of
  // the table.
  const from = bodyRows(columns, parameters, [body]);
  const updates = columns.map(({ name }) => `${identifier(name)} = body.${identifier(name)}`);
  const where = whereSql({ catalog, parameters }, source, query.where);
  return `update ${tableSql(relation)} t set ${updates.join(', ')} from ${from}${where}`;
}

/** Hosted projects refuse to change a whole table by accident. */
function assertFiltered(request: TableRequest, statement: string): void {
  // Checked before the statement is built, so the refusal costs no query.
  if (request.query.where.length === 0) {
    throw restError(400, '21000', `${statement} requires a WHERE clause`);
  }
}

export async function answerTable(
  db: PGlite,
  catalog: Catalog,
  caller: Caller,
  relation: Relation,
  request: Request,
): Promise<Response> {
  const address = new URL(request.url).searchParams;
  const wishes = readWishes(request.headers);
  const query = parseReadQuery(address);
  const table: TableRequest = { catalog, relation, query, wishes, address };
  const { method } = request;

  if (method === 'GET' || method === 'HEAD') {
    return answer(
      db,
      caller,
      async (tx) => {
        const page = await read(tx, table);
        assertSingle(wishes, page.rows);
        // Two rows of a total of three give 206. Without a count the total is null, and the answer
        // is 200 even if more rows exist.
        const partial = page.total !== null && page.total > page.rows;
        const response = pageResponse(partial ? 206 : 200, page, wishes, query.offset);
        // Reuses the status and headers of the full response and drops its body.
        return method === 'HEAD' ? new Response(null, response) : response;
      },
      { readOnly: true },
    );
  }

  const body = method === 'DELETE' ? undefined : await readJson(request);
  // Filled while the statement is built and then handed to `write`, which adds the values of its
  // own select behind them.
  const parameters = new Parameters();
  let statement: string;
  if (method === 'POST') statement = insertSql(table, parameters, body);
  else if (method === 'PATCH') {
    assertFiltered(table, 'UPDATE');
    statement = updateSql(table, parameters, body);
  } else if (method === 'DELETE') {
    assertFiltered(table, 'DELETE');
    const source: Source = { name: relation.name, columns: relation.columns, alias: 't' };
    statement = `delete from ${tableSql(relation)} t${whereSql({ catalog, parameters }, source, query.where)}`;
  } else throw restError(405, 'PGRST117', `Unsupported HTTP method: ${method}`);

  return answer(db, caller, async (tx) => {
    const page = await write(tx, table, parameters, statement);
    // `write` counts in any case, but the total is reported just to those who asked for it.
    const range = { ...page, total: wishes.count ? page.total : null };
    if (wishes.representation) {
      // Throwing here, inside the transaction, undoes a write that touched more or fewer rows than
      // the one expected.
      assertSingle(wishes, page.rows);
      return pageResponse(method === 'POST' ? 201 : 200, range, wishes);
    }
    return new Response(null, {
      status: method === 'POST' ? 201 : 204,
      headers: { 'content-range': contentRange(0, range) },
    });
  });
}

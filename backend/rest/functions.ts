/*
 * Answers calls to database functions over HTTP. `answerFunction` reads the arguments, picks the
 * overload that fits their names and runs it through `answer`, as a single value or as rows that
 * can be filtered, ordered and paged. Both ways build on `callSql`, which writes the call as an
 * item for a FROM clause and puts the argument values into the same `Parameters` that the rest of
 * the statement uses.
 */
import type { PGlite, Transaction } from '@electric-sql/pglite';

import type { Caller } from '../database/caller';
import { isRecord, jsonResponse, readJson } from '../http';
import { answer, assertSingle, pageResponse, pageSql, readPage, readWishes } from './answer';
import type { Catalog, Column, Routine } from './catalog';
import { restError } from './errors';
import { parseReadQuery } from './parse';
import { selectSql, whereSql, type Source } from './render';
import { identifier, Parameters } from './sql';

/** The function that takes exactly these arguments, as PostgreSQL would choose it. */
function findRoutine(catalog: Catalog, name: string, given: readonly string[]): Routine | null {
  // Only names decide, not the types of the values. For `add(a, b default 1)`, `{a}` fits, `{b}`
  // lacks a required argument, and `{a, c}` has an unknown one.
  const candidates = (catalog.routines.get(name) ?? []).filter(
    (routine) =>
      given.every((key) => routine.arguments.some((argument) => argument.name === key)) &&
      routine.arguments.every((argument) => argument.optional || given.includes(argument.name)),
  );
  // Overloads that differ only in argument types can't be told apart by name, so the caller gets
  // every signature instead of a guess.
  if (candidates.length > 1) {
    throw restError(
      300,
      'PGRST203',
      `Could not choose the best candidate function between: ${candidates
        .map(
          (routine) =>
            `public.${name}(${routine.arguments.map((a) => `${a.name} => ${a.type}`).join(', ')})`,
        )
        .join(', ')}`,
      null,
      'Try renaming the parameters or the function itself in the database so function overloading can be resolved',
    );
  }
  return candidates[0] ?? null;
}

function unknownRoutine(name: string, given: readonly string[]) {
  const list = given.join(', ');
  return restError(
    404,
    'PGRST202',
    `Could not find the function public.${name}${list ? `(${list})` : ' without parameters'} in the schema cache`,
    `Searched for the function public.${name} ${
      list ? `with parameters ${list}` : 'without parameters'
    } or with a single unnamed json/jsonb parameter, but no matches were found in the schema cache.`,
  );
}

interface Call {
  readonly name: string;
  readonly routine: Routine;
  /**
   * Values as JSON gave them, or strings when they come from the address.
   */
  readonly given: Readonly<Record<string, unknown>>;
  /** A GET request names its arguments in the address and changes nothing. */
  readonly byAddress: boolean;
}

/**
 * These keys always belong to the read query, even if a function has an argument of that name.
 */
const NEVER_ARGUMENTS = new Set(['select', 'order', 'limit', 'offset', 'and', 'or']);

/**
 * `routines` is null when the arguments are in the body. Otherwise it holds the overloads that
 * tell arguments from filters: in `?top=5&n=gt.2`, `top` is an argument of `numbers`, and `n` is
 * left for the query.
 */
async function readArguments(
  request: Request,
  routines: readonly Routine[] | null,
): Promise<Record<string, unknown>> {
  if (!routines) {
    const body = (await readJson(request)) ?? {};
    if (isRecord(body)) return body;
    throw restError(400, 'PGRST102', 'Empty or invalid json');
  }
  // Names of all overloads together, because the right one is chosen only afterwards, from the
  // names found here.
  const known = new Set(routines.flatMap((routine) => routine.arguments.map(({ name }) => name)));
  const address = new URL(request.url).searchParams;
  return Object.fromEntries(
    [...address].filter(([key]) => known.has(key) && !NEVER_ARGUMENTS.has(key)),
  );
}

/** The call as a source of rows, its arguments read as the types of the function. */
function callSql({ name, routine, given, byAddress }: Call, parameters: Parameters): string {
  // Arguments that were not given stay out of the call, so that PostgreSQL fills in their
  // defaults.
  const taken = routine.arguments.filter((argument) => argument.name in given);
  const args = taken.map(
    (argument) => `${identifier(argument.name)} => arguments.${identifier(argument.name)}`,
  );
  const call = `public.${identifier(name)}(${args.join(', ')}) result`;
  if (taken.length === 0) return call;
  if (byAddress) {
    const values = taken.map(
      (a) => `${parameters.add(String(given[a.name]), a.type)} as ${identifier(a.name)}`,
    );
    return `(select ${values.join(', ')}) arguments, lateral ${call}`;
  }
  // The whole body is one JSON parameter, which `json_to_record` splits into typed columns: `{a:
  // 2}` is read as `arguments(a integer)`. `lateral` lets the call refer to those columns.
  const columns = taken.map((a) => `${identifier(a.name)} ${a.type}`);
  const json = parameters.addJson(given);
  return `json_to_record(${json}) as arguments(${columns.join(', ')}), lateral ${call}`;
}

async function answerValue(tx: Transaction, call: Call): Promise<Response> {
  const { returnsVoid, returnsSet } = call.routine;
  const parameters = new Parameters();
  const sql = callSql(call, parameters);
  if (returnsVoid) {
    await tx.query(`select from ${sql}`, parameters.values);
    return new Response(null, { status: 204 });
  }
  // A set becomes one JSON array, `[]` if it is empty. The cast to text lets the database's JSON
  // go out as the body without being parsed here.
  const value = returnsSet ? `coalesce(json_agg(result.value), '[]')` : 'to_json(result.value)';
  const { rows } = await tx.query<{ body: string | null }>(
    `select ${value}::text as body from ${sql}(value)`,
    parameters.values,
  );
  return jsonResponse(200, rows[0]?.body ?? 'null');
}

async function answerRows(
  tx: Transaction,
  catalog: Catalog,
  call: Call,
  columns: readonly Column[],
  request: Request,
): Promise<Response> {
  const { name, routine, given, byAddress } = call;
  const wishes = readWishes(request.headers);
  const address = new URL(request.url).searchParams;
  // Argument names are reserved on a GET, or `top=5` would be read as a filter and refused.
  const query = parseReadQuery(address, new Set(byAddress ? Object.keys(given) : []));
  const parameters = new Parameters();
  const context = { catalog, parameters };
  const source: Source = { name, columns, alias: 'result' };
  // Called once, however often the statement reads its rows.
  const called = `with called as materialized (select result.* from ${callSql(call, parameters)})`;
  const rows = selectSql(context, source, 'called result', query);
  // The total repeats the filters but not limit and offset, so it isn't confined to the current
  // page.
  const total = wishes.count
    ? `select count(*) from called result${whereSql(context, source, query.where)}`
    : 'null';
  const page = await readPage(tx, `${called} ${pageSql(rows, wishes, total)}`, parameters.values);
  assertSingle(wishes, page.rows);
  if (routine.returnsSet) return pageResponse(200, page, wishes, query.offset);
  // The page is a JSON array, but a function that returns a single row answers with the bare
  // object: `[{"n":1}]` becomes `{"n":1}`.
  return jsonResponse(200, page.rows ? page.body.slice(1, -1) : 'null');
}

export async function answerFunction(
  db: PGlite,
  readCatalog: (missing: (catalog: Catalog) => boolean) => Promise<Catalog>,
  caller: Caller,
  name: string,
  request: Request,
): Promise<Response> {
  const byAddress = request.method === 'GET' || request.method === 'HEAD';
  // The callback tells `readCatalog` when a catalog lacks what this call needs: first the name,
  // and below, once the arguments are known, a fitting overload.
  const { routines } = await readCatalog((current) => !current.routines.has(name));
  // An unknown name leaves a GET without known arguments; the call then ends in the 404 below.
  const given = await readArguments(request, byAddress ? (routines.get(name) ?? []) : null);
  const keys = Object.keys(given);
  const catalog = await readCatalog((current) => !findRoutine(current, name, keys));
  const routine = findRoutine(catalog, name, keys);
  if (!routine) throw unknownRoutine(name, keys);

  const call: Call = { name, routine, given, byAddress };
  return answer(
    db,
    caller,
    (tx) =>
      routine.columns
        ? answerRows(tx, catalog, call, routine.columns, request)
        : answerValue(tx, call),
    { readOnly: byAddress },
  );
}

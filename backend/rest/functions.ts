import type { PGlite } from '@electric-sql/pglite';

import type { Caller } from '../database/caller';
import { isRecord, jsonResponse, readJson } from '../http';
import { answer, assertSingle, pageResponse, pageSql, readPage, readWishes } from './answer';
import type { Catalog, Routine } from './catalog';
import { restError } from './errors';
import { parseReadQuery } from './parse';
import { selectSql, whereSql, type Source } from './render';
import { identifier, Parameters } from './sql';

/** The function that takes exactly these arguments, as PostgreSQL would choose it. */
function findRoutine(catalog: Catalog, name: string, given: readonly string[]): Routine | null {
  const candidates = (catalog.routines.get(name) ?? []).filter(
    (routine) =>
      given.every((key) => routine.arguments.some((argument) => argument.name === key)) &&
      routine.arguments.every((argument) => argument.optional || given.includes(argument.name)),
  );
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

export async function answerFunction(
  db: PGlite,
  readCatalog: (missing: (catalog: Catalog) => boolean) => Promise<Catalog>,
  caller: Caller,
  name: string,
  request: Request,
): Promise<Response> {
  const address = new URL(request.url).searchParams;
  const wishes = readWishes(request.headers);
  const byAddress = request.method === 'GET' || request.method === 'HEAD';
  const reserved = new Set(['select', 'order', 'limit', 'offset', 'and', 'or']);
  let given: Record<string, unknown>;
  if (byAddress) {
    const known = new Set(
      ((await readCatalog(() => false)).routines.get(name) ?? []).flatMap((routine) =>
        routine.arguments.map((argument) => argument.name),
      ),
    );
    given = Object.fromEntries(
      [...address].filter(([key]) => known.has(key) && !reserved.has(key)),
    );
  } else {
    const body = (await readJson(request)) ?? {};
    if (!isRecord(body)) throw restError(400, 'PGRST102', 'Empty or invalid json');
    given = body;
  }
  const keys = Object.keys(given);
  const catalog = await readCatalog((current) => !findRoutine(current, name, keys));
  const routine = findRoutine(catalog, name, keys);
  if (!routine) throw unknownRoutine(name, keys);

  const parameters = new Parameters();
  const taken = routine.arguments.filter((argument) => argument.name in given);
  const args = taken.map(
    (argument) => `${identifier(argument.name)} => arguments.${identifier(argument.name)}`,
  );
  const call = `public.${identifier(name)}(${args.join(', ')})`;
  const argumentRows =
    taken.length === 0
      ? ''
      : byAddress
        ? `(select ${taken
            .map((a) => `${parameters.add(String(given[a.name]), a.type)} as ${identifier(a.name)}`)
            .join(', ')}) arguments, lateral `
        : `json_to_record(${parameters.add(JSON.stringify(given), 'json')}) as arguments(${taken
            .map((a) => `${identifier(a.name)} ${a.type}`)
            .join(', ')}), lateral `;

  const readOnly = byAddress;
  if (!routine.columns) {
    return answer(
      db,
      caller,
      async (tx) => {
        if (routine.returnsVoid) {
          await tx.query(`select from ${argumentRows}${call} result`, parameters.values);
          return new Response(null, { status: 204 });
        }
        const value = routine.returnsSet
          ? `coalesce(json_agg(result.value), '[]')`
          : 'to_json(result.value)';
        const { rows } = await tx.query<{ body: string | null }>(
          `select ${value}::text as body from ${argumentRows}${call} result(value)`,
          parameters.values,
        );
        return jsonResponse(200, rows[0]?.body ?? 'null');
      },
      { readOnly },
    );
  }

  const query = parseReadQuery(address, new Set(byAddress ? keys : []));
  const context = { catalog, parameters };
  const source: Source = { name, columns: routine.columns, alias: 'result' };
  const rows = selectSql(context, source, 'called result', query);
  const total = wishes.count
    ? `select count(*) from called result${whereSql(context, source, query.where)}`
    : 'null';
  // Called once, however often the statement reads its rows.
  const sql = `with called as materialized (select result.* from ${argumentRows}${call} result)
    ${pageSql(rows, wishes, total)}`;
  return answer(
    db,
    caller,
    async (tx) => {
      const page = await readPage(tx, sql, parameters.values);
      assertSingle(wishes, page.rows);
      if (!routine.returnsSet)
        return jsonResponse(200, page.rows ? page.body.slice(1, -1) : 'null');
      return pageResponse(200, page, wishes, query.offset);
    },
    { readOnly },
  );
}

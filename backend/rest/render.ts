/*
 * Writes the SQL for a parsed `ReadQuery`. `selectSql` puts one level together from its columns,
 * conditions and order; for an embedded relation, `embedSql` asks `connect` for the joining
 * foreign key and calls `selectSql` again for a subquery. Filter values and JSON keys go into the
 * `Parameters` of the context, so every piece of one statement must be built with the same
 * context. Column names are looked up in the source first, and casts in a fixed list.
 */
import type { Catalog, Column, ForeignKey, Relation } from './catalog';
import { restError } from './errors';
import { splitList, unquote } from './parse';
import type { ColumnPath, Condition, ReadQuery, SelectedRelation } from './parse';
import { arrayLiteral, identifier, Parameters } from './sql';

/** Hosted projects cut every list here; callers page through longer ones. */
const MAX_ROWS = 1000;

const COMPARISONS: Readonly<Record<string, string>> = {
  eq: '=',
  neq: '<>',
  gt: '>',
  gte: '>=',
  lt: '<',
  lte: '<=',
  isdistinct: 'is distinct from',
  cs: '@>',
  cd: '<@',
  ov: '&&',
};

const PATTERNS = new Set(['like', 'ilike']);

/**
 * What follows `is` is a keyword in SQL and can't be a parameter, so it is picked from this table.
 */
const IS: Readonly<Record<string, string>> = {
  null: 'null',
  not_null: 'not null',
  true: 'true',
  false: 'false',
  unknown: 'unknown',
};

/**
 * A cast is written into the statement as it stands; only the names listed here get that far.
 */
const CASTS = new Set(
  'text varchar int int2 int4 int8 integer smallint bigint numeric real float4 float8 boolean bool date time timestamp timestamptz uuid json jsonb text[] uuid[] int[]'.split(
    ' ',
  ),
);

/** Rows that a query reads: a table, a function's result or the outcome of a write. */
export interface Source {
  readonly name: string;
  readonly columns: readonly Column[];
  /** The alias under which the statement knows the rows. */
  readonly alias: string;
}

interface Context {
  readonly catalog: Catalog;
  readonly parameters: Parameters;
}

function findColumn(source: Source, name: string): Column {
  const column = source.columns.find((candidate) => candidate.name === name);
  if (!column) {
    throw restError(400, '42703', `column ${source.name}.${name} does not exist`);
  }
  return column;
}

function expression(
  { parameters }: Context,
  source: Source,
  path: ColumnPath,
): { sql: string; type: string } {
  const column = findColumn(source, path.column);
  const sql = `${source.alias}.${identifier(column.name)}`;
  if (path.steps.length === 0) return { sql, type: column.type };
  const steps = path.steps.map(({ key, asText }) => {
    // A whole number is passed as an integer and picks an array element, with -1 as the last one;
    // any other key is passed as text and picks a field.
    const step = /^-?\d+$/.test(key) ? parameters.add(key, 'integer') : parameters.add(key);
    return ` ${asText ? '->>' : '->'} ${step}`;
  });
  // `to_jsonb` lets the arrows work on columns that aren't JSON, such as arrays. The type returned
  // is the one a filter value is read as: text after a final `->>`, otherwise jsonb.
  return {
    sql: `(to_jsonb(${sql})${steps.join('')})`,
    type: path.steps.at(-1)?.asText ? 'text' : 'jsonb',
  };
}

function test(
  context: Context,
  source: Source,
  condition: Extract<Condition, { kind: 'test' }>,
): string {
  const { operator, value, quantifier } = condition;
  const { parameters } = context;
  const { sql, type } = expression(context, source, condition.path);
  if (operator === 'is') {
    const state = IS[value.toLowerCase()];
    if (!state) throw restError(400, 'PGRST100', `"failed to parse filter (is.${value})"`);
    return `${sql} is ${state}`;
  }
  if (operator === 'in') {
    const list = /^\((.*)\)$/s.exec(value)?.[1];
    if (list === undefined) {
      throw restError(400, 'PGRST100', `"failed to parse filter (in.${value})"`);
    }
    // `in.()` has to become an empty array, which matches no row; `splitList` would make one empty
    // item of it.
    const items = list === '' ? [] : splitList(list).map(unquote);
    // The list is a single array parameter, however many items it has: `in.(1,2)` on an integer
    // column is compared with one `integer[]`.
    return `${sql} = any (${parameters.add(arrayLiteral(items), `${type}[]`)})`;
  }
  if (PATTERNS.has(operator)) {
    // `*` serves as the wildcard, since `%` has a meaning of its own in addresses.
    const star = (text: string) => text.replaceAll('*', '%');
    // The cast lets patterns match columns that aren't text, such as numbers or dates.
    if (!quantifier) return `${sql}::text ${operator} ${parameters.add(star(value))}`;
    const items = splitList(value.replace(/^\{|\}$/g, '')).map((item) => star(unquote(item)));
    return `${sql}::text ${operator} ${quantifier} (${parameters.add(arrayLiteral(items), 'text[]')})`;
  }
  // The value takes the type of the column, so 10 is greater than 9 in an integer column, which it
  // wouldn't be as text.
  return `${sql} ${COMPARISONS[operator]} ${parameters.add(value, type)}`;
}

function condition(context: Context, source: Source, part: Condition): string {
  const sql =
    part.kind === 'test'
      ? test(context, source, part)
      : part.parts.map((inner) => condition(context, source, inner)).join(` ${part.kind} `);
  // Each part gets its own brackets, so an `or` inside an `and` keeps its meaning.
  return part.negated ? `not (${sql})` : `(${sql})`;
}

/**
 * `extra` holds finished SQL conditions, such as joins. Everything is combined with `and`; without
 * conditions the result is empty, with no `where`.
 */
export function whereSql(
  context: Context,
  source: Source,
  conditions: readonly Condition[],
  extra: readonly string[] = [],
): string {
  const all = [...extra, ...conditions.map((part) => condition(context, source, part))];
  return all.length > 0 ? ` where ${all.join(' and ')}` : '';
}

interface Connection {
  readonly target: Relation;
  readonly toMany: boolean;
  readonly pairs: readonly (readonly [own: string, foreign: string])[];
}

function connect({ catalog }: Context, source: Source, embed: SelectedRelation): Connection {
  // A hint may be the name of the constraint or one of the columns that refer. Without a hint
  // every key fits.
  const fits = (key: ForeignKey) =>
    !embed.hint || key.name === embed.hint || key.columns.includes(embed.hint);
  const pairs = (own: readonly string[], foreign: readonly string[]) =>
    own.map((column, index) => [column, foreign[index] ?? ''] as const);
  const found: Connection[] = [];
  for (const key of catalog.foreignKeys.filter(fits)) {
    // Here the source holds the foreign key, so at most one target row belongs to it. In the other
    // branch the target holds it, which gives a list unless the key is one-to-one. A table that
    // refers to itself ends up in this first case.
    if (key.table === source.name && key.foreignTable === embed.name) {
      const target = catalog.relations.get(key.foreignTable);
      if (target) {
        found.push({ target, toMany: false, pairs: pairs(key.columns, key.foreignColumns) });
      }
    } else if (key.table === embed.name && key.foreignTable === source.name) {
      const target = catalog.relations.get(key.table);
      if (target) {
        found.push({
          target,
          toMany: !key.oneToOne,
          pairs: pairs(key.foreignColumns, key.columns),
        });
      }
    }
  }
  const [connection] = found;
  if (!connection) {
    throw restError(
      400,
      'PGRST200',
      `Could not find a relationship between '${source.name}' and '${embed.name}' in the schema cache`,
      `Searched for a foreign key relationship between '${source.name}' and '${embed.name}' in the schema 'public', but no matches were found.`,
    );
  }
  // Several keys between the same two tables are left to the caller, who can name one in a hint.
  if (found.length > 1) {
    throw restError(
      300,
      'PGRST201',
      `Could not embed because more than one relationship was found for '${source.name}' and '${embed.name}'`,
      null,
      `Try changing '${embed.name}' to '${embed.name}!<relationship>'`,
    );
  }
  return connection;
}

function embedSql(
  context: Context,
  source: Source,
  embed: SelectedRelation,
): { column: string; join: string | null } {
  const { target, toMany, pairs } = connect(context, source, embed);
  // The alias extends that of the outer level, so both can be used in one condition. It is written
  // without quotes, hence the replacement of other characters.
  const inner: Source = {
    name: target.name,
    columns: target.columns,
    alias: `${source.alias}_${embed.name.replace(/\W/g, '_')}`,
  };
  // These conditions tie the subquery to the current outer row, so its order and limit count per
  // outer row, not over the whole result.
  const join = pairs.map(
    ([own, foreign]) =>
      `${inner.alias}.${identifier(foreign)} = ${source.alias}.${identifier(own)}`,
  );
  const from = `public.${identifier(target.name)} ${inner.alias}`;
  const rows = `(${selectSql(context, inner, from, embed.query, join)}) _`;
  const name = identifier(embed.alias ?? embed.name);
  // Without a match, a list is `[]` and a single row is null. For an inner relation, `exists`
  // repeats the join and the filters, so that outer rows without a match drop out.
  return {
    column: toMany
      ? `(select coalesce(json_agg(row_to_json(_)), '[]') from ${rows}) as ${name}`
      : `(select row_to_json(_) from ${rows} limit 1) as ${name}`,
    join: embed.inner
      ? `exists (select from ${from}${whereSql(context, inner, embed.query.where, join)})`
      : null,
  };
}

/**
 * Returns the column list and, for inner relations, the conditions that the caller still has to
 * put into its `where`.
 */
function columnSql(context: Context, source: Source, query: ReadQuery): [string, string[]] {
  const joins: string[] = [];
  const columns = query.select.flatMap((item) => {
    if (item.kind === 'relation') {
      const { column, join } = embedSql(context, source, item);
      if (join) joins.push(join);
      return column;
    }
    if (item.path.column === '*') {
      return source.columns.map(({ name }) => `${source.alias}.${identifier(name)}`);
    }
    const { sql } = expression(context, source, item.path);
    if (item.cast && !CASTS.has(item.cast)) {
      throw restError(400, '42704', `type "${item.cast}" does not exist`);
    }
    // Without an alias, the last JSON key names the result: `data->>city` comes back as `city`.
    const name = item.alias ?? item.path.steps.at(-1)?.key ?? item.path.column;
    return `${sql}${item.cast ? `::${item.cast}` : ''} as ${identifier(name)}`;
  });
  return [columns.join(', '), joins];
}

/** `select … from … where … order by … limit …` for one level of a request. */
export function selectSql(
  context: Context,
  source: Source,
  from: string,
  query: ReadQuery,
  extra: readonly string[] = [],
): string {
  // Comes before the conditions, because inner relations add theirs to `joins`.
  const [columns, joins] = columnSql(context, source, query);
  const where = whereSql(context, source, query.where, [...extra, ...joins]);
  const order = query.order.map(({ path, descending, nulls }) => {
    const { sql } = expression(context, source, path);
    return `${sql}${descending ? ' desc' : ''}${nulls ? ` nulls ${nulls}` : ''}`;
  });
  // A missing limit or one of 5000 gives 1000; smaller ones stay, 0 included.
  const limit = Math.min(query.limit ?? MAX_ROWS, MAX_ROWS);
  return (
    `select ${columns} from ${from}${where}` +
    `${order.length > 0 ? ` order by ${order.join(', ')}` : ''}` +
    ` limit ${limit}${query.offset > 0 ? ` offset ${query.offset}` : ''}`
  );
}

/** Columns that a write must hand back so that `query` can be answered from them. */
export function returnedColumns(context: Context, source: Source, query: ReadQuery): string[] {
  // A set, since a column may be selected, joined on and ordered by at once.
  const names = new Set<string>();
  for (const item of query.select) {
    if (item.kind === 'relation') {
      // An embedded relation needs the source's side of the join, even if those columns weren't
      // selected.
      for (const [own] of connect(context, source, item).pairs) names.add(own);
    } else if (item.path.column === '*') source.columns.forEach(({ name }) => names.add(name));
    else names.add(findColumn(source, item.path.column).name);
  }
  // Sorting happens on the returned rows, so these columns are needed even when the answer doesn't
  // show them.
  for (const { path } of query.order) names.add(findColumn(source, path.column).name);
  return [...names];
}

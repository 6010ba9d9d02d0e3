/*
 * Reads the `public` schema out of PostgreSQL's system tables and hands it on as plain objects.
 * Each of the list queries makes the database build one JSON document, which `readList` parses
 * without checking it, so the keys written in the SQL must match the fields of the interfaces.
 * `readCatalog` runs them one after another and indexes relations and routines by name, while
 * foreign keys stay a list to be searched.
 */
import type { PGlite } from '@electric-sql/pglite';

export interface Column {
  readonly name: string;
  /** As SQL writes it, checked by PostgreSQL itself. */
  readonly type: string;
  /**
   * The expression as SQL, or null when there is none. A generated column has null too, because
   * its expression is no default.
   */
  readonly default: string | null;
}

export interface Relation {
  readonly name: string;
  readonly columns: readonly Column[];
  /**
   * In the order of the key, not of the table; empty for views and for tables without a primary
   * key.
   */
  readonly primaryKey: readonly string[];
}

/**
 * `columns` and `foreignColumns` pair up by position: the second of one refers to the second of
 * the other.
 */
export interface ForeignKey {
  readonly name: string;
  readonly table: string;
  readonly columns: readonly string[];
  readonly foreignTable: string;
  readonly foreignColumns: readonly string[];
  /** At most one row of `table` points to a foreign row. */
  readonly oneToOne: boolean;
}

export interface Routine {
  readonly name: string;
  readonly arguments: readonly {
    readonly name: string;
    readonly type: string;
    readonly optional: boolean;
  }[];
  readonly returnsSet: boolean;
  readonly returnsVoid: boolean;
  /** Present when it returns rows rather than a single value. */
  readonly columns: readonly Column[] | null;
  readonly readOnly: boolean;
}

export interface Catalog {
  readonly relations: ReadonlyMap<string, Relation>;
  readonly foreignKeys: readonly ForeignKey[];
  /**
   * One name may have several overloads, so each entry is a list.
   */
  readonly routines: ReadonlyMap<string, readonly Routine[]>;
}

/**
 * Ends in an open comparison: whoever embeds it must append the oid of a relation. Positive
 * `attnum` leaves out system columns, and dropped columns have to be skipped because PostgreSQL
 * keeps their entries. `format_type` with null omits modifiers, so `varchar(20)` reads as
 * `character varying`.
 */
const COLUMNS = `
  select json_agg(json_build_object(
      'name', a.attname,
      'type', format_type(a.atttypid, null),
      'default', case when a.attgenerated = '' then pg_get_expr(d.adbin, d.adrelid) end
    ) order by a.attnum)
  from pg_attribute a
  left join pg_attrdef d on d.adrelid = a.attrelid and d.adnum = a.attnum
  where a.attnum > 0 and not a.attisdropped and a.attrelid =`;

/**
 * Covers tables, partitioned tables, views and materialized views. `json_agg` over no rows gives
 * null, hence each `coalesce`.
 */
const RELATIONS = `
  select json_agg(json_build_object(
    'name', c.relname,
    'columns', coalesce((${COLUMNS} c.oid), '[]'),
    'primaryKey', coalesce((
      select json_agg(a.attname order by array_position(k.conkey, a.attnum))
      from pg_constraint k
      join pg_attribute a on a.attrelid = k.conrelid and a.attnum = any (k.conkey)
      where k.conrelid = c.oid and k.contype = 'p'), '[]')
  ))::text as value
  from pg_class c
  where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'p', 'v', 'm')`;

/**
 * `oneToOne` holds when a primary key or unique constraint lies within the referring columns: with
 * a key on (a, b), `unique (a)` is enough, but `unique (a, b, c)` is not.
 */
const FOREIGN_KEYS = `
  select json_agg(json_build_object(
    'name', k.conname,
    'table', c.relname,
    'columns', (select json_agg(a.attname order by array_position(k.conkey, a.attnum))
      from pg_attribute a where a.attrelid = k.conrelid and a.attnum = any (k.conkey)),
    'foreignTable', f.relname,
    'foreignColumns', (select json_agg(a.attname order by array_position(k.confkey, a.attnum))
      from pg_attribute a where a.attrelid = k.confrelid and a.attnum = any (k.confkey)),
    'oneToOne', exists (select from pg_constraint u where u.conrelid = k.conrelid
      and u.contype in ('p', 'u') and u.conkey <@ k.conkey)
  ))::text as value
  from pg_constraint k
  join pg_class c on c.oid = k.conrelid
  join pg_class f on f.oid = k.confrelid
  where k.contype = 'f'
    and c.relnamespace = 'public'::regnamespace and f.relnamespace = 'public'::regnamespace`;

/**
 * Defaults belong to the last arguments: with three arguments and one default, only position 3 is
 * greater than 3 - 1 and so optional. `columns` comes from the output arguments if there are some,
 * else from the composite type returned, and stays null for a plain value.
 */
const ROUTINES = `
  select json_agg(json_build_object(
    'name', p.proname,
    'arguments', coalesce((
      select json_agg(json_build_object(
        'name', a.name,
        'type', format_type(a.type, null),
        'optional', a.position > p.pronargs - p.pronargdefaults) order by a.position)
      from unnest(p.proargtypes::oid[], p.proargnames[1:p.pronargs])
        with ordinality as a (type, name, position)), '[]'),
    'returnsSet', p.proretset,
    'returnsVoid', p.prorettype = 'void'::regtype,
    'columns', case
      when p.proargmodes && '{o,b,t}'::"char"[] then (
        select json_agg(json_build_object(
          'name', a.name, 'type', format_type(a.type, null), 'default', null) order by a.position)
        from unnest(p.proallargtypes, p.proargnames, p.proargmodes)
          with ordinality as a (type, name, mode, position)
        where a.mode in ('o', 'b', 't'))
      when t.typtype = 'c' then (${COLUMNS} t.typrelid)
    end,
    'readOnly', p.provolatile <> 'v'
  ))::text as value
  from pg_proc p
  join pg_type t on t.oid = p.prorettype
  where p.pronamespace = 'public'::regnamespace and p.prokind = 'f'
    and p.prorettype not in ('trigger'::regtype, 'event_trigger'::regtype)`;

/**
 * Expects one row whose `value` is the whole list as JSON text. Null, which `json_agg` gives for
 * no rows, becomes an empty list.
 */
async function readList<Item>(db: PGlite, sql: string): Promise<Item[]> {
  const { rows } = await db.query<{ value: string | null }>(sql);
  return JSON.parse(rows[0]?.value ?? '[]') as Item[];
}

/** What the database offers to clients; every name in a request is looked up here. */
export async function readCatalog(db: PGlite): Promise<Catalog> {
  const relations = await readList<Relation>(db, RELATIONS);
  const routines = new Map<string, Routine[]>();
  for (const routine of await readList<Routine>(db, ROUTINES)) {
    routines.set(routine.name, [...(routines.get(routine.name) ?? []), routine]);
  }
  return {
    relations: new Map(relations.map((relation) => [relation.name, relation])),
    foreignKeys: await readList<ForeignKey>(db, FOREIGN_KEYS),
    routines,
  };
}

/*
 * Turns the address of a request into a `ReadQuery`, a tree of columns, relations, filters and
 * order, without knowing the database; whether a column exists is not decided here.
 * `parseReadQuery` sorts the keys and `parseSelect` calls it again for each embedded relation,
 * with the entries that were written under its name. Filters become `Condition` trees through
 * `parseTest` and `parseGroup`. Lists at every level go through `splitList`, which also limits how
 * deep brackets may go, and with them the recursion.
 */
import { restError } from './errors';

/** `data->place->>city` names a value inside a JSON column. */
export interface ColumnPath {
  readonly column: string;
  readonly steps: readonly { readonly key: string; readonly asText: boolean }[];
}

export type Condition =
  | {
      readonly kind: 'test';
      readonly path: ColumnPath;
      readonly negated: boolean;
      readonly operator: string;
      readonly quantifier: 'any' | 'all' | null;
      /**
       * The text after the operator. For `in` it still has its round brackets, and its items are
       * still quoted.
       */
      readonly value: string;
    }
  | {
      readonly kind: 'and' | 'or';
      readonly negated: boolean;
      readonly parts: readonly Condition[];
    };

export interface SelectedColumn {
  readonly kind: 'column';
  readonly path: ColumnPath;
  readonly alias: string | null;
  readonly cast: string | null;
}

export interface SelectedRelation {
  readonly kind: 'relation';
  readonly name: string;
  readonly alias: string | null;
  /** A foreign key or column that tells which of several connections is meant. */
  readonly hint: string | null;
  /**
   * Drops the outer rows that have no match in this relation.
   */
  readonly inner: boolean;
  readonly query: ReadQuery;
}

export interface ReadQuery {
  readonly select: readonly (SelectedColumn | SelectedRelation)[];
  readonly where: readonly Condition[];
  readonly order: readonly {
    readonly path: ColumnPath;
    readonly descending: boolean;
    readonly nulls: 'first' | 'last' | null;
  }[];
  readonly limit: number | null;
  readonly offset: number;
}

function parseError(message: string, details: string) {
  return restError(400, 'PGRST100', message, details);
}

/** Deeper filters would end the database, see `nesting.ts`. */
const MAX_BRACKETS = 50;

/** Splits at commas outside of quotes, brackets and braces. */
export function splitList(text: string): string[] {
  const parts: string[] = [];
  let depth = 0;
  let deepest = 0;
  let quoted = false;
  let start = 0;
  for (let index = 0; index < text.length; index += 1) {
    const character = text[index];
    if (quoted) {
      // The character after a backslash is skipped, so `\"` doesn't end the quoted part.
      if (character === '\\') index += 1;
      else if (character === '"') quoted = false;
    } else if (character === '"') quoted = true;
    else if (character === '(' || character === '{' || character === '[') {
      depth += 1;
      deepest = Math.max(deepest, depth);
    } else if (character === ')' || character === '}' || character === ']') depth -= 1;
    else if (character === ',' && depth === 0) {
      parts.push(text.slice(start, index));
      start = index + 1;
    }
  }
  if (deepest > MAX_BRACKETS)
    throw parseError('"failed to parse"', 'too many brackets in brackets');
  if (depth !== 0 || quoted) {
    throw parseError(`"failed to parse (${text})"`, 'unbalanced brackets or quotes');
  }
  // The last part is added even when it is empty: an empty text gives one empty item, not an empty
  // list, and callers who need the latter must test for it first.
  parts.push(text.slice(start));
  return parts;
}

/**
 * Removes quotes only when they enclose the whole text, then resolves escapes: `"a\"b"` becomes
 * `a"b`. Other text comes back unchanged.
 */
export function unquote(text: string): string {
  return /^".*"$/s.test(text) ? text.slice(1, -1).replace(/\\(.)/gs, '$1') : text;
}

function parsePath(text: string): ColumnPath {
  // The capturing group makes `split` keep the arrows: `data->place->>city` gives `data`, `->`,
  // `place`, `->>`, `city`. After the column, the rest is therefore pairs of arrow and key, hence
  // the steps of two.
  const [column = '', ...rest] = text.split(/(->>?)/);
  const steps = [];
  for (let index = 0; index < rest.length; index += 2) {
    steps.push({ key: unquote(rest[index + 1] ?? ''), asText: rest[index] === '->>' });
  }
  return { column: unquote(column.trim()), steps };
}

/**
 * `match` and `imatch` are missing on purpose: PostgreSQL works on a regular expression as deep as it
 * is long, and beyond Node's stack the requests of others would fail with it.
 */
const OPERATION =
  /^(not\.)?(eq|neq|gte|gt|lte|lt|like|ilike|isdistinct|is|in|cs|cd|ov)(?:\((any|all)\))?\.(.*)$/s;

function parseTest(path: string, operation: string): Condition {
  // Everything after the operator's dot is the value, further dots included: `not.eq.1.5` is a
  // negated `eq` with the value `1.5`.
  const [, not, operator, quantifier, value] = OPERATION.exec(operation) ?? [];
  if (!operator || value === undefined) {
    throw parseError(
      `"failed to parse filter (${operation})" (line 1, column 1)`,
      'unexpected operator, expecting eq, gt, in, is, like or another known one',
    );
  }
  return {
    kind: 'test',
    path: parsePath(path),
    negated: Boolean(not),
    operator,
    quantifier: quantifier === 'any' || quantifier === 'all' ? quantifier : null,
    value,
  };
}

/** One member of `or=(…)`: `name.eq.Ира`, `and(…)` or `not.or(…)`. */
function parseMember(text: string): Condition {
  const [, not, kind, inner] = /^(not\.)?(and|or)\((.*)\)$/s.exec(text.trim()) ?? [];
  // The outer `splitList` has already counted these inner brackets, so this recursion can't go
  // deeper than `MAX_BRACKETS`.
  if (inner !== undefined) return parseGroup(kind as 'and' | 'or', Boolean(not), `(${inner})`);
  // The path ends at the first dot outside quotes: `"a.b".eq.1` tests the column `a.b`.
  const dot = /^("(?:[^"\\]|\\.)*"|[^."])+/s.exec(text.trim())?.[0].length ?? 0;
  const test = parseTest(text.trim().slice(0, dot), text.trim().slice(dot + 1));
  // In a group, quotes protect commas and brackets within a value, so they come off here. `in`
  // must keep them until its own list has been split.
  return test.kind === 'test' && test.operator !== 'in'
    ? { ...test, value: unquote(test.value) }
    : test;
}

function parseGroup(kind: 'and' | 'or', negated: boolean, text: string): Condition {
  const inner = /^\((.*)\)$/s.exec(text.trim())?.[1];
  if (inner === undefined) {
    throw parseError(`"failed to parse logic tree (${text})"`, 'expecting "("');
  }
  return { kind, negated, parts: splitList(inner).map(parseMember) };
}

function parseOrder(text: string): ReadQuery['order'] {
  return splitList(text).map((term) => {
    // The path matches as little as possible, which leaves the suffixes to their groups:
    // `name.desc.nullslast` is the column `name`, descending, nulls last.
    const [, path, direction, nulls] =
      /^(.+?)(?:\.(asc|desc))?(?:\.nulls(first|last))?$/.exec(term.trim()) ?? [];
    if (!path) throw parseError(`"failed to parse order (${text})"`, 'expecting a column');
    return {
      path: parsePath(path),
      descending: direction === 'desc',
      nulls: nulls === 'first' || nulls === 'last' ? nulls : null,
    };
  });
}

function parseCount(name: string, text: string): number {
  // Fifteen digits always fit exactly into a JavaScript number. Signs, fractions and an empty text
  // are refused.
  if (!/^\d{1,15}$/.test(text)) {
    throw parseError(`"failed to parse ${name} (${text})"`, 'expecting a whole number');
  }
  return Number(text);
}

/** The widest table has half as many columns; each of these is read for up to 1,000 rows. */
const MAX_SELECTED = 50;
/** PostgreSQL plans a query for each of them. */
const MAX_RELATIONS = 5;

/** `signs.limit=1`: what an address says about an embedded relation. */
type RelationEntry = readonly [relation: string, key: string, value: string];

function parseSelect(text: string, entries: readonly RelationEntry[]): ReadQuery['select'] {
  // Entries that no relation has claimed yet. What remains at the end was written for a relation
  // that isn't selected, and is an error.
  let left = entries;
  const selected = splitList(text)
    .map((item) => item.trim())
    .filter(Boolean)
    .map((item): SelectedColumn | SelectedRelation => {
      // `author:users!fk!inner(id,name)` splits into the alias `author`, the name `users`, the
      // marks `!fk!inner` and the inner list `id,name`.
      const embedded = /^(?:([^:()]+):)?([^:()!]+)((?:![^!()]+)*)\((.*)\)$/s.exec(item);
      if (embedded) {
        const [, alias = null, name = '', marks = '', inner = ''] = embedded;
        const hints = marks.split('!').filter(Boolean);
        // As on hosted projects, the first relation with that name or alias has all that is said under
        // it, so two lists of one table need an alias each.
        const isOwn = ([relation]: RelationEntry) => relation === alias || relation === name;
        const own = left.filter(isOwn).map(([, key, value]) => [key, value] as const);
        left = left.filter((entry) => !isOwn(entry));
        // The entries have lost their prefix by now, so `signs.limit=1` is read as a plain
        // `limit=1` of the inner query. Empty brackets select all columns.
        const query = parseReadQuery([['select', inner || '*'], ...own]);
        // Each further level multiplies the rows: three would keep the database from all others.
        if (query.select.some(({ kind }) => kind === 'relation')) {
          throw parseError(
            `"failed to parse select parameter (${item})"`,
            'relations in relations',
          );
        }
        return {
          kind: 'relation',
          name,
          alias,
          hint: hints.find((hint) => hint !== 'inner' && hint !== 'left') ?? null,
          inner: hints.includes('inner'),
          query,
        };
      }
      // `label:data->>city::text` has an alias, a path and a cast. The lookahead after the colon
      // keeps `price::int` from being read as an alias `price`.
      const [, alias = null, path = '', cast = null] =
        /^(?:("(?:[^"]|"")+"|[^":]+):(?!:))?(.+?)(?:::([a-z0-9_ ]+(?:\[\])?))?$/s.exec(item) ?? [];
      return {
        kind: 'column',
        path: parsePath(path),
        alias: alias === null ? null : unquote(alias),
        cast,
      };
    });
  const relations = selected.filter(({ kind }) => kind === 'relation');
  if (selected.length > MAX_SELECTED || relations.length > MAX_RELATIONS) {
    throw parseError('"failed to parse select parameter"', 'too many columns or relations');
  }
  const [unknown] = left;
  if (unknown) {
    const message = `'${unknown[0]}' is not an embedded resource in this request`;
    throw restError(400, 'PGRST108', message);
  }
  return selected;
}

/** Reads the address of a request; `reserved` names belong to someone else, such as arguments. */
export function parseReadQuery(
  entries: Iterable<readonly [string, string]>,
  reserved: ReadonlySet<string> = new Set(),
): ReadQuery {
  let select = '*';
  const where: Condition[] = [];
  let order: ReadQuery['order'] = [];
  let limit: number | null = null;
  let offset = 0;
  const embedded: RelationEntry[] = [];
  for (const [key, value] of entries) {
    if (reserved.has(key) || key === 'columns' || key === 'on_conflict') continue;
    // Must be tried before the relation pattern, which `not.or` would match too, as a relation
    // called `not`.
    const [, not, group] = /^(not\.)?(and|or)$/.exec(key) ?? [];
    // Only the first dot separates: `signs.order` says something about `signs`. Keys with a quote
    // or an arrow before that dot, such as `data->>a.b`, stay filters on a column.
    const [, relation, rest] = /^([^.">]+)\.(.+)$/s.exec(key) ?? [];
    if (key === 'select') select = value;
    else if (key === 'order') order = parseOrder(value);
    else if (key === 'limit') limit = parseCount(key, value);
    else if (key === 'offset') offset = parseCount(key, value);
    else if (group) where.push(parseGroup(group as 'and' | 'or', Boolean(not), value));
    else if (relation && rest) embedded.push([relation, rest, value]);
    else where.push(parseTest(key, value));
  }
  // The select list is parsed last, because entries for embedded relations may stand before or
  // after it in the address.
  return { select: parseSelect(select, embedded), where, order, limit, offset };
}

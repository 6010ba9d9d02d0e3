import type { PGlite } from '@electric-sql/pglite';

import { asCaller, type Caller } from '../database/caller';
import { identifier } from '../rest/sql';

/*
 * What changes in the published tables. Triggers tell the table and the key of a row, never its
 * content: whoever listens gets the row as their own rights show it, or hears nothing.
 */

export interface Change {
  readonly table: string;
  readonly type: 'INSERT' | 'UPDATE';
  readonly key: Readonly<Record<string, unknown>>;
}

export type Row = Readonly<Record<string, unknown>>;

export interface Changes {
  /** The tables whose changes are told. */
  readonly tables: ReadonlySet<string>;
  /** Answers how to end it. */
  subscribe(listener: (change: Change) => void): () => void;
  /** The changed row; null when the caller may not see it. */
  read(caller: Caller, change: Change): Promise<Row | null>;
  close(): Promise<void>;
}

const CHANNEL = 'changes';

/** Made anew at every start, so that a new migration only has to publish its table. */
const TRIGGERS = `
  create schema if not exists realtime;
  create or replace function realtime.tell_change() returns trigger
  language plpgsql security definer set search_path = '' as $$
  begin
    perform pg_notify('${CHANNEL}', jsonb_build_object('table', tg_table_name, 'type', tg_op, 'key', (
      select jsonb_object_agg(field, to_jsonb(new) -> field) from unnest(tg_argv[:]) field))::text);
    return null;
  end $$;
  do $$
  declare
    published record;
  begin
    for published in
      select format('%I.%I', t.schemaname, t.tablename) as name, (
        select string_agg(quote_literal(a.attname), ', ') from pg_index i
        join pg_attribute a on a.attrelid = i.indrelid and a.attnum = any (i.indkey)
        where i.indrelid = format('%I.%I', t.schemaname, t.tablename)::regclass and i.indisprimary) as key
      from pg_publication_tables t where t.pubname = 'supabase_realtime' and t.schemaname = 'public'
    loop
      execute format(
        'create or replace trigger tell_change after insert or update on %s
         for each row execute function realtime.tell_change(%s)', published.name, published.key);
    end loop;
  end $$;`;

export async function watchChanges(db: PGlite): Promise<Changes> {
  await db.exec(TRIGGERS);
  const { rows } = await db.query<{ name: string }>(
    `select tablename as name from pg_publication_tables
     where pubname = 'supabase_realtime' and schemaname = 'public'`,
  );
  const listeners = new Set<(change: Change) => void>();
  const stopListening = await db.listen(CHANNEL, (payload) => {
    const change = JSON.parse(payload) as Change;
    for (const listener of [...listeners]) listener(change);
  });
  return {
    tables: new Set(rows.map(({ name }) => name)),
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    read: (caller, { table, key }) =>
      asCaller(
        db,
        caller,
        async (tx) => {
          const source = `public.${identifier(table)}`;
          const isRow = Object.keys(key).map(
            (name) => `row.${identifier(name)} = key.${identifier(name)}`,
          );
          const found = await tx.query<{ record: Row }>(
            `select to_jsonb(row) as record
             from jsonb_populate_record(null::${source}, $1::text::jsonb) key
             join ${source} row on ${isRow.join(' and ')}`,
            [JSON.stringify(key)],
          );
          return found.rows[0]?.record ?? null;
        },
        { readOnly: true },
      ),
    close: stopListening,
  };
}

/*
 * Asks the system catalogues of Postgres whether the finished schema keeps its rules on access,
 * deletion and texts. Most queries list what breaks a rule, so the expected answer is empty and a
 * failure names the culprit. Tests that have to change the schema do so in a transaction which
 * they roll back, as the others read the same database.
 */
import PUBLIC_TEXT_POLICY from '@/lib/publicText/policy.json';
import { startTestBackend, type TestBackend } from '@/test/backend';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());

/**
 * The query has to call its one column name, since nothing else of a row is kept.
 */
async function column(sql: string): Promise<unknown[]> {
  const { rows } = await backend.db.query<{ name: unknown }>(sql);
  return rows.map(({ name }) => name);
}

/**
 * Goes right after a column that holds a schema, as in relnamespace or pronamespace, and limits
 * the query to the two schemas of the project.
 */
const OURS = `in ('public'::regnamespace, 'private'::regnamespace)`;

test('row security is on for every table', async () => {
  expect(
    await column(`select oid::regclass::text as name from pg_class
      where relkind in ('r', 'p') and relnamespace ${OURS} and not relrowsecurity`),
  ).toEqual([]);
});

test('no function can be led astray by a search path', async () => {
  // A function without settings has null in proconfig. Without coalesce the condition would be
  // null for it, and it would be missing from the list.
  expect(
    await column(`select oid::regprocedure::text as name from pg_proc
      where pronamespace ${OURS} and not coalesce('search_path=""' = any (proconfig), false)
        -- Those that only "return" something have been read when they were made.
        and prosqlbody is null`),
  ).toEqual([]);
});

test('whoever is not signed in reaches only what is meant for everyone', async () => {
  // Postgres lets everyone execute a new function unless that right is revoked. One that was
  // forgotten turns up here, as the rights of anon include those given to everyone.
  expect(
    await column(`select proname as name from pg_proc
      where pronamespace ${OURS} and has_function_privilege('anon', oid, 'execute') order by 1`),
  ).toEqual([
    'account_is_gone',
    'read_map_icon_catalog',
    'read_mobile_catalog',
    'read_mobile_races',
    'social_event_author',
  ]);
  // One of the four rights is enough for a table or view to be listed.
  expect(
    await column(`select relname as name from pg_class
      where relnamespace ${OURS} and relkind in ('r', 'p', 'v')
        and has_table_privilege('anon', oid, 'select, insert, update, delete') order by 1`),
  ).toEqual(['mobile_app_releases', 'social_events']);
});

test('nobody hears of what others delete', async () => {
  expect(
    await column(`select pubname as name from pg_publication where pubdelete or pubtruncate`),
  ).toEqual([]);
});

/** The words of a statement itself, without those in brackets. */
function ownWords(source: string, start: number): string {
  let depth = 0;
  let words = '';
  for (const character of source.slice(start)) {
    // A closing bracket counts before the character is kept and an opening one after it, so both
    // stay and what is between them goes: "set a = (select b where c) where d" becomes "set a = ()
    // where d". A depth below zero means that the statement itself stood in brackets, which end it
    // as a semicolon would.
    if (character === ')') depth -= 1;
    if (depth < 0 || (depth === 0 && character === ';')) break;
    if (depth === 0) words += character;
    if (character === '(') depth += 1;
  }
  return words;
}

test('no function changes a whole table, which a hosted project refuses', async () => {
  const sources = await column(`select proname || ': ' || prosrc as name from pg_proc
    where pronamespace ${OURS}`);
  const changes = sources.flatMap((source) => {
    // Comments go first, so that a "where" in one of them can't pass for a condition.
    const code = String(source).replace(/--.*/g, '');
    // With the schema before its name only a table can follow.
    return [...code.matchAll(/\b(?:update|delete\s+from)\s+(?:only\s+)?\w+\./gi)].map(
      ({ index }) => `${code.split(':', 1)[0]}: ${ownWords(code, index)}`,
    );
  });
  // Guards the pattern itself: if it stopped matching, the list below would be empty and prove
  // nothing.
  expect(changes.length).toBeGreaterThan(100);
  expect(changes.filter((change) => !/\bwhere\b/i.test(change))).toEqual([]);
});

test('a dump that is restored whole opens nothing', async () => {
  await backend.db.transaction(async (tx) => {
    // What a new project has granted by the time when the rows arrive.
    for (const kind of ['tables', 'sequences', 'functions']) {
      // The default privileges matter as much as the grants: they would open whatever is created
      // afterwards.
      await tx.exec(`grant all on all ${kind} in schema public to anon, authenticated;
        alter default privileges in schema public grant all on ${kind} to anon, authenticated`);
    }
    // The update leaves the values as they are, yet after it the grants must be gone. The table
    // and the function made after it show that the default privileges are gone too.
    await tx.exec(`update private.upkeep_steps set step = step;
      create table public.of_later (id integer);
      create function public.of_later() returns integer language sql return 1`);
    const { rows } = await tx.query(
      `with riders (role) as (values ('anon'), ('authenticated'))
      select role, proname as name from riders, pg_proc
        where pronamespace = 'public'::regnamespace and has_function_privilege(role, oid, 'execute')
      union all select role, relname from riders, pg_class
        where relnamespace = 'public'::regnamespace and relkind in ('r', 'p', 'v')
          and has_any_column_privilege(role, oid, 'select, insert, update')`,
    );
    // Even the functions that are otherwise meant for everyone are closed at this point.
    expect(rows).toEqual([]);
    await tx.rollback();
  });
});

test('what belongs to an account goes with it', async () => {
  expect(
    await column(`select conrelid::regclass || ' ' || conname as name from pg_constraint
      where contype = 'f' and confrelid in ('auth.users'::regclass, 'public.profiles'::regclass)
        and confdeltype not in ('c', 'n')`),
  ).toEqual([]);
});

test('public texts are checked after the rules for their lengths', async () => {
  // Bit 2 of tgtype marks a trigger that runs before the row is written. Constraints are checked
  // after such triggers but ahead of the later ones, so a text that is too long is refused by its
  // constraint first.
  expect(
    await column(`select tgrelid::regclass::text as name from pg_trigger
      where tgfoid = 'private.check_public_texts'::regproc and tgtype & 2 <> 0`),
  ).toEqual([]);
});

test('every text that riders write has a length', async () => {
  // Generated columns are left out, as nobody writes them. A foreign key counts like a check,
  // because it admits only texts that exist in the other table.
  expect(
    await column(`select attrelid::regclass || ' ' || attname as name
      from pg_attribute join pg_class c on c.oid = attrelid
      where relkind = 'r' and relnamespace ${OURS} and attnum > 0 and not attisdropped
        and atttypid in ('text'::regtype, 'text[]'::regtype) and attgenerated = ''
        -- Riders write some tables themselves. Of the others, those with words for the public.
        and case when has_any_column_privilege('authenticated', c.oid, 'insert, update')
          then has_column_privilege('authenticated', c.oid, attname, 'insert, update')
          else exists (select from pg_trigger where tgrelid = c.oid
            and tgfoid in ('private.check_public_texts'::regproc, 'private.check_may_reach_all'::regproc)) end
        and not exists (select from pg_constraint
          where conrelid = c.oid and contype in ('c', 'f') and attnum = any (conkey))`),
  ).toEqual([]);
});

test('every table can get a column with a default', async () => {
  const tables = await column(`select oid::regclass::text as name from pg_class
    where relkind = 'r' and relnamespace ${OURS}`);
  await backend.db.transaction(async (tx) => {
    for (const table of tables) {
      // The names come from regclass, which adds the schema and quotes where they are needed, so
      // they can stand in the statement as they are.
      await tx.exec(`alter table ${String(table)} add column another integer default 1`);
    }
    await tx.rollback();
  });
});

test('words typed letter by letter are found, and ordinary ones are let through', async () => {
  const texts = ['е.б.а.т.ь', 'е-ба-ть', 'её вал', 'Ева Т.', 'сшить чехол'];
  expect(
    await column(
      `select private.is_public_text(text) as name from unnest(array['${texts.join("','")}']) text`,
    ),
  ).toEqual([false, false, true, true, true]);
});

test('the backend checks public texts by the rules of the app', async () => {
  // Which columns they hold for is said by the triggers of each table.
  const { fields: _, ...policy } = PUBLIC_TEXT_POLICY;
  // Compares the whole list, so the table must hold exactly one row, equal to the app's policy
  // without its fields.
  expect(await column(`select policy - 'fields' as name from private.public_text_policy`)).toEqual([
    policy,
  ]);
});

import PUBLIC_TEXT_POLICY from '@/lib/publicText/policy.json';
import { startTestBackend, type TestBackend } from '@/test/backend';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());

async function column(sql: string): Promise<unknown[]> {
  const { rows } = await backend.db.query<{ name: unknown }>(sql);
  return rows.map(({ name }) => name);
}

const OURS = `in ('public'::regnamespace, 'private'::regnamespace)`;

test('row security is on for every table', async () => {
  expect(
    await column(`select oid::regclass::text as name from pg_class
      where relkind in ('r', 'p') and relnamespace ${OURS} and not relrowsecurity`),
  ).toEqual([]);
});

test('no function can be led astray by a search path', async () => {
  expect(
    await column(`select oid::regprocedure::text as name from pg_proc
      where pronamespace ${OURS} and not coalesce('search_path=""' = any (proconfig), false)
        -- Those that only "return" something have been read when they were made.
        and prosqlbody is null`),
  ).toEqual([]);
});

test('whoever is not signed in reaches only what is meant for everyone', async () => {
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
  expect(
    await column(`select relname as name from pg_class
      where relnamespace ${OURS} and relkind in ('r', 'p', 'v')
        and has_table_privilege('anon', oid, 'select, insert, update, delete') order by 1`),
  ).toEqual(['mobile_app_releases', 'social_events']);
});

test('what belongs to an account goes with it', async () => {
  expect(
    await column(`select conrelid::regclass || ' ' || conname as name from pg_constraint
      where contype = 'f' and confrelid in ('auth.users'::regclass, 'public.profiles'::regclass)
        and confdeltype not in ('c', 'n')`),
  ).toEqual([]);
});

test('public texts are checked after the rules for their lengths', async () => {
  expect(
    await column(`select tgrelid::regclass::text as name from pg_trigger
      where tgfoid = 'private.check_public_texts'::regproc and tgtype & 2 <> 0`),
  ).toEqual([]);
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
  expect(await column(`select policy - 'fields' as name from private.public_text_policy`)).toEqual([
    policy,
  ]);
});

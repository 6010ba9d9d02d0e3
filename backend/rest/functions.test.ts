/*
 * Calls database functions through the Supabase client against a running test backend, covering
 * arguments, results and errors. All tests share one backend and one signed-up client, which works
 * because the functions created here store nothing.
 */
import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '@/test/backend';

let backend: TestBackend;
let db: SupabaseClient;

beforeAll(async () => {
  backend = await startTestBackend();
  db = (await backend.createRider()).client;
  // `fail` raises whatever SQLSTATE it is given, so a test can pick the code that the backend has
  // to translate.
  await backend.db.exec(`
    create function public.add(a integer, b integer default 1) returns integer language sql as 'select a + b';
    create function public.echo(value jsonb, ids uuid[], note text) returns jsonb language sql
      as 'select jsonb_build_object(''value'', value, ''ids'', ids, ''note'', note)';
    create function public.numbers(top integer) returns table (n integer, square integer)
      language sql as 'select n, n * n from generate_series(1, top) n';
    create function public.nothing() returns void language sql as '';
    create function public.fail(code text) returns void language plpgsql as $$
    begin
      if code = 'raise' then raise exception 'ride_gone' using detail = 'why', hint = 'how'; end if;
      raise exception 'custom' using errcode = code;
    end $$;
    grant execute on all functions in schema public to authenticated;
  `);
});
afterAll(() => backend.close());

test('passes arguments by name and type, and answers what the function returns', async () => {
  // `b` is left out and takes its default: 2 + 1.
  expect((await db.rpc('add', { a: 2 })).data).toBe(3);
  // With `get` the arguments travel as text in the address and must become integers again before
  // they are added.
  expect((await db.rpc('add', { a: 2, b: 3 }, { get: true })).data).toBe(5);
  const ids = ['00000000-0000-4000-8000-000000000001'];
  const value = { deep: [1, null, 'ё'] };
  expect((await db.rpc('echo', { value, ids, note: null })).data).toEqual({
    value,
    ids,
    note: null,
  });
  expect((await db.rpc('nothing')).data).toBeNull();
  // Filter, order and limit work on the rows returned: of 1 to 5, 3 to 5 pass, and the two highest
  // stay.
  const rows = db.rpc('numbers', { top: 5 }).gt('n', 2).order('n', { ascending: false }).limit(2);
  expect((await rows).data).toEqual([
    { n: 5, square: 25 },
    { n: 4, square: 16 },
  ]);
});

test('failures keep code, message, details and hint', async () => {
  expect(await db.rpc('fail', { code: 'raise' })).toMatchObject({
    status: 400,
    error: { code: 'P0001', message: 'ride_gone', details: 'why', hint: 'how' },
  });
  expect(await db.rpc('fail', { code: '23505' })).toMatchObject({ status: 409 });
  expect(await db.rpc('fail', { code: 'PT418' })).toMatchObject({ status: 418 });
  // The function exists, but no overload takes `c`, so the message lists the names that were
  // given.
  expect(await db.rpc('add', { c: 1 })).toMatchObject({
    status: 404,
    error: { code: 'PGRST202', message: expect.stringContaining('public.add(c)') },
  });
  expect(await db.rpc('unknown')).toMatchObject({
    error: { code: 'PGRST202', message: expect.stringContaining('public.unknown without') },
  });
});

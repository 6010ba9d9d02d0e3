/*
 * Sends requests through supabase-js to a test backend and checks the rows, statuses and error
 * codes that the table routes answer with. One backend, two riders and the rows inserted below
 * serve the whole run, so the tests depend on their order: a write that isn't undone is seen by
 * those after it. Each case states what the client observes, not the SQL behind it.
 */
import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

/**
 * `db` is Maria's client, so a request runs as her unless it goes through `oleg.client` or a fresh
 * client.
 */
let backend: TestBackend;
let maria: TestRider;
let oleg: TestRider;
let db: SupabaseClient;

beforeAll(async () => {
  backend = await startTestBackend();
  maria = await backend.createRider('Мария');
  oleg = await backend.createRider('Олег');
  db = maria.client;
  // The rows carry the awkward cases: a comma inside a name, quotes inside a column's name, a null
  // distance, and a third trail without signs. The grant lets signed-in riders use tables that the
  // test has just created.
  await backend.db.exec(`
    create table public.trails (
      id integer primary key, name text not null unique, km numeric, tags text[] default '{}',
      place jsonb, "Odd ""name""" text, opened_at timestamptz default '2026-05-02 10:00:00.123+00'
    );
    create table public.signs (
      id integer primary key, trail_id integer references public.trails on delete cascade, text text
    );
    grant all on public.trails, public.signs to authenticated;
    insert into public.trails (id, name, km, tags, place, "Odd ""name""") values
      (1, 'Болото', 12.5, '{грязь,лес}', '{"region": {"code": "78"}}', 'a,b'),
      (2, 'Карьер', 3, '{песок}', '{"region": {"code": "47"}}', '(x)'),
      (3, 'Хребет, южный', null, '{лес}', null, '100%');
    insert into public.signs values (1, 1, 'Вход'), (2, 1, 'Выход'), (3, 2, 'Старт');
  `);
});
afterAll(() => backend.close());

/**
 * Takes the builder that `select` returns and gives back the same type, so a case can chain
 * several filters and the test can still add its order.
 */
type Filter = (query: ReturnType<ReturnType<SupabaseClient['from']>['select']>) => typeof query;

// Each case has a title, a filter and the ids it must leave. Null comparisons match nothing, so
// `km > 3` drops trail 3 as well as trail 2, whose distance is exactly 3. In the nested `or`,
// trail 3 comes in by its id and trail 2 by `km < 5` together with a name starting with К, where
// `*` stands for `%`. Containment works both ways: trail 1 isn't contained by лес and песок
// because it also has грязь.
test.each<[string, Filter, number[]]>([
  ['eq', (q) => q.eq('name', 'Хребет, южный'), [3]],
  ['neq and gt', (q) => q.neq('id', 2).gt('km', 3), [1]],
  ['in, with commas inside', (q) => q.in('name', ['Хребет, южный', 'Карьер']), [2, 3]],
  ['in nothing', (q) => q.in('id', []), []],
  ['is null', (q) => q.is('km', null), [3]],
  ['not is null', (q) => q.not('km', 'is', null), [1, 2]],
  ['ilike', (q) => q.ilike('name', '%БОЛ%'), [1]],
  ['or with and inside', (q) => q.or('id.eq.3,and(km.lt.5,name.like.К*)'), [2, 3]],
  ['or with a quoted value', (q) => q.or('name.eq."Хребет, южный",km.eq.3'), [2, 3]],
  ['array contains', (q) => q.contains('tags', ['лес']), [1, 3]],
  ['array contained by', (q) => q.containedBy('tags', ['лес', 'песок']), [2, 3]],
  ['array overlaps', (q) => q.overlaps('tags', ['грязь', 'песок']), [1, 2]],
  ['inside JSON', (q) => q.eq('place->region->>code', '47'), [2]],
  ['match', (q) => q.match({ id: 1, km: 12.5 }), [1]],
  ['a time', (q) => q.gte('opened_at', '2026-05-02T10:00:00.123Z').eq('id', 1), [1]],
  ['what looks like SQL', (q) => q.eq('name', `' or true --`), []],
  ['an odd column', (q) => q.eq('Odd "name"', '(x)'), [2]],
])('filters by %s', async (_name, filter, ids) => {
  // Without an order the database may return rows in any sequence, and the comparison with the
  // list of ids would be left to chance.
  const { data, error } = await filter(db.from('trails').select('id')).order('id');
  expect(error).toBeNull();
  expect(data).toEqual(ids.map((id) => ({ id })));
});

test('runs no regular expressions, which could break the requests of others', async () => {
  // Here `match` is the operator in the address, unlike the client's own `match()` above, which
  // spells out an equality for each key.
  const { status, error } = await db.from('trails').select('id').filter('name', 'match', 'а{1,50}');
  expect([status, error?.code]).toEqual([400, 'PGRST100']);
});

test('renders rows as PostgreSQL does, with aliases and values out of JSON', async () => {
  // `->>` gives text, so the code is the string '78' and not a number; the cast does the same to
  // `km`, which stays a number when it is selected plainly.
  const { data } = await db
    .from('trails')
    .select('number:id, km, opened_at, code:place->region->>code, text:km::text')
    .eq('id', 1)
    .single();
  expect(data).toEqual({
    number: 1,
    km: 12.5,
    opened_at: '2026-05-02T10:00:00.123+00:00',
    code: '78',
    text: '12.5',
  });
});

test('pages, orders and counts', async () => {
  const trails = db.from('trails');
  // Descending order would put nulls first by default, so `nullsFirst: false` matters: the
  // distances run 12.5, 3, null. The range counts from zero and includes both ends, which leaves
  // trails 2 and 3. Two rows out of a total of three make the status 206.
  const page = await trails
    .select('id', { count: 'exact' })
    .order('km', { ascending: false, nullsFirst: false })
    .range(1, 2);
  expect(page).toMatchObject({ data: [{ id: 2 }, { id: 3 }], count: 3, status: 206 });
  // A HEAD request has no body, so the count has to arrive in the headers.
  const head = await trails.select('*', { count: 'exact', head: true }).gt('id', 1);
  expect(head).toMatchObject({ data: null, count: 2 });
});

test('embeds related rows with filters, order and limit of their own', async () => {
  // A filter on the embedded table narrows the signs and not the trails: trail 3 stays with an
  // empty list. The limit counts per trail, since trails 1 and 2 each keep one sign.
  const { data } = await db
    .from('trails')
    .select('id, signs(text)')
    .neq('signs.text', 'Вход')
    .order('id', { referencedTable: 'signs', ascending: false })
    .limit(1, { referencedTable: 'signs' })
    .order('id');
  expect(data).toEqual([
    { id: 1, signs: [{ text: 'Выход' }] },
    { id: 2, signs: [{ text: 'Старт' }] },
    { id: 3, signs: [] },
  ]);
  // The same table is embedded twice, once under an alias. The order names the alias and the limit
  // names the table, yet both take effect on `last`, the first of the two; the second keeps both
  // signs.
  const twice = await db
    .from('trails')
    .select('last:signs(id), signs(id)')
    .order('id', { referencedTable: 'last', ascending: false })
    .limit(1, { referencedTable: 'signs' })
    .eq('id', 1);
  expect(twice.data).toEqual([{ last: [{ id: 2 }], signs: [{ id: 1 }, { id: 2 }] }]);
  // With `!inner` a filter on the embedded row also drops the outer rows that have no match, so
  // just sign 3 remains. A sign has one trail, which therefore comes as an object and not as a
  // list.
  const inner = await db.from('signs').select('id, trail:trails!inner(name)').eq('trail.id', 2);
  expect(inner.data).toEqual([{ id: 3, trail: { name: 'Карьер' } }]);
  const nested = await db.from('trails').select('signs(trails(signs(id)))');
  expect([nested.status, nested.error?.code]).toEqual([400, 'PGRST100']);
});

// The number is the first one refused: five relations pass and six don't, fifty columns pass and
// fifty-one don't. The index makes each alias different, so that no two parts share a key.
test.each([
  ['relations', (index: number) => `r${index}:signs(id)`, 6],
  ['columns', (index: number) => `c${index}:name`, 51],
])('reads no more %s at once than an honest request has', async (_name, part, count) => {
  const select = (length: number) => Array.from({ length }, (_, index) => part(index)).join();
  expect((await db.from('trails').select(select(count - 1))).status).toBe(200);
  expect((await db.from('trails').select(select(count))).status).toBe(400);
});

test('one row means one row', async () => {
  const trails = db.from('trails');
  expect((await trails.select('id').eq('id', 99).maybeSingle()).data).toBeNull();
  // `single` treats no row as an error, where `maybeSingle` above turns it into null.
  const none = await trails.select('id').eq('id', 99).single();
  expect([none.status, none.error?.code, none.error?.details]).toEqual([
    406,
    'PGRST116',
    'The result contains 0 rows',
  ]);
  // The update matches trails 2 and 3, which is one row too many. The refusal must also undo the
  // write, so the next line still finds the distance 3.
  const many = await trails.update({ km: 1 }).gt('id', 1).select().single();
  expect(many.error?.code).toBe('PGRST116');
  expect((await trails.select('km').eq('id', 2).single()).data).toEqual({ km: 3 });
});

test('writes, upserts and deletes, and answers what it wrote', async () => {
  const signs = db.from('signs');
  const row = { id: 10, trail_id: 1, text: 'Мост' };
  expect((await signs.insert(row).select('id, trails(name)').single()).data).toEqual({
    id: 10,
    trails: { name: 'Болото' },
  });
  // The same id again breaks the primary key, which is a conflict (409) and not a bad request.
  expect(await signs.insert(row)).toMatchObject({ status: 409, error: { code: '23505' } });
  // Without `onConflict` the primary key decides what a duplicate is. The first upsert overwrites
  // the text; the second is told to ignore duplicates and leaves it alone.
  await signs.upsert({ ...row, text: 'Брод' });
  await signs.upsert([{ ...row, text: 'не это' }], { ignoreDuplicates: true });
  expect((await signs.select('text').eq('id', 10).single()).data).toEqual({ text: 'Брод' });
  const trail = { id: 20, name: 'Карьер', km: 4 };
  // The conflict is looked for in the unique name here. Trail 2 keeps the distance 4 from now on,
  // so a later test can't expect 3.
  await db.from('trails').upsert({ id: 2, name: trail.name, km: 4 }, { onConflict: 'name' });
  const defaults = await db
    .from('trails')
    .insert(
      [
        { id: 21, name: 'A', tags: ['x'] },
        { id: 22, name: 'B' },
      ],
      { defaultToNull: false },
    )
    .select('tags');
  // The second row left `tags` out and gets the column's default, an empty array, instead of null.
  expect(defaults.data).toEqual([{ tags: ['x'] }, { tags: [] }]);
  const removed = await db.from('trails').delete().gt('id', 20).select('id');
  expect(removed.data).toHaveLength(2);
  expect((await signs.delete().eq('id', 10)).status).toBe(204);
});

// Each case has a title, a request, and the status, code and piece of the message expected. An
// unknown column has two codes: PostgreSQL's 42703 when it is read, and PGRST204 when it is
// written, because the names in a body are looked up before any SQL runs.
test.each([
  ['an unknown table', () => db.from('nothing').select(), 404, 'PGRST205', 'public.nothing'],
  [
    'an unknown column',
    () => db.from('trails').select('x'),
    400,
    '42703',
    'trails.x does not exist',
  ],
  ['a new unknown column', () => db.from('trails').insert({ x: 1 }), 400, 'PGRST204', "'x' column"],
  ['a broken value', () => db.from('trails').select().eq('id', 'x'), 400, '22P02', 'integer: "x"'],
  ['a missing value', () => db.from('trails').insert({ id: 30 }), 400, '23502', 'not-null'],
  [
    'a missing parent',
    () => db.from('signs').insert({ id: 9, trail_id: 99 }),
    409,
    '23503',
    'foreign',
  ],
  ['a write to all rows', () => db.from('trails').delete(), 400, '21000', 'WHERE'],
  [
    'a filter of rows that aren’t read',
    () => db.from('trails').select('id').eq('signs.id', 1),
    400,
    'PGRST108',
    "'signs' is not an embedded",
  ],
  [
    'no relationship',
    () => db.from('trails').select('profiles(id)'),
    400,
    'PGRST200',
    'relationship',
  ],
])('refuses %s in the known form', async (_name, request, status, code, message) => {
  expect(await request()).toMatchObject({
    status,
    error: { code, message: expect.stringContaining(message) },
  });
});

test('riders read and change their own profile, and nobody else’s', async () => {
  // The request has no filter although Oleg has a profile too: the rows of others are left out
  // without an error.
  expect((await db.from('profiles').select('id, name')).data).toEqual([
    { id: maria.id, name: 'Мария' },
  ]);
  // Changing somebody else's row is no error either; it matches nothing and returns an empty list.
  const foreign = await oleg.client
    .from('profiles')
    .update({ bio: 'чужое' })
    .eq('id', maria.id)
    .select();
  expect(foreign).toMatchObject({ data: [], error: null });
  // A column that riders may not write gives PostgreSQL's 42501. The status depends on the caller:
  // 403 for a signed-in rider, 401 for a client without a session.
  const level = await db.from('profiles').update({ xp: 9999 }).eq('id', maria.id);
  expect(level).toMatchObject({ status: 403, error: { code: '42501' } });
  expect(await backend.createClient().from('profiles').select()).toMatchObject({
    status: 401,
    error: { code: '42501' },
  });
});

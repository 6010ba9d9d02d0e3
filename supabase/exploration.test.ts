import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { addServerRides } from '@/test/serverRides';

let backend: TestBackend;
let rider: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
  rider = await backend.createRider();
});
afterAll(() => backend.close());

async function call(name: string, args: object = {}, by = rider) {
  const { data, error } = await by.client.rpc(`exploration_${name}`, args);
  if (error) throw new Error(error.message);
  return data;
}
const ID = 'apple_health:1';
const WORKOUT = {
  version: 1,
  id: ID,
  source: 'apple_health',
  startedAt: '2025-05-02T07:00:00.000Z',
  endedAt: '2025-05-02T08:00:00.000Z',
  fingerprint: 'f',
  catalogVersion: '1',
  coverage: null,
  buckets: [],
  placeMeters: {},
  distanceM: 0,
};
const put = (expected: number, payload: object | null = WORKOUT) =>
  call('put_health', {
    activity_id: ID,
    expected_revision: expected,
    payload,
    restore: payload !== null && expected > 0,
  });
const list = (by = rider) => call('list_activities', { after_id: '', page_size: 25 }, by);

test('imported workouts come with consent, in order, and go with it', async () => {
  await expect(put(0)).rejects.toThrow('exploration_consent_required');
  await call('set_health_consent', { enabled: true });
  const { revision: before } = await call('get_state');
  const first = await put(0);
  expect(await call('get_state')).toMatchObject({ revision: first, healthConsent: true });
  expect(first).toBeGreaterThan(before);
  await expect(put(0)).rejects.toThrow('exploration_revision_conflict');
  await expect(put(first, { ...WORKOUT, id: 'velq:1', source: 'velq' })).rejects.toThrow(
    'exploration_invalid_data',
  );
  const deleted = await put(first, null);
  expect(await list()).toMatchObject([{ id: ID, deleted: true, activity: null }]);
  await put(deleted);

  const other = await backend.createRider();
  expect(await list(other)).toEqual([]);
  await call('set_health_consent', { enabled: false });
  expect(await list()).toMatchObject([{ deleted: true, deletedReason: 'consent', activity: null }]);
});

test('a phone that reads the activities begins anew only when they have changed', async () => {
  const newcomer = await backend.createRider();
  const state = () => call('get_state', {}, newcomer);
  const confirm = async () => {
    const { revision } = await state();
    const sql = `select public.exploration_confirm($1, $2, '{}', null)`;
    await backend.db.query(sql, [newcomer.id, revision]);
    return revision;
  };
  const first = await confirm();
  expect(await state()).toMatchObject({ revision: first, confirmedRevision: first });

  const [ride] = await addServerRides(backend, newcomer.id);
  await backend.db.query('select public.exploration_keep_activity($1, $2)', [
    newcomer.id,
    { id: `velq:${ride}` },
  ]);
  const second = await confirm();
  expect(await state()).toMatchObject({ revision: second + 1, confirmedRevision: second + 1 });
});

test('rides are looked at before a phone asks, and first for whoever is waiting', async () => {
  const next = async () => {
    const { rows } = await backend.db.query<{ due: { id: string } }>(
      'select public.exploration_next_account() as due',
    );
    return rows[0]!.due.id;
  };
  await backend.db.query('delete from private.exploration_accounts');
  const [early, waiting] = [await backend.createRider(), await backend.createRider()];
  await addServerRides(backend, early.id);
  await addServerRides(backend, waiting.id, { count: 2 });
  expect(await next()).toBe(early.id);
  await call('get_state', {}, waiting);
  expect(await next()).toBe(waiting.id);
});

test('long histories are read in pieces, and are only so long', async () => {
  const { id } = await backend.createRider();
  const add = (from: number, to: number) =>
    backend.db.query(
      `insert into private.exploration_activities (profile_id, id, activity)
       select $1, 'apple_health:' || n, json_build_object('id', 'apple_health:' || n, 'text', repeat('x', 5000000))
       from generate_series($2::integer, $3) n`,
      [id, from, to],
    );
  await add(1, 3);
  const pages: string[][] = [];
  for (let after = ''; pages.at(-1)?.length !== 0; after = pages.at(-1)?.at(-1) ?? '') {
    const { rows } = await backend.db.query<{ page: { id: string }[] }>(
      'select public.exploration_account_activities($1, $2) as page',
      [id, after],
    );
    pages.push(rows[0]!.page.map((activity) => activity.id));
  }
  expect(pages).toEqual([['apple_health:1'], ['apple_health:2'], ['apple_health:3'], []]);
  // Packed, they are a thousandth of it.
  await expect(add(4, 10)).rejects.toThrow('exploration_limit');
});

test('riders reach nothing that the job uses', async () => {
  for (const name of ['next_account', 'publish_catalog', 'ride_track']) {
    await expect(call(name)).rejects.toThrow();
  }
  await expect(
    call('confirm', { p_account: rider.id, p_revision: 1, p_snapshot: {}, p_again_at: null }),
  ).rejects.toThrow('permission denied');
});

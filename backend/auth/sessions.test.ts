/*
 * Drives sessions and account management through the Supabase client against a test backend whose
 * clock the tests move. The backend and its database serve all tests here, while each test starts
 * at the real time with a rider of its own. Within a test the steps build on one another: which
 * refresh token was used before, and how long ago, decides what the next call gets.
 */
import { createClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';

const HOUR = 3_600_000;
let backend: TestBackend;
let maria: TestRider;
/**
 * The backend reads this variable whenever it asks for the time, so an assignment moves its clock
 * without waiting.
 */
let time = Date.now();
beforeAll(async () => {
  backend = await startTestBackend({ now: () => new Date(time) });
});
beforeEach(async () => {
  time = Date.now();
  maria = await backend.createRider('Мария');
});
afterAll(() => backend.close());

/**
 * A new client each time holds no session of its own, so the token given here is what counts.
 */
const refresh = (token: string) => {
  const client = backend.createClient();
  return client.auth.refreshSession({ refresh_token: token });
};

test('a session goes on with a new token each time', async () => {
  const first = await refresh(maria.session.refresh_token);
  expect(first.data.user?.id).toBe(maria.id);
  const second = await refresh(first.data.session!.refresh_token);
  expect(second.data.session?.refresh_token).not.toBe(first.data.session?.refresh_token);
});

test('a lost answer costs no session, and an old token that comes back ends it', async () => {
  const stolen = maria.session.refresh_token;
  const lost = await refresh(stolen);
  time += HOUR;
  // An hour is far beyond the ten seconds granted to repeats. The old token still works because
  // its direct successor hasn't been used yet, and it yields that same successor.
  const again = await refresh(stolen);
  expect(again.data.session?.refresh_token).toBe(lost.data.session?.refresh_token);

  // Using the successor proves that its answer arrived. From here on the first token is two
  // generations old, so its next return ends the session.
  const next = await refresh(again.data.session!.refresh_token);
  time += HOUR;
  expect((await refresh(stolen)).error).toMatchObject({
    status: 400,
    code: 'refresh_token_already_used',
  });
  // Even the newest token is worthless now, as its session is gone.
  expect((await refresh(next.data.session!.refresh_token)).error?.code).toBe(
    'refresh_token_not_found',
  );
});

test('signing out ends this session only', async () => {
  const other = await backend.signIn(maria.id);
  expect((await maria.client.auth.signOut({ scope: 'local' })).error).toBeNull();
  const client = backend.createClient();
  // The access token's signature is still good, but its session has no row. The client turns the
  // code `session_not_found` into this error.
  expect((await client.auth.getUser(maria.session.access_token)).error?.name).toBe(
    'AuthSessionMissingError',
  );
  expect((await client.auth.getUser(other.access_token)).data.user?.id).toBe(maria.id);
});

test('tokens that are expired, foreign or of no account are refused', async () => {
  const client = backend.createClient();
  const { access_token: token } = maria.session;
  // One more character spoils the signature.
  expect((await client.auth.getUser(`${token}x`)).error).toMatchObject({
    status: 403,
    code: 'bad_jwt',
  });
  time += 2 * HOUR;
  expect((await client.auth.getUser(token)).error?.code).toBe('bad_jwt');
  // The same expired token gets 403 from the auth routes but 401 with a code of its own from the
  // tables.
  const table = await fetch(`${backend.url}/rest/v1/profiles`, {
    headers: { apikey: backend.key, Authorization: `Bearer ${token}` },
  });
  expect([table.status, await table.json()]).toEqual([
    401,
    expect.objectContaining({ code: 'PGRST303', message: 'JWT expired' }),
  ]);
  // With the clock set back the token is valid again, so only the missing account can be the
  // reason for the refusal.
  time = Date.now();
  await backend.db.query('delete from auth.users where id = $1', [maria.id]);
  expect((await client.auth.getUser(token)).error?.code).toBe('user_not_found');
});

test('accounts are managed with the service key alone', async () => {
  const client = createClient(backend.url, backend.key, {
    global: { fetch: backend.fetch },
  });
  // Neither the project key nor a rider's own token carries the service role, not even for the
  // rider's own account.
  expect((await client.auth.admin.getUserById(maria.id)).error?.code).toBe('not_admin');
  expect((await maria.client.auth.admin.deleteUser(maria.id)).error?.code).toBe('not_admin');
  const bare = await backend.fetch(`${backend.url}/rest/v1/profiles`);
  expect(bare.status).toBe(401);
});

import { startTestBackend, type TestBackend } from '@/test/backend';

const MINUTE = 60_000;
let backend: TestBackend;
let time = Date.now();
beforeAll(async () => {
  backend = await startTestBackend({
    now: () => new Date(time),
    callNumbers: ['+78005550101', '+78005550102', '+78005550103'],
    phoneCountries: ['7', '375'],
  });
});
beforeEach(() => {
  time = Date.now();
});
afterAll(() => backend.close());

interface Answer {
  status: number;
  body: {
    status?: string;
    error?: { code: string };
    retry_after?: number;
    session?: { access_token: string; refresh_token: string };
    verification_id: string;
    challenge: string;
    call_number: { phone: string; label: string };
  };
}

async function ask(operation: string, body: object, token?: string): Promise<Answer> {
  const response = await backend.fetch(`http://localhost/api/mobile-auth/${operation}`, {
    method: 'POST',
    headers: token ? { Authorization: `Bearer ${token}` } : {},
    body: JSON.stringify(body),
  });
  return { status: response.status, body: (await response.json()) as Answer['body'] };
}

const start = (phone: string) => ask('start', { phone, mode: 'sign_in' });
const poll = ({ body: { verification_id, challenge } }: Answer) =>
  ask('status', { verification_id, challenge });

test('a new rider signs in by calling, and the next call finds the same account', async () => {
  const phone = '+79161234567';
  const check = await start(phone);
  expect(check.body.call_number).toEqual({ phone: '+78005550101', label: '+7 800 555-01-01' });
  expect((await poll(check)).body).toEqual({ status: 'pending' });
  expect(await backend.playCall(phone)).toBe(true);

  const client = backend.createClient();
  const { data } = await client.auth.setSession((await poll(check)).body.session!);
  expect(data.user).toMatchObject({ phone: '79161234567', phone_confirmed_at: expect.any(String) });
  const profile = await client.from('profiles').select('name, onboarding_completed').single();
  expect(profile.data).toEqual({ name: 'Райдер', onboarding_completed: false });

  // The first answer may have been lost: while the window is open, asking again works.
  const answers = await Promise.all([poll(check), poll(check), poll(check)]);
  expect(answers.map(({ body }) => body.status)).toEqual(['verified', 'verified', 'verified']);
  const sessions = await backend.db.query('select from auth.sessions where user_id = $1', [
    data.user!.id,
  ]);
  expect(sessions.rows).toHaveLength(1);
  time += 6 * MINUTE;
  expect((await poll(check)).body.error?.code).toBe('ATTEMPT_CONSUMED');
  const later = await start(phone);
  await backend.playCall(phone);
  const again = await client.auth.setSession((await poll(later)).body.session!);
  expect(again.data.user?.id).toBe(data.user?.id);
});

test('a call proves one check only, whoever else has begun one for the number', async () => {
  const phone = '+79162223344';
  const mine = await start(phone);
  const foreign = await start(phone);
  expect(foreign.body.call_number).not.toEqual(mine.body.call_number);
  expect(await start(phone)).toMatchObject({
    status: 409,
    body: { error: { code: 'ATTEMPT_IN_PROGRESS' }, retry_after: 300 },
  });
  await backend.playCall(phone, mine.body.call_number.phone);
  expect((await poll(mine)).body.status).toBe('verified');
  expect((await poll(foreign)).body.status).toBe('pending');
  expect(
    (await poll({ ...mine, body: { ...mine.body, challenge: foreign.body.challenge } })).body,
  ).toEqual({ error: { code: 'INVALID_CHALLENGE' } });
  time += 6 * MINUTE;
  expect((await poll(foreign)).body).toEqual({ status: 'expired' });
});

test('who signs in again and again waits when all numbers have been called', async () => {
  const phone = '+79164445566';
  for (let signIns = 0; signIns < 3; signIns += 1) {
    const check = await start(phone);
    await backend.playCall(phone, check.body.call_number.phone);
    expect((await poll(check)).body.status).toBe('verified');
  }
  expect((await start(phone)).body).toEqual({ error: { code: 'RATE_LIMITED' }, retry_after: 3600 });
  time += 60 * MINUTE;
  expect((await start(phone)).status).toBe(200);
});

test.each([
  ['again, or the provider reports the call again', '+79165550001', [0, 1]],
  ['again after the check', '+79165550002', [0, 50]],
  ['when the check has just expired', '+79165550003', [6]],
  ['in vain, and again later', '+79165550004', [6, 40, 90]],
])('nobody else is signed in when a rider calls %s', async (_, phone, calls) => {
  const begun = time;
  const own = await start(phone);
  const strangers: Answer[] = [];
  for (const minutes of calls) {
    time = begun + minutes * MINUTE;
    if (minutes > 0) strangers.push(await start(phone));
    await backend.playCall(phone, own.body.call_number.phone);
  }
  for (const stranger of strangers) {
    expect(stranger.status).toBe(200);
    const { rows } = await backend.db.query(
      'select called_at from private.phone_checks where id = $1',
      [stranger.body.verification_id],
    );
    expect(rows).toEqual([{ called_at: null }]);
  }
});

test('a deleted account leaves no number to strangers that its rider may call again', async () => {
  const rider = await backend.createRider('Ольга');
  const phone = '+79165550005';
  const check = await ask('start', { phone, mode: 'phone_change' }, rider.session.access_token);
  await rider.client.rpc('chat_request_account_deletion');
  const stranger = await start(phone);
  await backend.playCall(phone, check.body.call_number.phone);
  expect((await poll(stranger)).body.status).toBe('pending');
  expect((await poll(check)).body.error?.code).toBe('VERIFICATION_FAILED');
});

test('a number can be tried five times in ten minutes', async () => {
  const phone = '+79163334455';
  for (let tries = 0; tries < 5; tries += 1) {
    expect((await start(phone)).status).toBe(200);
    await backend.db.query(
      `update private.phone_checks set expires_at = created_at - interval '1 hour' where phone = $1`,
      [phone],
    );
  }
  expect((await start(phone)).body.error?.code).toBe('RATE_LIMITED');
  time += 11 * MINUTE;
  expect((await start(phone)).status).toBe(200);
});

test('a signed-in rider confirms a number, but not one that is taken', async () => {
  const maria = await backend.createRider('Мария');
  const oleg = await backend.createRider('Олег');
  const confirm = async (phone: string) => {
    const body = { phone, mode: 'phone_change' };
    const check = await ask('start', body, maria.session.access_token);
    await backend.playCall(phone);
    return poll(check);
  };
  const { session } = (await confirm('+375291234567')).body;
  const { data } = await maria.client.auth.getUser(session!.access_token);
  expect(data.user).toMatchObject({ id: maria.id, phone: '375291234567' });
  expect((await confirm(oleg.phone)).body.error?.code).toBe('VERIFICATION_FAILED');
});

test('the demo number needs no call', async () => {
  expect((await ask('demo', { phone: '+79990000000' })).body.status).toBe('verified');
  expect((await ask('demo', { phone: '+79161234567' })).body.error?.code).toBe('INVALID_PHONE');
});

test.each([
  ['start', { phone: '89161234567', mode: 'sign_in' }, 400, 'INVALID_PHONE'],
  ['start', { phone: '+79161234567', mode: 'other' }, 400, 'INVALID_REQUEST'],
  ['start', { phone: '+4915112345678', mode: 'sign_in' }, 400, 'UNSUPPORTED_COUNTRY'],
  ['start', { phone: '+79161234567', mode: 'phone_change' }, 401, 'UNAUTHORIZED'],
  ['status', { verification_id: 'x', challenge: 'y' }, 403, 'INVALID_CHALLENGE'],
  ['status', {}, 400, 'INVALID_REQUEST'],
  [
    'start',
    { phone: '+79161234567', mode: 'sign_in', x: 'x'.repeat(5000) },
    400,
    'INVALID_REQUEST',
  ],
  ['incoming-call', { from: '+79161234567', to: '+78005550101' }, 401, 'UNAUTHORIZED'],
])('%s refuses %j', async (operation, body, status, code) => {
  expect(await ask(operation, body)).toEqual({ status, body: { error: { code } } });
});

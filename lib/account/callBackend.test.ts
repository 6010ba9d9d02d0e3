import { supabase } from '@/lib/backend/client';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { passTime } from '@/test/platform/clock';
import { signIn } from '@/test/signIn';

import { ACCOUNT_CHANGED, UNAUTHORIZED } from './accountGuard';
import { asAccount } from './asAccount';
import { callBackend } from './callBackend';
import { setSocialAuthIdentity } from './identity';

let backend: TestBackend;
let misha: TestRider;
let olga: TestRider;

beforeAll(async () => {
  backend = await startTestBackend();
  misha = await backend.createRider('Миша');
  olga = await backend.createRider('Ольга');
});
beforeEach(() => signIn(misha));
afterEach(() => backend.trouble.clear());
afterAll(() => backend.close());

const keep = (data: unknown) => data;
const audience = (p_audience: string, p_expected_owner: string) =>
  callBackend('geo_set_audience', { p_audience, p_expected_owner }, keep);

test('answers what the parser makes of the data, from functions and tables', async () => {
  const name = (data: unknown) => (data as { name: string }).name;
  await expect(callBackend('rider_profile_v2', { p_id: olga.id }, name)).resolves.toBe('Ольга');
  const row = supabase.from('profiles').select('name').eq('id', misha.id).single();
  await expect(asAccount(row, name)).resolves.toBe('Миша');
  const refuse = () => {
    throw new Error('bad_answer');
  };
  await expect(callBackend('chat_get_state', {}, refuse)).rejects.toThrow('bad_answer');
});

test('passes on what the backend says', async () => {
  await expect(audience('nobody knows', misha.id)).rejects.toMatchObject({
    code: '23514',
    status: 400,
    message: expect.stringContaining('geo_sessions_audience_check'),
  });
});

test('the session of another rider is never used', async () => {
  await supabase.auth.setSession(olga.session);
  const sent = jest.spyOn(globalThis, 'fetch');
  await expect(audience('off', misha.id)).rejects.toThrow(ACCOUNT_CHANGED);
  await expect(callBackend('chat_get_state', {}, keep, { refusal: UNAUTHORIZED })).rejects.toThrow(
    UNAUTHORIZED,
  );
  expect(sent).not.toHaveBeenCalled();
  sent.mockRestore();
});

test('an answer is worth nothing once the account has changed, also when it is back', async () => {
  const parse = jest.fn();
  const call = callBackend('chat_get_state', {}, parse);
  setSocialAuthIdentity(olga.id);
  setSocialAuthIdentity(misha.id);
  await expect(call).rejects.toThrow(ACCOUNT_CHANGED);
  expect(parse).not.toHaveBeenCalled();
  await expect(callBackend('chat_get_state', {}, keep, { owner: olga.id })).rejects.toThrow(
    ACCOUNT_CHANGED,
  );
});

test('nor is one that was under way meanwhile, whatever the server said', async () => {
  const parse = jest.fn(keep);
  const ask = globalThis.fetch;
  const sent = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    const answer = await ask(...request);
    setSocialAuthIdentity(olga.id);
    setSocialAuthIdentity(misha.id);
    return answer;
  });
  await expect(callBackend('chat_get_state', {}, parse)).rejects.toThrow(ACCOUNT_CHANGED);
  await expect(audience('nobody knows', misha.id)).rejects.toThrow(ACCOUNT_CHANGED);
  expect(parse).not.toHaveBeenCalled();
  await callBackend('chat_get_state', {}, parse, { evenLate: true });
  expect(parse).toHaveBeenCalled();
  sent.mockRestore();
});

describe('a silent server', () => {
  /** The signals of the requests that nobody answers. */
  const sent: AbortSignal[] = [];
  const untilSent = async () => {
    while (sent.length === 0) await new Promise(setImmediate);
  };

  beforeEach(() => {
    sent.length = 0;
    jest.spyOn(globalThis, 'fetch').mockImplementation((_input, init) => {
      const signal = init!.signal!;
      sent.push(signal);
      return new Promise((_resolve, reject) =>
        signal.addEventListener('abort', () => reject(new Error('aborted'))),
      );
    });
  });
  afterEach(() => jest.restoreAllMocks());

  test('is given up after the limit', async () => {
    const call = callBackend('chat_get_state', {}, keep, { timeoutMs: 3000 });
    await untilSent();
    passTime(3000);
    await expect(call).rejects.toThrow('request_timeout');
    expect(sent[0]!.aborted).toBe(true);
  });

  test('is left alone when the caller gives up, also for a single row', async () => {
    const caller = new AbortController();
    const row = supabase.from('profiles').select('name').eq('id', misha.id).maybeSingle();
    const read = asAccount(row, keep, { signal: caller.signal });
    await untilSent();
    caller.abort();
    const givenUp = { name: 'AbortError', message: 'Загрузка отменена.' };
    await expect(read).rejects.toMatchObject(givenUp);
    expect(sent[0]!.aborted).toBe(true);
    await expect(asAccount(row, keep, { signal: caller.signal })).rejects.toMatchObject(givenUp);
    expect(sent).toHaveLength(1);
  });
});

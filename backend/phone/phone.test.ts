import { startTestBackend, type TestBackend } from '@/test/backend';
import { supabase } from '@/lib/backend/client';

const PHONE = '+79161234567';
let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());

async function call(operation: string, body: object, token?: string) {
  const response = await fetch(`http://localhost:8080/api/mobile-auth/${operation}`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      ...(token ? { Authorization: `Bearer ${token}` } : {}),
    },
    body: JSON.stringify(body),
  });
  return { status: response.status, body: await response.json() };
}

test('a new rider signs in by calling', async () => {
  const { body: check } = await call('start', { phone: PHONE, mode: 'sign_in' });
  expect(check).toMatchObject({ phone: PHONE, call_number: { label: expect.any(String) } });
  const ask = () =>
    call('status', { verification_id: check.verification_id, challenge: check.challenge });
  expect((await ask()).body).toEqual({ status: 'pending' });
  expect(await backend.playCall(PHONE)).toBe(true);
  const { body } = await ask();
  expect(body.status).toBe('verified');
  const { data, error } = await supabase.auth.setSession(body.session);
  expect(error).toBeNull();
  expect(data.user).toMatchObject({
    phone: PHONE.slice(1),
    phone_confirmed_at: expect.any(String),
  });
  const profile = await supabase.from('profiles').select('name, onboarding_completed').single();
  expect(profile.data).toEqual({ name: 'Райдер', onboarding_completed: false });
  const refreshed = await supabase.auth.refreshSession();
  expect(refreshed.error).toBeNull();
  expect((await supabase.auth.signOut({ scope: 'local' })).error).toBeNull();
});

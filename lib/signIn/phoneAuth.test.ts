import { startTestBackend, type TestBackend } from '@/test/backend';
import { resetDevice } from '@/test/device';

import { useAuthStore } from './authStore';
import {
  DEMO_PHONE,
  parsePhoneAttempt,
  parsePhoneError,
  parsePhoneStatus,
  pollPhoneAuth,
  startDemoAuth,
  startPhoneAuth,
} from './phoneAuth';

const { acceptPhoneSession, initialize, signOut } = useAuthStore.getState();

let backend: TestBackend;
beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  await initialize();
});
afterAll(() => backend.close());

test('a new rider calls, is recognised and has an account', async () => {
  const attempt = await startPhoneAuth('8 (912) 345-67-89', null);
  expect(attempt).toMatchObject({ phone: '+79123456789' });
  await expect(pollPhoneAuth(attempt)).resolves.toEqual({ status: 'pending' });
  await backend.playCall(attempt.phone);
  const answer = await pollPhoneAuth(attempt);
  if (answer.status !== 'verified') throw new Error(answer.status);
  await acceptPhoneSession(answer.session, null);
  expect(useAuthStore.getState()).toMatchObject({
    phoneVerified: true,
    verifiedPhone: expect.stringMatching(/^\+?79123456789$/),
    profile: { name: 'Райдер', onboarding_completed: false },
  });
});

test('the signed-in rider can confirm another number, for this account only', async () => {
  const { userId } = useAuthStore.getState();
  await expect(startPhoneAuth('+7 912 000-00-02', 'someone else')).rejects.toThrow(
    'Сессия истекла',
  );
  const attempt = await startPhoneAuth('+7 912 000-00-02', userId);
  await backend.playCall(attempt.phone);
  const answer = await pollPhoneAuth(attempt);
  if (answer.status !== 'verified') throw new Error(answer.status);
  await acceptPhoneSession(answer.session, userId);
  expect(useAuthStore.getState().verifiedPhone).toMatch(/79120000002$/);
});

test('the demo account is for those who are not signed in', async () => {
  await expect(startDemoAuth(DEMO_PHONE, 'me')).rejects.toThrow('Демо-вход доступен только');
  await expect(startDemoAuth('+79120000003', null)).rejects.toThrow('Демо-вход доступен только');
  await signOut();
  await acceptPhoneSession(await startDemoAuth(DEMO_PHONE, null), null);
  expect(useAuthStore.getState().phoneVerified).toBe(true);
});

test('refusals are in words, and a caller that gives up is heard', async () => {
  await expect(startPhoneAuth('7900', null)).rejects.toThrow(
    'Введите номер телефона с кодом страны.',
  );
  const attempt = await startPhoneAuth('+79120000004', null);
  await expect(pollPhoneAuth({ ...attempt, challenge: 'x'.repeat(43) })).rejects.toMatchObject({
    name: 'PhoneAuthError',
    code: 'INVALID_CHALLENGE',
    message: 'Проверка недействительна. Начните подтверждение заново.',
  });
  backend.trouble.add('offline', 1, '/start');
  await expect(startPhoneAuth('+79120000005', null)).rejects.toThrow('Нет соединения.');
  const given = new AbortController();
  given.abort();
  await expect(startPhoneAuth('+79120000005', null, given.signal)).rejects.toMatchObject({
    name: 'AbortError',
  });
});

const ATTEMPT = {
  verification_id: '11111111-1111-4111-8111-111111111111',
  challenge: 'a'.repeat(43),
  phone: '+79001234567',
  call_number: { phone: '+74951234567', label: '8 495 123-45-67' },
  expires_at: '2026-05-02T07:00:00Z',
};

test.each([
  ['a short id', { verification_id: 'a' }],
  ['a challenge with other characters', { challenge: `${'a'.repeat(42)}+` }],
  ['a phone as typed', { phone: '89001234567' }],
  ['an endless label', { call_number: { phone: '+74951234567', label: 'x'.repeat(81) } }],
  ['no label', { call_number: { phone: '+74951234567', label: '' } }],
  ['no time', { expires_at: 'soon' }],
])('an attempt with %s is refused', (_what, change) => {
  expect(parsePhoneAttempt(ATTEMPT)).toEqual(ATTEMPT);
  expect(() => parsePhoneAttempt({ ...ATTEMPT, ...change })).toThrow(
    'Сервис подтверждения вернул некорректный ответ. Попробуйте позже.',
  );
});

test('only the two tokens of a session pass on', () => {
  const session = { access_token: 'a'.repeat(21), refresh_token: 'r'.repeat(11) };
  const answer = { status: 'verified', session: { ...session, user: {} }, extra: 1 };
  expect(parsePhoneStatus(answer)).toEqual({ status: 'verified', session });
  const short = { ...session, refresh_token: 'r'.repeat(10) };
  expect(() => parsePhoneStatus({ status: 'verified', session: short })).toThrow(
    'Не удалось проверить подтверждение. Попробуйте ещё раз.',
  );
});

test.each([
  [{ error: { code: 'RATE_LIMITED' }, retry_after: 4000 }, 'RATE_LIMITED', 3600],
  [{ error: { code: 'RATE_LIMITED' }, retry_after: -1 }, 'RATE_LIMITED', 0],
  [{ error: 'x', retry_after: '30' }, 'UNKNOWN', 0],
  [null, 'UNKNOWN', 0],
])('error answer %j', (body, code, retryAfter) => {
  expect(parsePhoneError(body)).toMatchObject({ code, retryAfter });
});

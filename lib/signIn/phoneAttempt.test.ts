import { startTestBackend, type TestBackend } from '@/test/backend';
import { resetDevice, restartApp } from '@/test/device';
import { setAppActivity } from '@/test/platform/appState';
import { secureStore } from '@/test/platform/secureStore';
import { pollInForeground } from '@/lib/account/foregroundPolling';

import { PHONE_ATTEMPT_KEY } from './authActions';
import { keepPhoneAttempt, restorePhoneAttempt } from './phoneAttempt';
import { pollPhoneAuth, startPhoneAuth, type PhoneAttempt } from './phoneAuth';

let backend: TestBackend;
let attempt: PhoneAttempt;
beforeAll(async () => {
  backend = await startTestBackend();
  attempt = await startPhoneAuth('8 916 123-45-67', null);
});
beforeEach(() => resetDevice());
afterAll(() => backend.close());

it('goes on after the app was ended, and asks again when the rider is back from the call', async () => {
  await keepPhoneAttempt(null, attempt);
  restartApp();
  const restored = await restorePhoneAttempt(null);
  expect(restored).toEqual(attempt);

  const answers: string[] = [];
  let verified = () => {};
  const isVerified = new Promise<void>((resolve) => {
    verified = resolve;
  });
  pollInForeground(async (signal) => {
    const { status } = await pollPhoneAuth(attempt, signal);
    answers.push(status);
    if (status === 'verified') verified();
    return status === 'pending';
  }, 60_000);
  setAppActivity('background');
  await backend.playCall(attempt.phone);
  setAppActivity('active');
  await isVerified;
  expect(answers.at(-1)).toBe('verified');
});

it.each([
  ['of another account', { ownerUserId: 'someone else' }],
  ['whose time is over', { attempt: { expires_at: '2020-01-01T00:00:00Z' } }],
  ['that is damaged', { attempt: { challenge: '' } }],
])('forgets a check %s', async (_which, changes: { ownerUserId?: string; attempt?: object }) => {
  const stored = { ownerUserId: null, ...changes, attempt: { ...attempt, ...changes.attempt } };
  await secureStore.setItem(PHONE_ATTEMPT_KEY, JSON.stringify(stored));
  await expect(restorePhoneAttempt(null)).resolves.toBeNull();
  await expect(secureStore.getItem(PHONE_ATTEMPT_KEY)).resolves.toBeNull();
});

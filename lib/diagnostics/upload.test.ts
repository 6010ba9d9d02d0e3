import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice, restartApp } from '@/test/device';
import { passTime, setWallTime, wallTime } from '@/test/platform/clock';
import { secureKeys } from '@/test/platform/secureStore';
import { atRequest } from '@/test/uploads';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

let backend: TestBackend;
let misha: TestRider;

beforeAll(async () => {
  backend = await startTestBackend();
  misha = await backend.createRider('Миша');
});
afterAll(() => backend.close());
afterEach(() => backend.trouble.clear());

/** The app of a rider who agreed to send reports. */
async function openWithConsent() {
  resetDevice();
  restartApp();
  const { supabase } = await import('@/lib/backend/client');
  const { setSocialAuthIdentity } = await import('@/lib/account/identity');
  const upload = await import('./upload');
  await supabase.auth.setSession(await backend.signIn(misha.id));
  setSocialAuthIdentity(misha.id);
  await upload.setDiagnosticUploadConsent(misha.id, true);
  return {
    setSocialAuthIdentity,
    setConsent: (enabled: boolean) => upload.setDiagnosticUploadConsent(misha.id, enabled),
    send: () => upload.uploadDiagnosticsIfConsented(misha.id),
  };
}

const uploadKeys = () => secureKeys().filter((key) => key.startsWith('velq.diagnostics'));

test('sends one report a day, and only with consent', async () => {
  const { send, setConsent } = await openWithConsent();
  await expect(Promise.all([send(), send()])).resolves.toEqual(['uploaded', 'uploaded']);
  passTime(DAY - 1);
  await expect(send()).resolves.toBe('skipped');
  passTime(1);
  await expect(send()).resolves.toBe('uploaded');
  await setConsent(false);
  await expect(send()).resolves.toBe('disabled');
  expect(uploadKeys()).toEqual([]);
});

test('a clock that was ahead for a while holds nothing up', async () => {
  const { send } = await openWithConsent();
  passTime(30 * DAY);
  await expect(send()).resolves.toBe('uploaded');
  setWallTime(wallTime() - 30 * DAY);
  await expect(send()).resolves.toBe('uploaded');
});

test('after a failure it waits 15 minutes, after three a day', async () => {
  const { send } = await openWithConsent();
  backend.trouble.add('unavailable', 3, 'diagnostic_report_submit');
  const outcomes = [];
  for (const wait of [0, 15 * MINUTE - 1, 1, 15 * MINUTE, 15 * MINUTE, DAY - 15 * MINUTE]) {
    passTime(wait);
    outcomes.push(await send());
  }
  expect(outcomes).toEqual(['failed', 'skipped', 'failed', 'failed', 'skipped', 'uploaded']);
});

test('withdrawing the consent or changing the account stops a report on its way', async () => {
  const { send, setConsent, setSocialAuthIdentity } = await openWithConsent();

  atRequest(1, () => setConsent(false));
  await expect(send()).resolves.toBe('failed');
  expect(uploadKeys()).toEqual([]);

  await setConsent(true);
  atRequest(1, () => setSocialAuthIdentity(null));
  await expect(send()).resolves.toBe('failed');
  await expect(send()).rejects.toThrow('Аккаунт изменился');
});

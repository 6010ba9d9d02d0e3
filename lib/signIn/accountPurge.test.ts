import { resetDevice } from '@/test/device';
import { writeText, documentDirectory, fileExists } from '@/test/platform/files';
import { keyValue } from '@/test/platform/keyValue';
import { secureKeys, secureStore } from '@/test/platform/secureStore';

const MISHA = '11111111-1111-4111-8111-111111111111';
const OLGA = '22222222-2222-4222-8222-222222222222';

async function loadApp() {
  const [identity, store, purge, sessions, journal, upload, cache, rides] = await Promise.all([
    import('@/lib/account/identity'),
    import('./authStore'),
    import('./accountPurge'),
    import('@/lib/db/sessions'),
    import('@/lib/diagnostics/journal'),
    import('@/lib/diagnostics/upload'),
    import('@/lib/messaging/messagesCache'),
    import('@/lib/db/rideDatabase'),
  ]);
  return {
    ...identity,
    ...store,
    ...purge,
    ...sessions,
    ...journal,
    ...upload,
    ...cache,
    ...rides,
  };
}

let app: Awaited<ReturnType<typeof loadApp>>;

/** What the account has on the phone after some weeks, with its own data in every store. */
async function liveOnPhone(accountId: string, rideId: string): Promise<void> {
  await app.createLocalSession({ id: rideId, ownerId: accountId, type: 'free' });
  await app.recordDiagnostic(accountId, rideId, 'session_start');
  await app.setDiagnosticUploadConsent(accountId, true);
  await app.saveCache(accountId, 'safety', { enabled: true });
  await secureStore.setItem(`chat.phone.${accountId}`, '{"phone":"+79001234567"}');
  await keyValue.setItem(`drafts.${accountId}.v1`, 'text');
  await writeText(`${documentDirectory}support/${accountId}/photo.jpg`, 'bytes');
}

async function leftOf(accountId: string) {
  return {
    ride: await app.getUnfinishedSession(accountId),
    journal: (await app.readDiagnostics(accountId)).events.length,
    cache: await app.readCache(accountId, 'safety'),
    secrets: secureKeys().filter((key) => key.includes(accountId)).length,
    settings: (await keyValue.getAllKeys()).filter((key) => key.includes(accountId)).length,
    photo: await fileExists(`${documentDirectory}support/${accountId}/photo.jpg`),
  };
}

const NOTHING = { ride: null, journal: 0, cache: null, secrets: 0, settings: 0, photo: false };
const MISHAS_RIDE = '33333333-3333-4333-8333-333333333333';
const OLGAS_RIDE = '44444444-4444-4444-8444-444444444444';

beforeEach(async () => {
  resetDevice();
  jest.resetModules();
  app = await loadApp();
  await liveOnPhone(MISHA, MISHAS_RIDE);
  await liveOnPhone(OLGA, OLGAS_RIDE);
});

test('leaves nothing of the account and everything of the others, however often it runs', async () => {
  const olgas = await leftOf(OLGA);
  expect(olgas).toMatchObject({ journal: 1, secrets: 2, settings: 1, photo: true });
  app.setSocialAuthIdentity(OLGA);
  await app.purgeAccountDevice(MISHA);
  await app.purgeAccountDevice(MISHA);
  expect(await leftOf(MISHA)).toEqual(NOTHING);
  expect(await leftOf(OLGA)).toEqual(olgas);
  expect(app.getSocialAuthIdentity()).toBe(OLGA);
  await expect(
    app.createLocalSession({ id: MISHAS_RIDE, ownerId: MISHA, type: 'free' }),
  ).rejects.toThrow('account_deleted');
});

test('nobody works for the account from the first step on, also when a step fails', async () => {
  app.useAuthStore.setState({ userId: MISHA, phoneVerified: true, initialized: true });
  app.setSocialAuthIdentity(MISHA);
  const { keyValue: settings } = await import('@/test/platform/keyValue');
  jest.spyOn(settings, 'getAllKeys').mockRejectedValue(new Error('locked'));
  await expect(app.purgeAccountDevice(MISHA)).rejects.toThrow('locked');
  expect(app.getSocialAuthIdentity()).toBeNull();
  expect(app.useAuthStore.getState()).toMatchObject({
    userId: null,
    phoneVerified: false,
    authError: 'Удаление аккаунта принято. Доступ закрыт.',
  });
});

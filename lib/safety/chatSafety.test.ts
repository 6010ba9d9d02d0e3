/*
 * Tests chat safety, phone confirmation and account deletion in the app's own modules against a
 * test backend. One backend and two riders serve the whole run, while the device is reset whenever
 * a rider is signed in anew. Troubles added to the backend make single calls fail, and reopening
 * the app without a reset shows what survives on the phone. The tests share riders, so their order
 * matters.
 */
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice, restartApp } from '@/test/device';
import { eventually } from '@/test/eventually';
import { keyValue } from '@/test/platform/keyValue';
import { secureKeys, secureStore } from '@/test/platform/secureStore';

const SESSION_KEY = 'sb-velq-auth-token';

let backend: TestBackend;
let misha: TestRider;
let olga: TestRider;

beforeAll(async () => {
  backend = await startTestBackend();
  misha = await backend.createRider('Миша');
  olga = await backend.createRider('Ольга');
});
afterAll(() => backend.close());
// A trouble that a test didn't use up must not reach the next one.
afterEach(() => backend.trouble.clear());

async function openApp() {
  // The device isn't reset here, so what is stored carries over from one opening to the next.
  restartApp();
  const { useAuthStore } = await import('@/lib/signIn/authStore');
  const identity = await import('@/lib/account/identity');
  const safety = await import('./chatSafety');
  const confirmation = await import('./phoneConfirmation');
  const deletion = await import('./requestAccountDeletion');
  await useAuthStore.getState().initialize();
  return { state: useAuthStore.getState, ...identity, ...safety, ...confirmation, ...deletion };
}

/** The app with the rider signed in, as the root layout publishes it. */
async function openFor(rider: TestRider) {
  resetDevice();
  const app = await openApp();
  await app.state().acceptPhoneSession(await backend.signIn(rider.id), null);
  app.setSocialAuthIdentity(rider.id);
  return app;
}

test('the state is known offline, once it has been read', async () => {
  const { getChatState, acceptChatTerms, CHAT_TERMS_VERSION } = await openFor(misha);
  backend.trouble.add('offline', 1, 'chat_get_state');
  // Nothing has been read yet, so there is no state to fall back on and the failure comes through.
  await expect(getChatState()).rejects.toMatchObject({ message: expect.stringMatching(/fetch/) });
  await expect(getChatState()).resolves.toMatchObject({ terms_accepted: false });
  const accepted = await acceptChatTerms(CHAT_TERMS_VERSION);
  expect(accepted).toMatchObject({ terms_accepted: true, phone_verified: true, enabled: true });
  backend.trouble.add('offline', 1, 'chat_get_state');
  // The last state read said the terms weren't accepted, so this one can only come from the
  // acceptance.
  await expect(getChatState()).resolves.toEqual(accepted);
});

test('a refusal by the backend is passed on, a cached state or not', async () => {
  const { acceptChatTerms, listModeration } = await openFor(misha);
  // P0001 is the code of an exception raised in the database, so the refusal arrives as the
  // backend gave it.
  await expect(acceptChatTerms('1999-01-01')).rejects.toHaveProperty('code', 'P0001');
  await expect(listModeration()).rejects.toHaveProperty('code', 'P0001');
});

test('an answer for an account that has gone is worth nothing', async () => {
  const { reportContent, setSocialAuthIdentity } = await openFor(misha);
  const report = reportContent('profile', olga.id, 'spam');
  // The report is still under way: it was started without being awaited, and its account goes
  // before the answer is taken.
  setSocialAuthIdentity(null);
  await expect(report).rejects.toThrow('unauthorized');
  // Without an account a new report is refused as well.
  await expect(reportContent('profile', olga.id, 'spam')).rejects.toThrow('unauthorized');
});

test('a complaint gets a reference', async () => {
  const { reportContent } = await openFor(misha);
  await expect(reportContent('profile', olga.id, 'spam', 'Реклама')).resolves.toMatch(/./);
});

test('a call counts once account and chat know the number, with or without its plus', async () => {
  const { finishPhoneVerification } = await openFor(misha);
  const bare = misha.phone.replace('+', '');
  // Stores the number without its plus, while the call below passes it with one.
  await backend.db.query('update auth.users set phone = $1 where id = $2', [bare, misha.id]);
  await finishPhoneVerification(misha.id, misha.phone);
  await expect(finishPhoneVerification(misha.id, '+79990001122')).rejects.toThrow(
    'Телефон этого аккаунта ещё не подтверждён. Повторите проверку.',
  );
  // Here the number fits the rider, but the rider isn't the one signed in.
  await expect(finishPhoneVerification(olga.id, olga.phone)).rejects.toThrow('Аккаунт изменился.');
});

test('a deleted account is gone from the phone, and its next session is refused', async () => {
  // This rider is shared and gone afterwards, so the tests that name her have to stand above;
  // those below create their own.
  const { requestAccountDeletion, state, getSocialAuthIdentity } = await openFor(olga);
  await keyValue.setItem(`drafts.${olga.id}`, 'text');
  await secureStore.setItem(`chat.phone.${olga.id}`, '{}');
  const reference = await requestAccountDeletion();
  expect(reference).toMatch(/./);
  expect(state()).toMatchObject({ userId: null, profile: null });
  expect(getSocialAuthIdentity()).toBeNull();
  // Session and chat phone are gone; the record of the deletion is all that stays.
  expect(secureKeys()).toEqual([`account_deletion_${olga.id}`]);
  expect(await keyValue.getAllKeys()).toEqual([]);
});

test('a deletion whose answer was lost is finished by the second tap', async () => {
  const rider = await backend.createRider('Костя');
  const { requestAccountDeletion, state } = await openFor(rider);
  backend.trouble.add('lost', 1, 'account_deletion');
  await expect(requestAccountDeletion()).rejects.toHaveProperty('message');
  // The first call reached the backend but not its answer, so the second has to get a reference
  // and still clear the phone.
  await expect(requestAccountDeletion()).resolves.toMatch(/./);
  expect(state()).toMatchObject({ userId: null, profile: null });
  expect(secureKeys()).toEqual([`account_deletion_${rider.id}`]);
});

test.each([
  ['at once', {}],
  ['the next day', { expires_at: 1 }],
])('a deletion whose answer was lost is finished when the app opens %s', async (_, aged) => {
  const rider = await backend.createRider('Костя');
  const { requestAccountDeletion } = await openFor(rider);
  await keyValue.setItem(`drafts.${rider.id}`, 'text');
  // Planted, like the draft, to show at the end that the deletion clears it.
  const registration = { token: 'ExponentPushToken[1]', owner: rider.id };
  await secureStore.setItem('velq.push.registration', JSON.stringify(registration));

  backend.trouble.add('offline', 1, 'account_deletion');
  await expect(requestAccountDeletion()).rejects.toHaveProperty('message');
  // The failed call changed nothing at the backend, so on reopening the rider is still signed in
  // and the draft is still there.
  const unharmed = await openApp();
  await eventually(() => expect(unharmed.state().profile).toMatchObject({ name: 'Костя' }));
  expect(await keyValue.getAllKeys()).toEqual([`drafts.${rider.id}`]);

  // Reopening doesn't publish the identity, which the root layout does in the app, so the test
  // does it before the second try.
  unharmed.setSocialAuthIdentity(rider.id);
  backend.trouble.add('lost', 1, 'account_deletion');
  await expect(unharmed.requestAccountDeletion()).rejects.toHaveProperty('message');
  const session = JSON.parse((await secureStore.getItem(SESSION_KEY)) ?? '') as object;
  // Changes the session between the two openings, so the app finds it already aged when it starts.
  await secureStore.setItem(SESSION_KEY, JSON.stringify({ ...session, ...aged }));
  const { state } = await openApp();
  // No second tap here: opening the app is enough to finish the deletion, sign the rider out and
  // say why.
  await eventually(async () => {
    expect(state()).toMatchObject({
      userId: null,
      authError: 'Удаление аккаунта принято. Доступ закрыт.',
    });
    expect(secureKeys()).toEqual([`account_deletion_${rider.id}`]);
  });
  expect(await keyValue.getAllKeys()).toEqual([]);
});

import { resetDevice } from '@/test/device';
import { setWallTime, wallTime } from '@/test/platform/clock';
import { hearServerTime } from '@/lib/time/serverTime';

import { createBackendSessionStorage, getStoredSessionOwner } from './sessionStorage';

const KEY = 'sb-velq-auth-token';
const MISHA = '11111111-1111-4111-8111-111111111111';
const HERE = 'https://here.example';

const session = (accessToken: string, userId: string = MISHA) =>
  JSON.stringify({
    access_token: accessToken,
    refresh_token: 'refresh',
    expires_at: 2_000_000_000,
    expires_in: 3600,
    user: { id: userId },
  });

function open(stored?: string) {
  const values = new Map(stored === undefined ? [] : [[KEY, stored]]);
  const storage = createBackendSessionStorage(
    {
      getItem: async (key) => values.get(key) ?? null,
      setItem: async (key, value) => void values.set(key, value),
      removeItem: async (key) => void values.delete(key),
    },
    `${HERE}//`,
    { sessionKey: KEY, legacyBackendUrl: 'https://old.example' },
  );
  const answers = () => ({
    preserve: storage.shouldPreserveOfflineData(),
    signInAgain: storage.isReauthenticationRequired(),
    migration: storage.isMigrationPending(),
  });
  return { ...storage, answers, stored: () => values.get(KEY), values };
}

const OWNED = { preserve: true, signInAgain: false, migration: false };

test('a session of another backend is handed over as expired until it is refreshed', async () => {
  const { adapter, answers, stored } = open(session('old'));
  expect(answers()).toEqual(OWNED);
  const handedOver = JSON.parse((await adapter.getItem(KEY)) ?? '');
  expect(handedOver).toMatchObject({ access_token: 'old', expires_at: 1, expires_in: 0 });
  expect(answers()).toEqual({ ...OWNED, migration: true });

  await adapter.setItem(KEY, session('old'));
  expect(answers()).toEqual({ ...OWNED, migration: true });
  await adapter.setItem(KEY, session('new'));
  expect(answers()).toEqual(OWNED);
  expect(JSON.parse(stored() ?? '')).toMatchObject({ _velqBackendUrl: HERE });
  expect(await adapter.getItem(KEY)).toBe(stored());
});

test('a session that the client drops leaves the name of its owner', async () => {
  const { adapter, answers, stored, withExplicitSignOut } = open(session('refused'));
  await adapter.getItem(KEY);
  await adapter.removeItem(KEY);
  expect(answers()).toEqual({ preserve: true, signInAgain: true, migration: false });
  expect(JSON.parse(stored() ?? '')).toEqual({
    _velqMigrationRecovery: { version: 1, ownerId: MISHA },
  });
  expect(await adapter.getItem(KEY)).toBeNull();
  expect(getStoredSessionOwner(stored() ?? null)).toBeNull();

  const whileSigningOut = await withExplicitSignOut(async () => {
    const seen = answers();
    await adapter.removeItem(KEY);
    return seen;
  });
  expect(whileSigningOut).toMatchObject({ signInAgain: false });
  expect(stored()).toBeUndefined();
  expect(answers()).toEqual({ preserve: false, signInAgain: false, migration: false });
});

test('a failed sign-out does not leave the door open', async () => {
  const { adapter, answers, withExplicitSignOut } = open(session('kept'));
  await adapter.getItem(KEY);
  await expect(withExplicitSignOut(() => Promise.reject(new Error('offline')))).rejects.toThrow();
  await adapter.removeItem(KEY);
  expect(answers()).toMatchObject({ signInAgain: true });
});

test('what has no owner is deleted, other keys pass through', async () => {
  const { adapter, stored, values } = open(session('odd', 'not-a-uuid'));
  await adapter.getItem(KEY);
  await adapter.removeItem(KEY);
  expect(stored()).toBeUndefined();
  await adapter.setItem('verifier', 'v');
  expect(values.get('verifier')).toBe('v');
  await adapter.removeItem('verifier');
  expect(values.size).toBe(0);
});

test.each([
  [session('any'), MISHA],
  [session('any', 'x'), null],
  ['{', null],
  ['[]', null],
  ['{"access_token":"a"}', null],
  [null, null],
])('the owner of %s is %s', (raw, owner) => {
  expect(getStoredSessionOwner(raw)).toBe(owner);
});

test.each([3, -3])(
  'a session ends when the server says so, %s hours off by the phone',
  async (hours) => {
    resetDevice();
    const server = wallTime();
    setWallTime(server + hours * 3_600_000);
    const date = new Date(server).toUTCString();
    await hearServerTime(async () => new Response(null, { headers: { date } }));
    const claims = btoa(JSON.stringify({ exp: server / 1000 + 600 }));
    const { adapter } = open();
    await adapter.setItem(KEY, session(`head.${claims}.signature`));
    const { expires_at: end } = JSON.parse((await adapter.getItem(KEY)) ?? '');
    expect(Math.abs(end * 1000 - wallTime() - 600_000)).toBeLessThan(2000);
  },
);

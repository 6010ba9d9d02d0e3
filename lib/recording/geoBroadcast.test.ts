import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { passTime } from '@/test/platform/clock';
import { settle } from '@/test/recording';
import { signIn } from '@/test/signIn';

import {
  clearGeoAccount,
  ensureGeoHidden,
  stopBroadcasting,
  useGeoBroadcast,
} from './geoBroadcast';

let backend: TestBackend;
let maria: TestRider;
let oleg: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
  maria = await backend.createRider('Мария');
  oleg = await backend.createRider('Олег');
});
afterAll(() => backend.close());
afterEach(() => {
  clearGeoAccount();
  backend.trouble.clear();
});

async function showOnMap(rider: TestRider): Promise<void> {
  const parameters = { p_audience: 'everyone', p_expected_owner: rider.id };
  expect((await rider.client.rpc('geo_set_audience', parameters)).error).toBeNull();
}

async function whoIsShown(): Promise<string[]> {
  const { rows } = await backend.db.query<{ id: string }>(
    'select profile_id as id from private.geo_sessions',
  );
  return rows.map(({ id }) => id);
}

test('a position that an earlier run left on the map is hidden as soon as the server hears of it', async () => {
  await signIn(maria);
  await showOnMap(maria);
  backend.trouble.add('offline', 2);
  ensureGeoHidden(maria.id);
  const pending = { pendingOff: true, status: 'Отключаю: ждём подтверждения сервера' };
  for (let tries = 0; tries < 2; tries += 1) {
    await settle();
    expect(useGeoBroadcast.getState()).toMatchObject(pending);
    expect(await whoIsShown()).toEqual([maria.id]);
    passTime(10_000);
  }
  while (useGeoBroadcast.getState().pendingOff) await settle();
  expect(useGeoBroadcast.getState().status).toBe('Геопозиция скрыта');
  expect(await whoIsShown()).toEqual([]);
});

test('another rider on this phone keeps their place on the map', async () => {
  await signIn(maria);
  backend.trouble.add('offline', 1);
  ensureGeoHidden(maria.id);
  await settle();
  await signIn(oleg);
  await showOnMap(oleg);
  passTime(10_000);
  await stopBroadcasting();
  expect(await whoIsShown()).toEqual([oleg.id]);
});

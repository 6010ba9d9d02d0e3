/*
 * Runs the broadcast store against a test backend, with the clock, the GPS and failing requests
 * under the test's control. Results are checked in the store's state, in the session rows of the
 * database and in what a second rider may read. The backend and both riders live for the whole
 * run, so local state, planned troubles and session rows are cleared after each test.
 */
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { eventually } from '@/test/eventually';
import { passTime, setWallTime, wallTime } from '@/test/platform/clock';
import { emitFix, locationPermission, setLocation, watchCount } from '@/test/platform/location';
import { settle } from '@/test/recording';
import { signIn } from '@/test/signIn';

import {
  clearGeoAccount,
  ensureGeoHidden,
  setGeoAudience,
  stopBroadcasting,
  useGeoBroadcast,
} from './geoBroadcast';

const GRANTED = locationPermission('granted');

let backend: TestBackend;
let maria: TestRider;
let oleg: TestRider;
beforeAll(async () => {
  backend = await startTestBackend();
  maria = await backend.createRider('Мария');
  oleg = await backend.createRider('Олег');
});
afterAll(() => backend.close());
// clearGeoAccount drops timers and watches without asking the server, so the rows left there are
// deleted directly.
afterEach(async () => {
  clearGeoAccount();
  backend.trouble.clear();
  await backend.db.query('delete from private.geo_sessions');
});

/**
 * Opens the session past setGeoAudience, so the module doesn't know of it, just as after a
 * restart.
 */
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
  // Two failures use up the first attempt and the retry after 10 s; the retry at 20 s gets
  // through.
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

// The first rider's hiding has failed when the second signs in. hideOnServer sends nothing once
// the account is another, so stopBroadcasting can't take away the second rider's row.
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

describe('a rider who shows on the map', () => {
  const here = (changes = {}) => emitFix({ timestamp: wallTime(), ...changes });
  const status = () => useGeoBroadcast.getState().status;
  const seenBy = async (rider: TestRider) =>
    ((await rider.client.rpc('geo_visible_riders')).data as { id: string }[]).map(({ id }) => id);

  beforeEach(async () => {
    setWallTime(Date.now());
    setLocation({ answers: { foreground: GRANTED, background: GRANTED }, position: null });
    await signIn(maria);
  });

  test('is seen by those whom she chose, until she says "nobody"', async () => {
    await setGeoAudience('friends');
    here();
    await eventually(() => expect(status()).toMatch(/^Точная позиция передана/));
    expect(await seenBy(oleg)).toEqual([]);
    // With a last known position, the new session would publish it at once.
    setLocation({ position: null });
    await setGeoAudience('everyone');
    // The place that friends saw doesn't come along.
    expect(await seenBy(oleg)).toEqual([]);
    here();
    await eventually(async () => expect(await seenBy(oleg)).toEqual([maria.id]));

    // The request to hide fails, yet the watch has ended already. The next setGeoAudience repeats
    // the hiding first and, as that succeeds, opens anew instead of throwing.
    backend.trouble.add('offline', 1, 'geo_set_audience');
    await setGeoAudience('off');
    expect(useGeoBroadcast.getState()).toMatchObject({ audience: 'off', pendingOff: true });
    expect(watchCount()).toBe(0);
    await expect(setGeoAudience('everyone')).resolves.toBeUndefined();
    await setGeoAudience('off');
    expect(await whoIsShown()).toEqual([]);
  });

  test('sends only good fixes, at most every 30 s', async () => {
    await setGeoAudience('everyone');
    here({ accuracy: 100.5 });
    expect(status()).toMatch(/^Нет свежего точного GPS/);
    // One millisecond past the oldest age allowed. Refused fixes don't start the 30 s wait, so the
    // next good one is tried at once.
    here({ timestamp: wallTime() - 120_001 });
    expect(status()).toMatch(/^Нет свежего точного GPS/);
    backend.trouble.add('unavailable', 1, 'geo_publish');
    here();
    await eventually(() => expect(status()).toMatch(/^Нет подтверждения сервера/));
    // The failed attempt counts too: at 29 s the new fix is just kept, and at 30 s the timer sends
    // it.
    passTime(29_000);
    here();
    await settle();
    expect(await seenBy(oleg)).toEqual([]);
    passTime(1000);
    await eventually(async () => expect(await seenBy(oleg)).toEqual([maria.id]));
  });

  test('vanishes when her time is over, or the server ended it', async () => {
    await setGeoAudience('everyone');
    await backend.db.query('delete from private.geo_sessions');
    here();
    await eventually(() => expect(status()).toMatch(/^Трансляция завершена/));
    await setGeoAudience('everyone');
    // Moves the clock by what is left, which sets off the timer that setGeoAudience placed for the
    // end.
    passTime(Date.parse(useGeoBroadcast.getState().expiresAt!) - wallTime());
    await eventually(async () => expect(await whoIsShown()).toEqual([]));
    expect(useGeoBroadcast.getState().audience).toBe('off');
  });

  // The permission is asked for before the server hears of the broadcast, so a refusal leaves no
  // row to hide.
  test('stays hidden without a permission', async () => {
    const denied = locationPermission('denied');
    setLocation({ answers: { foreground: denied, background: denied } });
    await setGeoAudience('everyone');
    expect(status()).toBe('Нет разрешения GPS; геопозиция скрыта');
    expect(await whoIsShown()).toEqual([]);
  });
});

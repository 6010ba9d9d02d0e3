/*
 * Runs the directory store against a test backend with 70 clubs, which make two full pages of 30
 * and a last one of 10. Each test opens the list through `openDirectory`, which starts the store
 * and keeps its stop function in `leave` for `afterEach`. The tests move the clock and the network
 * by hand, and `shows` waits until the rows have settled.
 */
import { startTestBackend, type TestBackend } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { eventually } from '@/test/eventually';
import { passTime } from '@/test/platform/clock';
import { setNetwork } from '@/test/platform/network';
import { signIn } from '@/test/signIn';

import { searchClubs } from './clubApi';
import { createClubDirectory } from './clubDirectory';

let backend: TestBackend;
let ownerId: string;
let leave = () => {};

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  const olga = await backend.createRider('Ольга');
  ownerId = olga.id;
  await signIn(olga);
  // The largest come first: 70 clubs, of which every tenth is for motocross.
  await backend.db.exec(`
    insert into private.clubs (id, name, discipline, admission, member_count)
    select gen_random_uuid(), 'Клуб ' || n, case n % 10 when 0 then 'mx' else 'enduro' end, 'request', 100 - n
    from generate_series(1, 70) n`);
});
afterAll(() => backend.close());
afterEach(() => {
  leave();
  backend.trouble.clear();
});

function openDirectory() {
  const directory = createClubDirectory(ownerId, (offset, signal) =>
    searchClubs('', false, null, '', offset, { signal }),
  );
  leave = directory.start();
  // A null `loading` is part of the match, so a state in the middle of a read doesn't pass.
  const shows = (rows: number, more: boolean) =>
    eventually(() => {
      const state = directory.store.getState();
      expect([state.rows.length, state.more, state.loading]).toEqual([rows, more, null]);
    });
  return { ...directory, shows };
}

test('pages follow each other, and stay when the list is refreshed', async () => {
  const { store, loadMore, shows } = openDirectory();
  await shows(30, true);
  loadMore();
  await shows(60, true);

  await backend.db.exec(`update private.clubs set name = 'Новое имя' where name = 'Клуб 45'`);
  // Sets off the periodic refresh, which rereads from offset 0 up to the 60 rows received so far.
  passTime(15_000);
  // Asked for during the refresh, the next page comes right after it.
  loadMore();
  await shows(70, false);
  // Club n has 100 - n members, so number 45 stands at index 44.
  expect(store.getState().rows[44]!.name).toBe('Новое имя');
});

test('a page that fails leaves the others, and waits for the rider', async () => {
  const { store, loadMore, retry, shows } = openDirectory();
  await shows(30, true);
  backend.trouble.add('unavailable', 1, 'club_directory');
  loadMore();
  await shows(30, true);
  expect(store.getState().error?.mode).toBe('more');
  passTime(15_000);
  // While an error is shown, neither the timer nor `loadMore` starts a read, so `loading` stays
  // null until `retry`.
  loadMore();
  expect(store.getState().loading).toBeNull();
  retry();
  await shows(60, true);
});

test('the page that failed comes by itself once the network is back', async () => {
  const { store, loadMore, shows } = openDirectory();
  await shows(30, true);
  setNetwork('offline');
  // The first request after that may fail as well.
  backend.trouble.add('offline', 2, 'club_directory');
  loadMore();
  await eventually(() => expect(store.getState().error?.mode).toBe('more'));
  setNetwork('online');
  // The network's return repeats the mode that failed, and starting that read clears the error.
  expect(store.getState().error).toBeNull();
  await eventually(() => expect(store.getState().error?.mode).toBe('more'));
  passTime(2000);
  await shows(60, true);

  // Or hangs.
  passTime(10_000);
  // The network's return aborts the read that is still running and starts the same mode again,
  // from offset 60.
  loadMore();
  setNetwork('offline');
  setNetwork('online');
  await shows(70, false);
});

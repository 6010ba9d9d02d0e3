import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { finishedRide, rideWith } from '@/test/rides';
import { signIn } from '@/test/signIn';
import { pointAt } from '@/test/trackPoints';

import {
  excludeDeletedSessions,
  readSessionDeletions,
  subscribeSessionDeletions,
} from './deletions';
import { deletePersonalSession } from './deleteSession';
import { syncSessionDeletions } from './deletionSync';
import { readCachedSessionHistory, saveCachedSessionHistory } from './historyCache';
import { getSessionPoints } from './points';
import { getLocalSession } from './sessions';

// A deletion has the explored land counted anew, which would go on after the test.
jest.mock('@/lib/exploration/exploration');

const noNetwork = { message: expect.stringContaining('fetch failed') };

let backend: TestBackend;
let anna: TestRider;
let boris: TestRider;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  boris = await backend.createRider('Борис');
});
afterAll(() => backend.close());
beforeEach(async () => {
  anna = await backend.createRider('Анна');
  await signIn(anna);
});
afterEach(() => backend.trouble.clear());

async function deletedOnServer(rider: TestRider): Promise<string[]> {
  const { data } = await rider.client.from('session_deletions').select('session_id');
  return (data ?? []).map(({ session_id: id }) => id);
}

it('deletes a ride at once, and on the server when there is a network again', async () => {
  const [ride, kept] = [await finishedRide(anna.id, [pointAt(1)]), await finishedRide(anna.id)];
  const rides = [(await getLocalSession(ride))!, (await getLocalSession(kept))!];
  await saveCachedSessionHistory(anna.id, rides);
  const heard = jest.fn();
  const stop = subscribeSessionDeletions(heard);

  backend.trouble.add('offline', Infinity, 'delete_own_session');
  await deletePersonalSession(rides[0]!);
  expect(heard).toHaveBeenCalledTimes(1);
  expect([await getLocalSession(ride), await getSessionPoints(ride)]).toEqual([null, []]);
  expect(await excludeDeletedSessions(anna.id, rides)).toEqual([rides[1]]);
  await expect(syncSessionDeletions(anna.id)).rejects.toMatchObject(noNetwork);
  expect(await deletedOnServer(anna)).toEqual([]);
  const [tombstone] = await readSessionDeletions(anna.id);

  backend.trouble.clear();
  backend.trouble.add('lost', 1, 'delete_own_session');
  await expect(syncSessionDeletions(anna.id)).rejects.toMatchObject(noNetwork);
  await syncSessionDeletions(anna.id);
  expect(await deletedOnServer(anna)).toEqual([ride]);
  expect(await readSessionDeletions(anna.id)).toEqual([{ ...tombstone, synced: 1 }]);
  expect((await readCachedSessionHistory(anna.id)).map(({ id }) => id)).toEqual([kept]);
  stop();
});

it('takes over what another device has deleted, page by page', async () => {
  const here = await finishedRide(anna.id);
  await backend.db.query(
    `insert into public.session_deletions (profile_id, session_id)
     select $1::uuid, $2::uuid union all select $1, gen_random_uuid() from generate_series(1, 500)`,
    [anna.id, here],
  );
  await Promise.all([syncSessionDeletions(anna.id), syncSessionDeletions(anna.id)]);
  expect(await readSessionDeletions(anna.id)).toHaveLength(501);
  expect(await getLocalSession(here)).toBeNull();
});

it('refuses to delete a ride that still records or belongs to somebody else', async () => {
  const running = (await getLocalSession(await rideWith(anna.id)))!;
  await expect(deletePersonalSession(running)).rejects.toThrow('Сначала завершите запись заезда.');
  const foreign = (await getLocalSession(await finishedRide(boris.id)))!;
  await expect(deletePersonalSession(foreign)).rejects.toThrow('Доступ к истории изменился.');
  await expect(deletePersonalSession({ ...foreign, ownerId: anna.id })).rejects.toThrow(
    'Нельзя удалить чужой или незавершённый заезд.',
  );
  expect(await getLocalSession(foreign.id)).not.toBeNull();
  expect(await readSessionDeletions(anna.id)).toEqual([]);
});

it('deletes for the account that asked, although the rider changes on the way', async () => {
  const ride = (await getLocalSession(await finishedRide(anna.id)))!;
  backend.trouble.add('offline', Infinity, 'delete_own_session');
  await deletePersonalSession(ride);
  await expect(syncSessionDeletions(anna.id)).rejects.toMatchObject(noNetwork);
  backend.trouble.clear();

  const { fetch } = globalThis;
  const spy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    if (String(input).includes('delete_own_session')) {
      spy.mockRestore();
      await signIn(boris);
    }
    return fetch(input, init);
  });
  const accessChanged = 'Доступ к истории изменился.';
  await expect(syncSessionDeletions(anna.id)).rejects.toThrow(accessChanged);
  await expect(syncSessionDeletions(anna.id)).rejects.toThrow(accessChanged);
  expect([await deletedOnServer(anna), await deletedOnServer(boris)]).toEqual([[ride.id], []]);
  expect(await readSessionDeletions(anna.id)).toMatchObject([{ synced: 0 }]);
});

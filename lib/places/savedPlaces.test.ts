import { setSocialAuthIdentity } from '@/lib/account/identity';
import { keyValue } from '@/lib/platform/keyValue';
import { startTestBackend, type TestBackend, type TestRider } from '@/test/backend';
import { resetDevice } from '@/test/device';
import { signIn } from '@/test/signIn';

import { placeFavoritesStorageKey } from './favoritesRecord';
import { loadPlaceCatalog, PLACES } from './placeCatalog';
import { setPlaceFavoritesAccount, usePlacesStore } from './placesStore';

let backend: TestBackend;
let anna: TestRider;
/** Was merged from several records, so it has earlier ids. */
let track: string;
let earlierId: string;
let shop: string;

beforeAll(async () => {
  resetDevice();
  backend = await startTestBackend();
  await loadPlaceCatalog();
  const merged = PLACES.find(({ legacyIds }) => legacyIds?.length === 1);
  track = merged?.id ?? '';
  earlierId = merged?.legacyIds?.[0] ?? '';
  shop = PLACES.find(({ categories }) => categories[0] === 'motorcycle_shop')?.id ?? '';
});
afterAll(() => backend.close());
beforeEach(async () => {
  anna = await backend.createRider('Анна');
  await signIn(anna);
});
afterEach(() => {
  jest.restoreAllMocks();
  backend.trouble.clear();
});

const store = () => usePlacesStore.getState();

async function until(isDone: () => boolean): Promise<void> {
  while (!isDone()) await new Promise((resolve) => setTimeout(resolve, 5));
}
/** Nothing waits to be sent, and the server's list has arrived. */
const synced = () => until(() => store().pending.length === 0 && !store().syncError);

async function onServer(rider = anna): Promise<string[]> {
  const { data } = await rider.client.from('place_favorites').select('place_id').order('place_id');
  return (data ?? []).map(({ place_id: id }) => id as string);
}

const stored = async () => {
  const text = await keyValue.getItem(placeFavoritesStorageKey(anna.id));
  return text && JSON.parse(text);
};

/** Holds back the answers to the next reads of the server's list. */
function holdLists(): { release: () => void; asked: () => number } {
  const answer = globalThis.fetch;
  let release = () => {};
  let asked = 0;
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const response = await answer(input, init);
    if (init?.method === 'GET' && String(input).includes('place_favorites')) {
      asked += 1;
      await held;
    }
    return response;
  });
  return { release, asked: () => asked };
}

it('saves a place on the phone at once and on the server when it can', async () => {
  backend.trouble.add('offline', Infinity);
  await store().toggleFavorite(track);
  await store().toggleFavorite(shop);
  await store().toggleFavorite(shop);
  await until(() => store().syncError !== null);
  expect(store()).toMatchObject({
    favorites: [track],
    syncError: 'Избранное сохранено на устройстве и будет синхронизировано позже.',
  });
  expect(await stored()).toMatchObject({ version: 2, favorites: [track] });

  backend.trouble.clear();
  await store().hydrate();
  await synced();
  expect(await onServer()).toEqual([track]);
  expect(await stored()).toEqual({ version: 2, favorites: [track], pending: [] });
});

it('takes over what another phone saved, and removes it under its earlier id', async () => {
  await anna.client.from('place_favorites').insert({ profile_id: anna.id, place_id: earlierId });
  await store().hydrate();
  await until(() => store().favorites.length > 0);
  expect(store().favorites).toEqual([earlierId]);
  await store().toggleFavorite(track);
  await until(() => store().pending.length === 0);
  expect(store().favorites).toEqual([]);
  expect(await onServer()).toEqual([]);
});

it('keeps a fresh save when an older list of the server arrives late', async () => {
  await store().toggleFavorite(shop);
  await synced();
  const lists = holdLists();
  await store().hydrate();
  await until(() => lists.asked() > 0);
  await store().toggleFavorite(track);
  await synced();
  lists.release();
  // The late list is put aside and read again.
  await until(() => lists.asked() > 2);
  await synced();
  expect([...store().favorites].sort()).toEqual([track, shop].sort());
});

it('keeps the newer of two lists of the server when the older one arrives last', async () => {
  await store().hydrate();
  await synced();
  const lists = holdLists();
  await store().hydrate();
  await until(() => lists.asked() > 0);
  jest.restoreAllMocks();
  await anna.client.from('place_favorites').insert({ profile_id: anna.id, place_id: track });
  await store().hydrate();
  await until(() => store().favorites.length > 0);
  lists.release();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(store().favorites).toEqual([track]);
});

it('repeats a failed tap without turning it around', async () => {
  await store().hydrate();
  jest.spyOn(keyValue, 'setItem').mockRejectedValueOnce(new Error('disk full'));
  await expect(store().toggleFavorite(track, true)).rejects.toThrow(
    'Не удалось сохранить место. Попробуйте ещё раз.',
  );
  await store().toggleFavorite(track, true);
  await store().toggleFavorite(track, true);
  expect(store().favorites).toEqual([track]);
});

it('never overwrites a record that it cannot read', async () => {
  const boris = await backend.createRider('Борис');
  const key = placeFavoritesStorageKey(boris.id);
  await keyValue.setItem(key, '{"version":3}');
  await signIn(boris);
  await expect(store().toggleFavorite(track)).rejects.toThrow(
    'Не удалось прочитать сохранённые места на устройстве.',
  );
  expect(store()).toMatchObject({ hydrated: true, storageReady: false });
  expect(await keyValue.getItem(key)).toBe('{"version":3}');
});

it('keeps riders apart, also while an answer is on its way', async () => {
  await store().toggleFavorite(track);
  await synced();
  const lists = holdLists();
  await store().hydrate();
  await until(() => lists.asked() > 0);
  // A purge publishes the sign-out and deletes the record.
  setSocialAuthIdentity(null);
  await keyValue.removeItem(placeFavoritesStorageKey(anna.id));
  lists.release();
  await signIn(null);
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(await stored()).toBeNull();
  expect(store()).toMatchObject({ favorites: [], ownerId: null, hydrated: true });
  await expect(store().toggleFavorite(track)).rejects.toThrow(
    'Войдите в аккаунт, чтобы сохранять места.',
  );
});

it('puts a rider’s places away for another account, also before that one is signed in', async () => {
  await store().toggleFavorite(track);
  const boris = await backend.createRider('Борис');
  setPlaceFavoritesAccount(boris.id);
  expect(store()).toMatchObject({ ownerId: boris.id, favorites: [], hydrated: false });
  await store().hydrate();
  expect(store()).toMatchObject({ ownerId: anna.id, favorites: [track], hydrated: true });
});

it('hands one place to the map, whatever the list showed', () => {
  store().setCategory('motorcycle_shop');
  store().showOnMap('unknown');
  expect(store().flyToPlaceId).toBeNull();
  store().showOnMap(earlierId);
  expect(store()).toMatchObject({ flyToPlaceId: track, category: 'all' });
});

it('lets nobody see or change the saved places of another rider', async () => {
  const boris = await backend.createRider('Борис');
  const row = { profile_id: anna.id, place_id: track };
  await anna.client.from('place_favorites').insert(row);
  expect(await onServer(boris)).toEqual([]);
  await boris.client.from('place_favorites').delete().match(row);
  expect(await onServer()).toEqual([track]);
  const { error } = await boris.client
    .from('place_favorites')
    .insert({ profile_id: anna.id, place_id: shop });
  expect(error?.code).toBe('42501');
});

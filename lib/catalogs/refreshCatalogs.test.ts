/*
 * Publishes catalogs to a test backend, lets `refreshCatalogs` read them and checks the list in
 * use and the error that `useCatalogs` holds. The tests for races build on each other: the
 * installed revision, the title in use and the time of the last read carry over, so their order
 * matters. The final test calls `readRaceCatalog` with a made-up backend instead, and asks the
 * test backend just for its error.
 */
import { getPlace } from '@/lib/places/placeCatalog';
import { keyValue } from '@/lib/platform/keyValue';
import { RACES } from '@/lib/races/raceCatalog';
import { startTestBackend, type TestBackend } from '@/test/backend';
import { placeWith } from '@/test/places';
import { passTime } from '@/test/platform/clock';
import { raceDataset, raceRecord } from '@/test/races';

import { useCatalogs, type CatalogKind } from './catalogVersion';
import { isMissingRaceReadRpc, readRaceCatalog } from './readCatalog';
import { refreshCatalogs } from './refreshCatalogs';

const FULL = 'velq:catalog:races:v2';
const FAILURE = 'Не удалось обновить каталог. Показана сохранённая версия.';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());

async function publish(kind: CatalogKind, metadata: object, entries: object[]): Promise<number> {
  // The cast lets the revision arrive as a plain number. It is compared with the one in the stored
  // JSON, where a string would not match.
  const { rows } = await backend.db.query<{ revision: number }>(
    'select public.publish_catalog($1, $2, $3)::float8 as revision',
    [kind, JSON.stringify(metadata), JSON.stringify(entries)],
  );
  return rows[0]!.revision;
}

function publishRace(title: string): Promise<number> {
  const { events, ...metadata } = raceDataset([raceRecord({ title })]);
  return publish('races', metadata, events);
}

/**
 * A function, since `RACES` has to be read anew after every refresh.
 */
const titles = () => RACES.map(({ title }) => title);
const errorOf = (kind: CatalogKind) => useCatalogs.getState().errors[kind];

test('a calendar from before is there without a network, and a newer one replaces it', async () => {
  const { events, ...metadata } = raceDataset([raceRecord({ title: 'Сохранённая' })]);
  // Must be there before the first refresh of races, because the store is tried once in a run of
  // the app.
  await keyValue.setItem(FULL, JSON.stringify({ revision: 5, metadata, entries: events }));
  backend.trouble.add('offline', 1, 'read_mobile');
  await refreshCatalogs(false, ['races']);
  expect(titles()).toEqual(['Сохранённая']);
  expect(errorOf('races')).toBe(FAILURE);

  const revision = await publishRace('Новая');
  // Goes through without `force`: a failed read leaves no time behind, so the list doesn't count
  // as fresh. The published revision has to be above the stored 5, as a lower one is refused and
  // an equal one is skipped.
  await refreshCatalogs(false, ['races']);
  expect(titles()).toEqual(['Новая']);
  expect(errorOf('races')).toBeUndefined();
  expect(JSON.parse((await keyValue.getItem(FULL))!)).toMatchObject({ revision });
  expect(useCatalogs.getState().refreshing).toBe(false);
});

test('a list is read again after five minutes, or when somebody insists', async () => {
  await publishRace('Ещё новее');
  await refreshCatalogs(false, ['races']);
  expect(titles()).toEqual(['Новая']);
  passTime(300_000);
  await refreshCatalogs(false, ['races']);
  expect(titles()).toEqual(['Ещё новее']);

  // Not awaited, so that the run is already registered when the two forced calls below arrive.
  // Both of them share the one follow-up read.
  const running = refreshCatalogs(true, ['races']);
  const { version } = useCatalogs.getState();
  await publishRace('Во время чтения');
  // Whoever insists during a read gets what is newer than that read.
  await Promise.all([running, refreshCatalogs(true, ['races']), refreshCatalogs(true, ['races'])]);
  expect(titles()).toEqual(['Во время чтения']);
  // One change, whichever read meets the new calendar. If the first does, the follow-up finds the
  // same revision and installs nothing; if it doesn't, it finds the revision already in use, and
  // the follow-up installs the new one.
  expect(useCatalogs.getState().version).toBe(version + 1);
});

test('neither an older nor a broken calendar replaces the one in use', async () => {
  await backend.db.query('update private.catalogs set revision = revision - 1');
  await refreshCatalogs(true, ['races']);
  expect([titles(), errorOf('races')]).toEqual([['Во время чтения'], FAILURE]);

  // Validation comes before the comparison of revisions and before storing, so a calendar that
  // can't be parsed reaches neither the device nor the screens.
  await publish('races', {}, [raceRecord({ title: 'Сломанная', discipline: 'trial' })]);
  await refreshCatalogs(true, ['races']);
  expect([titles(), errorOf('races')]).toEqual([['Во время чтения'], FAILURE]);
  await publishRace('Снова целая');
  await refreshCatalogs(true, ['races']);
  expect([titles(), errorOf('races')]).toEqual([['Снова целая'], undefined]);
});

test('places come the same way', async () => {
  const place = placeWith({ id: 'velq:1', conflicts: { website: ['b', 'a'], address: ['c'] } });
  await publish('places', { count: 1, snapshotDate: '2026-10-01' }, [place]);
  await refreshCatalogs(false, ['places']);
  // The order of the keys counts too: `website` stands first, as published, and an alphabetical
  // order would fail.
  expect(Object.keys(getPlace('velq:1')!.conflicts)).toEqual(['website', 'address']);
});

test('an older backend is asked for races in the way that it knows', async () => {
  const calls: unknown[] = [];
  const backendWithout = (code: string) => async (name: string, args?: object) => {
    calls.push([name, args]);
    return name === 'read_mobile_races'
      ? { data: null, error: { code } }
      : { data: 1, error: null };
  };
  expect(await readRaceCatalog(backendWithout('PGRST202'))).toMatchObject({
    data: 1,
    legacy: true,
  });
  expect(calls).toEqual([
    ['read_mobile_races', undefined],
    ['read_mobile_catalog', { p_kind: 'races' }],
  ]);
  // Another code is no sign of a missing function: the answer is passed on with its error, and the
  // older function isn't asked.
  expect(await readRaceCatalog(backendWithout('57014'))).toMatchObject({
    data: null,
    legacy: false,
  });
  // That the real one says so is what all of this relies on.
  const { error } = await backend.createClient().rpc('read_mobile_nothing');
  expect(isMissingRaceReadRpc(error)).toBe(true);
});

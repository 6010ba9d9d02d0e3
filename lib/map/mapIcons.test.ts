/*
 * Runs the icon store against a test database and a simulated device: a set is published through
 * SQL, then refreshed into files and state. One backend serves all the tests, and `resetDevice`
 * runs before each of them. `startApp` has to come before a refresh, since it gives the pictures
 * their sizes and imports the module under test.
 */
import { startTestBackend, type TestBackend } from '@/test/backend';
import { resetDevice, restartApp } from '@/test/device';
import { eventually } from '@/test/eventually';
import { iconManifest } from '@/test/mapIcons';
import { setAppActivity } from '@/test/platform/appState';
import { passTime } from '@/test/platform/clock';
import { listFiles } from '@/test/platform/files';
import { setImages } from '@/test/platform/images';

import type { MapIconManifest } from './iconCatalog';

const FOLDER = 'file:///documents/map-icons-v1/';

let backend: TestBackend;

beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.close());
beforeEach(resetDevice);

const fileOf = (manifest: MapIconManifest, id: string) =>
  `${FOLDER}${manifest.icons.find((icon) => icon.id === id)?.sha256}.png`;

async function publish(manifest: MapIconManifest): Promise<number> {
  const { rows } = await backend.db.query<{ revision: number }>(
    'select public.publish_map_icon_catalog($1) as revision',
    [JSON.stringify(manifest)],
  );
  return Number(rows[0]?.revision);
}

async function startApp() {
  const manifest = iconManifest();
  // Preparing an icon fails unless its picture measures 64 by 64, so every file a test may use
  // needs this size.
  const size = { width: 64, height: 64 };
  setImages({ sizes: new Map(manifest.icons.map(({ id }) => [fileOf(manifest, id), size])) });
  return import('./mapIcons');
}

test('a new set replaces the old one and outlives restarts and a lost network', async () => {
  let icons = await startApp();
  await icons.refreshMapIcons();
  expect(icons.useMapIcons.getState()).toMatchObject({ revision: 0, prefix: '', error: null });

  // The first set alone draws shops as shops; the later ones have schools in their place.
  await publish(iconManifest());
  await icons.refreshMapIcons(true);
  const later = iconManifest({ motorcycle_shop: 'motorcycle_school' });
  await publish(later);
  await icons.refreshMapIcons(true);
  const newest = await publish(later);
  await icons.refreshMapIcons(true);
  const state = icons.useMapIcons.getState();
  expect(state.prefix).toBe(`map-icons-v1-${newest}-`);
  expect(state.files.motorcycle_shop).toEqual({ uri: fileOf(later, 'motorcycle_school') });
  // Files are named by the hash of their bytes, so the two later sets share ten pictures. The
  // eleventh is the one that only the first set uses.
  expect(await listFiles(FOLDER)).toHaveLength(11);

  restartApp();
  icons = await startApp();
  // With every request failing, the icons can come only from what was stored, and the state may
  // differ from the one before the restart by its error alone.
  const request = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('no network'));
  await icons.refreshMapIcons();
  request.mockRestore();
  expect(icons.useMapIcons.getState()).toEqual({
    ...state,
    error: 'Не удалось обновить иконки. Используется сохранённый набор.',
  });
  // Nobody needs the picture of the first set any more.
  expect(await listFiles(FOLDER)).toHaveLength(10);
});

test('asks again when the app comes back, as long as someone shows markers', async () => {
  restartApp();
  const { startIconUpdates, refreshMapIcons } = await startApp();
  const request = jest.spyOn(globalThis, 'fetch');
  const comeBack = async () => {
    request.mockClear();
    setAppActivity('background');
    setAppActivity('active');
    // Lets the promises that the return to the app set going run on, so that a request they lead
    // to is counted before the check.
    for (let turn = 0; turn < 20; turn += 1) await new Promise(setImmediate);
  };
  const release = startIconUpdates();
  // A second user who leaves at once takes the count from 2 back to 1, so the subscription must
  // stay.
  startIconUpdates()();
  await refreshMapIcons();
  // The first user has already started a refresh; the call after it adds no second request.
  expect(request).toHaveBeenCalledTimes(1);
  await comeBack();
  expect(request).not.toHaveBeenCalled();
  // Five minutes on, a return to the app asks once more, while the return just before this wait
  // asked nothing.
  passTime(300_000);
  await comeBack();
  await eventually(() => expect(request).toHaveBeenCalledTimes(1));
  await refreshMapIcons();
  release();
  passTime(300_000);
  // As much time has passed as before the last request, but the release ended the subscription.
  await comeBack();
  expect(request).not.toHaveBeenCalled();
  setAppActivity('background');
  request.mockRestore();
});

test('a set without an icon for every kind is not published', async () => {
  const { icons, ...rest } = iconManifest();
  // The manifest is whole but for its first icon, so the refusal comes from that gap.
  await expect(publish({ ...rest, icons: icons.slice(1) })).rejects.toThrow('invalid_icon_catalog');
});

test('only the service publishes', async () => {
  const { client } = await backend.createRider();
  const { error } = await client.rpc('publish_map_icon_catalog', { p_manifest: iconManifest() });
  // PostgreSQL's code for insufficient privilege: a signed-in rider may not call the function that
  // `publish` above calls over the direct database connection.
  expect(error?.code).toBe('42501');
});

/*
 * Replaces the native offline module with an in-memory one that copies its awkward habits, then
 * runs the wrapper through the real map library on top. Each test sets off one habit: a failure
 * sent too early, a download forgotten when its status is read, a deletion that only seems to
 * work. `regions` holds the phone's side and is emptied before each test.
 */
import { DeviceEventEmitter, NativeModules } from 'react-native';

/** The phone's module, with the ways of its own that the wrapper has to know. */
const regions = new Map<string, { metadata: string; running: boolean; deleted: boolean }>();
let isStoreBroken = false;

const phone = {
  async createPack({ metadata }: { metadata: string }) {
    // The name arrives only inside the metadata text, where the library has put it.
    const { name } = JSON.parse(metadata) as { name: string };
    regions.set(name, { metadata, running: true, deleted: false });
    // Sent before the promise resolves, so only a listener that was there before `downloadRegion`
    // can hear it.
    DeviceEventEmitter.emit('MapboxOfflineRegionError', { payload: { name, message: 'Full' } });
    return { metadata };
  },
  getPacks: async () => [...regions.values()].map(({ metadata }) => ({ metadata })),
  async getPackStatus(name: string) {
    // Reading the status has two effects: a running download can't be paused any more, and a
    // region taken for deleted can be deleted again.
    Object.assign(regions.get(name)!, { running: false, deleted: false });
  },
  async pausePackDownload(name: string) {
    const region = regions.get(name)!;
    if (!region.running) throw new Error('already cancelled');
    region.running = false;
  },
  async deletePack(name: string) {
    if (regions.get(name)?.deleted) throw new Error('already been deleted');
    // Resolves although the region stays, so the wrapper has to look at the list to notice.
    if (isStoreBroken) regions.get(name)!.deleted = true;
    else regions.delete(name);
  },
};
Object.assign(NativeModules.RNMBXOfflineModule as object, phone);

/**
 * Imported only inside the tests, after the phone's methods are in place; a static import would
 * run before them.
 */
const load = () => import('./offlineMaps');

const region = (name: string) => ({
  name,
  styleURL: 'mapbox://styles/any',
  bounds: [
    [38, 56],
    [37, 55],
  ] as [[number, number], [number, number]],
  minZoom: 10,
  maxZoom: 14,
  metadata: { label: 'Лес' },
});

beforeEach(() => {
  regions.clear();
  isStoreBroken = false;
});

it('hears of a failure that comes before the download has begun', async () => {
  const { downloadRegion, watchDownloads } = await load();
  const listener = jest.fn();
  const stop = watchDownloads(listener);
  await downloadRegion(region('early'));
  stop();
  expect(listener.mock.calls).toEqual([[{ type: 'error', name: 'early', message: 'Full' }]]);
});

it('can pause a download that was listed before', async () => {
  const { downloadRegion, listRegions, pauseRegion } = await load();
  await downloadRegion(region('listed'));
  expect(await listRegions()).toContainEqual(expect.objectContaining({ name: 'listed' }));
  // Would throw "already cancelled" if listing had asked for the pack's status.
  await pauseRegion('listed');
  expect(regions.get('listed')?.running).toBe(false);
});

it('says when a region could not be deleted, and deletes it the next time', async () => {
  const { deleteRegion, downloadRegion } = await load();
  await downloadRegion(region('sticky'));
  isStoreBroken = true;
  await expect(deleteRegion('sticky')).rejects.toThrow('still there');
  isStoreBroken = false;
  // The first attempt is refused as already deleted; the wrapper then reads the status, which
  // clears that mark, and the second attempt removes the region.
  await deleteRegion('sticky');
  expect(regions.has('sticky')).toBe(false);
});

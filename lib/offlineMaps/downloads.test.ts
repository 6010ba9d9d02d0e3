import type { Coordinate } from '@/lib/geo/coordinate';
import { keyValue } from '@/lib/platform/keyValue';
import { resetDevice, restartApp } from '@/test/device';
import { passTime } from '@/test/platform/clock';

beforeEach(() => {
  resetDevice();
  restartApp();
});

const load = async () => ({
  ...(await import('./downloads')),
  ...(await import('./packs')),
});

const BOUNDS = { ne: [38, 56] as Coordinate, sw: [37, 55] as Coordinate };

/** Timers start work that waits for the store: a second at a time, as on a phone. */
async function letTimeGoBy(seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second += 1) {
    passTime(1000);
    await new Promise(setImmediate);
  }
}

it('loads one region at a time and goes on with the one that gave way', async () => {
  const { downloadRegion, getOfflinePacks } = await load();
  const states = async () => (await getOfflinePacks()).map(({ status }) => status);
  await downloadRegion('a', BOUNDS);
  await letTimeGoBy(3);
  await downloadRegion('b', BOUNDS);
  expect(await states()).toEqual(['pending', 'downloading']);
  await letTimeGoBy(13);
  expect(await states()).toEqual(['downloading', 'complete']);
  await letTimeGoBy(13);
  expect(await states()).toEqual(['complete', 'complete']);
});

it('keeps what was paused for after a restart', async () => {
  const first = await load();
  await first.downloadRegion('a', BOUNDS);
  await letTimeGoBy(3);
  await first.pauseDownload('a');
  await letTimeGoBy(3);
  const [paused] = await first.getOfflinePacks();
  expect(paused).toMatchObject({ label: 'a', status: 'paused', progress: 25.5 });
  expect(paused).toMatchObject({ minZoom: 10, maxZoom: 16 });

  restartApp();
  const later = await load();
  expect(await later.getOfflinePacks()).toMatchObject([{ status: 'paused', progress: 25.5 }]);
  await later.resumeDownload('a');
  await letTimeGoBy(10);
  expect(await later.getOfflinePacks()).toMatchObject([{ status: 'complete', progress: 100 }]);
  await later.deleteOfflinePack('a');
  expect(await later.getOfflinePacks()).toEqual([]);
});

it('lists regions whose data are damaged', async () => {
  const { getOfflinePacks, pauseDownload } = await load();
  const regions = [
    { name: 'a', metadata: '[1]', bounds: [38, 56, 37, 55], percentage: NaN },
    // Nothing is required yet, and none of it is there.
    { name: 'b', completedResourceCount: 0, requiredResourceCount: 0, percentage: null },
  ];
  await keyValue.setItem('offline-maps', JSON.stringify(regions));
  expect(await getOfflinePacks()).toMatchObject([
    { label: 'a', status: 'paused', progress: null, bounds: { ne: [38, 56], sw: [37, 55] } },
    { label: 'b', status: 'paused', progress: null, bounds: null, size: null },
  ]);
  await expect(pauseDownload('c')).rejects.toThrow('Офлайн-карта «c» не найдена.');
});

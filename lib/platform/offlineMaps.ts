import { offlineManager } from '@rnmapbox/maps';
import { DeviceEventEmitter } from 'react-native';

import type { DownloadEvent, RegionCounts, RegionRequest, StoredRegion } from './offlineMaps.types';

export type * from './offlineMaps.types';

/** Whether regions are really stored. */
export const STORES_MAPS = true;

/**
 * Never ask a pack for its `status()` while it loads: the module then forgets the download, which
 * can't be paused any more. The list has the same figures.
 */
export async function listRegions(): Promise<StoredRegion[]> {
  const packs = await offlineManager.getPacks();
  return packs.map((pack) => {
    const { pack: record } = pack as unknown as { pack: Omit<StoredRegion, 'name'> };
    return { ...record, name: pack.name as string };
  });
}

/** Ends when the download begins; what becomes of it, `watchDownloads` tells. */
export async function downloadRegion(region: RegionRequest): Promise<void> {
  await offlineManager.createPack(region, () => {});
}

async function findPack(name: string) {
  const pack = await offlineManager.getPack(name);
  if (!pack) throw new Error(`Офлайн-карта «${name}» не найдена.`);
  return pack;
}

export async function pauseRegion(name: string): Promise<void> {
  await (await findPack(name)).pause();
}

export async function resumeRegion(name: string): Promise<void> {
  await (await findPack(name)).resume();
}

export async function deleteRegion(name: string): Promise<void> {
  const pack = await findPack(name);
  await offlineManager.deletePack(name).catch(async () => {
    // After a failure the module takes the region for deleted, until its status is read anew.
    await pack.status();
    await offlineManager.deletePack(name);
  });
  // The module reports a success either way.
  const left = await listRegions();
  if (left.some((region) => region.name === name)) throw new Error('The region is still there');
}

/** The library's own listeners miss a failure that comes before `downloadRegion` has ended. */
export function watchDownloads(listener: (event: DownloadEvent) => void): () => void {
  const subscriptions = [
    DeviceEventEmitter.addListener(
      'MapboxOfflineRegionProgress',
      ({ payload }: { payload: RegionCounts & { name: string } }) =>
        listener({ type: 'progress', name: payload.name, counts: payload }),
    ),
    DeviceEventEmitter.addListener(
      'MapboxOfflineRegionError',
      ({ payload }: { payload: { name: string; message?: string } }) =>
        listener({ type: 'error', ...payload }),
    ),
  ];
  return () => subscriptions.forEach((subscription) => subscription.remove());
}

/*
 * Uses the web version's region store and adds a way to make a download fail. `watchDownloads`
 * remembers the listener for that.
 */
import {
  pauseRegion,
  watchDownloads as watchStore,
  type DownloadEvent,
} from '@/lib/platform/offlineMaps.web';

export {
  STORES_MAPS,
  deleteRegion,
  downloadRegion,
  listRegions,
  pauseRegion,
  resumeRegion,
} from '@/lib/platform/offlineMaps.web';

let tell: (event: DownloadEvent) => void = () => {};

export function watchDownloads(listener: (event: DownloadEvent) => void): () => void {
  tell = listener;
  return watchStore(listener);
}

/** The network is gone, or the room on the phone. */
export async function failDownload(name: string): Promise<void> {
  // Paused first, so the region has stopped before the listener hears of the error.
  await pauseRegion(name);
  tell({ type: 'error', name, message: 'No space left' });
}

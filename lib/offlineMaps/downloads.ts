import * as store from '@/lib/platform/offlineMaps';
import type { RegionCounts, RegionRequest } from '@/lib/platform/offlineMaps';

/*
 * The map's server limits the requests of the whole app, and makes those wait for a minute who ask
 * for too much. So one region loads at a time: another one that the rider wants takes its place, and
 * it goes on by itself afterwards.
 */

export type DownloadStage = 'downloading' | 'waiting' | 'paused' | 'failed';

/** What this run of the app has done; the store itself doesn't tell. */
const stages = new Map<string, DownloadStage>();

export const downloadStage = (name: string) => stages.get(name);

/** Nothing is required before a download has begun, and that isn't all there is. */
export function isComplete({ completedResourceCount, requiredResourceCount }: RegionCounts) {
  if (!completedResourceCount || !requiredResourceCount) return false;
  return completedResourceCount >= requiredResourceCount;
}

function firstIn(wanted: DownloadStage): string | undefined {
  return [...stages].find(([, stage]) => stage === wanted)?.[0];
}

function continueWaiting(): void {
  const next = firstIn('waiting');
  if (!next || firstIn('downloading')) return;
  resumeDownload(next).catch(() => stages.set(next, 'failed'));
}

/** All of the region is there. */
export function completeDownload(name: string): void {
  if (stages.delete(name)) continueWaiting();
}

store.watchDownloads((event) => {
  if (event.type === 'progress') {
    if (isComplete(event.counts)) completeDownload(event.name);
    // What was paused or deleted ends with an error as well.
  } else if (stages.get(event.name) === 'downloading') {
    stages.set(event.name, 'failed');
    continueWaiting();
  }
});

async function begin(name: string, start: () => Promise<void>): Promise<void> {
  const running = firstIn('downloading');
  if (running && running !== name) {
    stages.set(running, 'waiting');
    await store.pauseRegion(running).catch(() => undefined);
  }
  stages.set(name, 'downloading');
  try {
    await start();
  } catch (error) {
    stages.delete(name);
    continueWaiting();
    throw error;
  }
}

/** Ends when the download has begun. */
export function downloadRegion(region: RegionRequest): Promise<void> {
  return begin(region.name, () => store.downloadRegion(region));
}

export function resumeDownload(name: string): Promise<void> {
  return begin(name, () => store.resumeRegion(name));
}

export async function pauseDownload(name: string): Promise<void> {
  stages.set(name, 'paused');
  try {
    await store.pauseRegion(name);
  } catch (error) {
    stages.set(name, 'downloading');
    throw error;
  }
  continueWaiting();
}

export async function deleteOfflinePack(name: string): Promise<void> {
  if (stages.get(name) === 'downloading') await pauseDownload(name);
  await store.deleteRegion(name);
  stages.delete(name);
}

import type { MapBounds } from '@/lib/geo/coordinate';
import { STYLE_URLS } from '@/lib/map/mapStyles';
import * as store from '@/lib/platform/offlineMaps';
import type { RegionCounts } from '@/lib/platform/offlineMaps';

import { OFFLINE_MIN_ZOOM } from './region';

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
export function hasConfirmedCompletion(counts: RegionCounts): boolean {
  const { completedResourceCount: completed, requiredResourceCount: required } = counts;
  if (completed === undefined && required === undefined) {
    return (counts.percentage ?? 0) >= 100 && (counts.completedResourceSize ?? 0) > 0;
  }
  return !!completed && !!required && completed >= required;
}

interface Follower {
  onProgress: (percentage: number) => void;
  onError: (error: Error) => void;
}

/** By the region's name. */
const followers = new Map<string, Follower>();

/** Hears of the download of this region; also of a failure that came before. */
export function subscribeToProgress(
  name: string,
  onProgress: (percentage: number) => void,
  onError: (error: Error) => void = () => {},
): void {
  followers.set(name, { onProgress, onError });
  if (stages.get(name) === 'failed') onError(new Error('The download was interrupted'));
}

export function unsubscribeFromProgress(name: string): void {
  followers.delete(name);
}

function fail(name: string, reason = 'The download was interrupted'): void {
  stages.set(name, 'failed');
  followers.get(name)?.onError(new Error(reason));
}

function firstIn(wanted: DownloadStage): string | undefined {
  return [...stages].find(([, stage]) => stage === wanted)?.[0];
}

function continueWaiting(): void {
  const next = firstIn('waiting');
  if (!next || firstIn('downloading')) return;
  resumeDownload(next).catch(() => fail(next));
}

/** All of the region is there. */
export function completeDownload(name: string): void {
  if (stages.delete(name)) continueWaiting();
}

store.watchDownloads((event) => {
  if (event.type === 'progress') {
    followers.get(event.name)?.onProgress(event.counts.percentage || 0);
    if (hasConfirmedCompletion(event.counts)) completeDownload(event.name);
    // What was paused or deleted ends with an error as well.
  } else if (stages.get(event.name) === 'downloading') {
    fail(event.name, event.message);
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

/** What is stored with a region. */
export interface OfflinePackMetadata {
  /** The rider's name for it. */
  label: string;
  bounds: MapBounds;
  minZoom: number;
  maxZoom: number;
  styleURL: string;
}

/** Ends when the download has begun; the callbacks hear what becomes of it. */
export function downloadRegion(
  name: string,
  bounds: MapBounds,
  minZoom = OFFLINE_MIN_ZOOM,
  maxZoom = 16,
  styleURL = STYLE_URLS.streets,
  onProgress: Follower['onProgress'] = () => {},
  onError?: Follower['onError'],
  label = name,
): Promise<void> {
  const metadata: OfflinePackMetadata = { label, bounds, minZoom, maxZoom, styleURL };
  subscribeToProgress(name, onProgress, onError);
  return begin(name, () =>
    store.downloadRegion({
      name,
      styleURL,
      bounds: [bounds.ne, bounds.sw],
      minZoom,
      maxZoom,
      metadata: { ...metadata },
    }),
  );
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

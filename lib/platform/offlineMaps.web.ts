import { every } from '@/lib/platform/clock';
import { keyValue } from '@/lib/platform/keyValue';

import type { DownloadEvent, RegionRequest, StoredRegion } from './offlineMaps.types';

export type * from './offlineMaps.types';

/*
 * A browser can't store the vendor's maps. This stand-in keeps the list of regions and pretends to
 * load them, so that the screens can be tried; `STORES_MAPS` lets them say so.
 */
export const STORES_MAPS = false;

const KEY = 'offline-maps';
const STEP_MS = 1000;
const RESOURCES = 200;
const RESOURCES_A_STEP = 17;
const RESOURCE_BYTES = 48_000;

const listeners = new Set<(event: DownloadEvent) => void>();
const downloads = new Map<string, () => void>();

export async function listRegions(): Promise<StoredRegion[]> {
  return JSON.parse((await keyValue.getItem(KEY)) ?? '[]') as StoredRegion[];
}

async function store(regions: StoredRegion[]): Promise<void> {
  await keyValue.setItem(KEY, JSON.stringify(regions));
}

async function step(name: string): Promise<void> {
  const regions = await listRegions();
  const region = regions.find((stored) => stored.name === name);
  if (!region || !downloads.has(name)) return;
  const completed = Math.min(RESOURCES, (region.completedResourceCount ?? 0) + RESOURCES_A_STEP);
  const counts = {
    completedResourceCount: completed,
    requiredResourceCount: RESOURCES,
    completedResourceSize: completed * RESOURCE_BYTES,
    percentage: (completed / RESOURCES) * 100,
  };
  await store(regions.map((stored) => (stored === region ? { ...stored, ...counts } : stored)));
  if (completed === RESOURCES) stop(name);
  for (const listener of listeners) listener({ type: 'progress', name, counts });
}

function stop(name: string): void {
  downloads.get(name)?.();
  downloads.delete(name);
}

async function find(name: string): Promise<void> {
  if ((await listRegions()).some((region) => region.name === name)) return;
  throw new Error(`Офлайн-карта «${name}» не найдена.`);
}

export async function downloadRegion({ name, bounds, metadata }: RegionRequest): Promise<void> {
  await store([...(await listRegions()), { name, metadata, bounds }]);
  await resumeRegion(name);
}

export async function resumeRegion(name: string): Promise<void> {
  await find(name);
  stop(name);
  downloads.set(
    name,
    every(STEP_MS, () => void step(name)),
  );
}

export async function pauseRegion(name: string): Promise<void> {
  await find(name);
  stop(name);
}

export async function deleteRegion(name: string): Promise<void> {
  stop(name);
  await store((await listRegions()).filter((region) => region.name !== name));
}

export function watchDownloads(listener: (event: DownloadEvent) => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

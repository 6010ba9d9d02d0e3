/*
 * Collects the named cities of a map cluster in pages, each with its own time limit, and gives up
 * between pages when the caller has moved on.
 */
import type { Feature, FeatureCollection } from 'geojson';

import { explorationRequest } from './explorationRequest';

export interface ClusterCity {
  id: string;
  name: string;
}

interface ClusterSource {
  getClusterLeaves(cluster: Feature, limit: number, offset: number): Promise<FeatureCollection>;
}

const PAGE = 100;
const PAGE_MS = 10_000;

/** The cities in a cluster, read page by page; null once nobody waits for them any more. */
export async function readClusterCities(
  source: ClusterSource,
  cluster: Feature,
  count: number,
  isCurrent: () => boolean,
): Promise<ClusterCity[] | null> {
  const cities: ClusterCity[] = [];
  // A count of 250 asks for offsets 0, 100 and 200.
  for (let offset = 0; offset < count; offset += PAGE) {
    const page = await explorationRequest(
      () => source.getClusterLeaves(cluster, PAGE, offset),
      PAGE_MS,
    );
    // Checked after the wait, so a late page is dropped along with those before it.
    if (!isCurrent()) return null;
    for (const { properties } of page.features) {
      const { id, name } = (properties ?? {}) as Record<string, unknown>;
      if (typeof id === 'string' && typeof name === 'string') cities.push({ id, name });
    }
  }
  // A count of 0 ends here too, as no page is read.
  if (!cities.length) throw new Error('The cluster holds no cities');
  return cities;
}

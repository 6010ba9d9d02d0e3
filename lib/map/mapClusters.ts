import type { Feature, FeatureCollection } from 'geojson';

import type { MapItem } from './mapItems';

/** How far the map tab zooms in; up to here its markers gather in clusters. */
export const MAP_MAX_ZOOM = 20;
/** How near markers come, in points, before they gather. */
export const MAP_CLUSTER_RADIUS = 64;
/** From here on a tap on a cluster lists its items: a step closer would hardly part them. */
export const MAP_CLUSTER_LIST_ZOOM = 18;

const PAGE = 100;

interface ClusterSource {
  getClusterLeaves(cluster: Feature, limit: number, offset: number): Promise<FeatureCollection>;
}

/**
 * The keys of all items in a cluster, read page by page; null once nobody waits for them any more.
 * The cluster may be older than the items on the map, so what it holds is compared with them.
 */
export async function clusterItemKeys(
  source: ClusterSource,
  cluster: Feature,
  items: readonly MapItem[],
  isCurrent: () => boolean,
): Promise<string[] | null> {
  const count: unknown = cluster.properties?.point_count;
  if (!Number.isSafeInteger(count) || (count as number) < 1 || (count as number) > items.length) {
    throw new Error('Некорректная группа объектов');
  }
  const total = count as number;
  const unread = new Set(items.map(({ key }) => key));
  const keys: string[] = [];
  while (keys.length < total) {
    if (!isCurrent()) return null;
    const missing = total - keys.length;
    const page = await source.getClusterLeaves(cluster, Math.min(PAGE, missing), keys.length);
    if (!isCurrent()) return null;
    const leaves = page?.type === 'FeatureCollection' ? page.features : undefined;
    if (!Array.isArray(leaves) || leaves.length < 1 || leaves.length > missing) {
      throw new Error('Не удалось прочитать группу целиком');
    }
    for (const leaf of leaves) {
      const key: unknown = leaf?.properties?.key;
      if (typeof key !== 'string' || !unread.delete(key))
        throw new Error('Состав группы изменился');
      keys.push(key);
    }
  }
  return keys;
}

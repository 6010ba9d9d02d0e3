import type { Feature } from 'geojson';
import { useEffect, useRef, useState, type RefObject } from 'react';

import type { CameraRef, ShapeSourceRef } from '@/components/map/mapProps';
import type { Coordinate } from '@/lib/geo/coordinate';
import { clusterItemKeys, MAP_CLUSTER_LIST_ZOOM, MAP_MAX_ZOOM } from '@/lib/map/mapClusters';
import type { MapItem } from '@/lib/map/mapItems';
import { useMapStore } from '@/lib/map/mapStore';

interface ClusterTap {
  source: RefObject<ShapeSourceRef | null>;
  camera: RefObject<CameraRef | null>;
  /** All that the source shows. */
  items: readonly MapItem[];
  focused: boolean;
  onSelect: (item: MapItem) => void;
  /** There are several to choose from. */
  onList: () => void;
  /** With null once a group could be opened. */
  onFailure: (text: string | null) => void;
}

/**
 * What a tap on markers means: one marker is chosen, a cluster is zoomed into, and markers that no
 * zoom would part become a list to choose from.
 */
export function useClusterTap({ source, camera, items, focused, ...on }: ClusterTap) {
  const [group, setGroup] = useState<readonly MapItem[] | null>(null);
  /** Grows with all that makes a cluster's answer come too late. */
  const ticket = useRef(0);
  useEffect(
    () => () => {
      ticket.current += 1;
      setGroup(null);
    },
    [items, focused],
  );

  const close = () => {
    ticket.current += 1;
    setGroup(null);
  };

  const list = (keys: readonly string[]) => {
    setGroup(items.filter(({ key }) => keys.includes(key)));
    on.onList();
  };

  const openCluster = async (cluster: Feature) => {
    const own = (ticket.current += 1);
    const isCurrent = () => ticket.current === own;
    const { current: from } = source;
    if (!from || cluster.geometry.type !== 'Point') return;
    try {
      const zoom = await from.getClusterExpansionZoom(cluster);
      if (!isCurrent()) return;
      if (!Number.isFinite(zoom)) throw new Error('Некорректный масштаб группы');
      const { currentZoom } = useMapStore.getState();
      if (currentZoom < MAP_CLUSTER_LIST_ZOOM && zoom <= MAP_MAX_ZOOM && zoom > currentZoom) {
        camera.current?.setCamera({
          centerCoordinate: cluster.geometry.coordinates as Coordinate,
          zoomLevel: zoom,
          animationDuration: 450,
        });
        return;
      }
      const keys = await clusterItemKeys(from, cluster, items, isCurrent);
      if (!keys || !isCurrent()) return;
      list(keys);
      on.onFailure(null);
    } catch {
      if (!isCurrent()) return;
      on.onFailure('Не удалось раскрыть группу объектов. Попробуйте ещё раз или откройте список.');
    }
  };

  return {
    /** Markers to choose from. */
    group,
    close,
    press(features: readonly Feature[]) {
      const [first] = features;
      if (!first) return;
      if (first.properties?.point_count) {
        void openCluster(first);
        return;
      }
      const keys = features.map(({ properties }) => String(properties?.key));
      const tapped = items.filter(({ key }) => keys.includes(key));
      if (tapped.length === 1) on.onSelect(tapped[0]!);
      else if (tapped.length > 1) {
        close();
        list(keys);
      }
    },
  };
}

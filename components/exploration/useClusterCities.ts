import type { Feature } from 'geojson';
import { useEffect, useRef, useState, type RefObject } from 'react';

import type { ShapeSourceRef } from '@/components/map/mapProps';
import { readClusterCities, type ClusterCity } from '@/lib/exploration/clusterCities';

type Reading = 'running' | 'failed' | 'done';

/** The cities inside the cluster that the rider has tapped. */
export function useClusterCities(source: RefObject<ShapeSourceRef | null>) {
  const [cluster, setCluster] = useState<Feature | null>(null);
  const [cities, setCities] = useState<ClusterCity[]>([]);
  const [reading, setReading] = useState<Reading>('done');
  /** Grows when a reading begins or nobody waits for it any more. */
  const turn = useRef(0);

  const stop = () => {
    turn.current += 1;
  };
  useEffect(() => stop, []);

  const open = async (feature: Feature) => {
    const { cluster_id: clusterId, point_count: count } = feature.properties ?? {};
    if (typeof clusterId !== 'number' || typeof count !== 'number') return;
    const ownTurn = (turn.current += 1);
    const isCurrent = () => turn.current === ownTurn;
    setCluster(feature);
    setCities([]);
    setReading('running');
    try {
      if (!source.current) throw new Error('The map has no cities');
      const found = await readClusterCities(source.current, feature, count, isCurrent);
      if (!found || !isCurrent()) return;
      setCities(found);
      setReading('done');
    } catch {
      if (isCurrent()) setReading('failed');
    }
  };

  return {
    isOpen: cluster !== null,
    cities,
    reading,
    open: (feature: Feature) => void open(feature),
    retry: () => void (cluster && open(cluster)),
    close: () => {
      stop();
      setCluster(null);
    },
  };
}

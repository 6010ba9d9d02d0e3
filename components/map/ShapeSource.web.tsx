/*
 * Keeps one GeoJSON source of the MapLibre map in step with the props. A layout effect adds it for
 * each loaded style, a later effect sends changed shapes, and another registers the source for
 * presses while it has a handler.
 */
import type { GeoJSONSource } from 'maplibre-gl';
import { useEffect, useEffectEvent, useImperativeHandle, useLayoutEffect, useRef } from 'react';

import { useBrowserMap } from './browserMap';
import type { ShapeSourceProps } from './mapProps';
import { SourceContext } from './sourceContext';

const HITBOX = { width: 44, height: 44 };

function clusterIdOf(cluster: { properties?: { [name: string]: unknown } | null }): number {
  // MapLibre gives this number to clusters only, so a single point is refused.
  const id = cluster.properties?.cluster_id;
  if (typeof id !== 'number') throw new Error('Not a cluster');
  return id;
}

export function ShapeSource({
  ref,
  id,
  shape,
  cluster,
  clusterRadius,
  clusterMaxZoomLevel,
  maxZoomLevel,
  tolerance,
  hitbox = HITBOX,
  onPress,
  children,
}: ShapeSourceProps) {
  const { map, styleNumber, pressTargets } = useBrowserMap();
  // The shape the source already has, so that the data effect doesn't send it a second time right
  // after adding.
  const drawnShape = useRef<ShapeSourceProps['shape'] | null>(null);

  // Reads the shape of the latest render without depending on it: a new shape goes through setData
  // and doesn't rebuild the source.
  const add = useEffectEvent(() => {
    map.addSource(id, {
      type: 'geojson',
      data: shape,
      ...(cluster && { cluster, clusterRadius, clusterMaxZoom: clusterMaxZoomLevel }),
      ...(maxZoomLevel !== undefined && { maxzoom: maxZoomLevel }),
      ...(tolerance !== undefined && { tolerance }),
    });
    drawnShape.current = shape;
  });
  // In the layout phase, so that the source is there when the effects of its layers run.
  useLayoutEffect(() => {
    if (!styleNumber) return undefined;
    add();
    return () => {
      // React clears up from the outside in, so the source takes its layers along.
      if (!map.style || !map.getSource(id)) return;
      // MapLibre won't remove a source that a layer still uses, so the layers go first.
      for (const layer of map.getLayersOrder()) {
        if (map.getLayer(layer)?.source === id) map.removeLayer(layer);
      }
      map.removeSource(id);
    };
  }, [map, styleNumber, id]);

  useEffect(() => {
    // Compared by identity: a shape changed in place isn't drawn again.
    if (!styleNumber || drawnShape.current === shape) return;
    drawnShape.current = shape;
    void map.getSource<GeoJSONSource>(id)?.setData(shape);
  }, [map, styleNumber, id, shape]);

  const press = useEffectEvent((event: Parameters<NonNullable<typeof onPress>>[0]) =>
    onPress?.(event),
  );
  // Only whether there is a handler matters here, and the hitbox counts by its numbers, so new
  // functions or objects with the same content don't register the source again.
  const takesTaps = onPress !== undefined;
  const { width, height } = hitbox;
  useEffect(() => {
    if (!takesTaps) return undefined;
    const target = {
      sourceId: id,
      hitbox: { width, height },
      press: (event: Parameters<typeof press>[0]) => press(event),
    };
    pressTargets.add(target);
    return () => {
      pressTargets.delete(target);
    };
  }, [pressTargets, takesTaps, id, width, height]);

  useImperativeHandle(ref, () => {
    // Looked up at each call, because a new style replaces the source object under the same id.
    const source = () => {
      const found = map.getSource<GeoJSONSource>(id);
      if (!found) throw new Error('The source is gone');
      return found;
    };
    return {
      getClusterExpansionZoom: async (feature) =>
        source().getClusterExpansionZoom(clusterIdOf(feature)),
      getClusterLeaves: async (feature, limit, offset) => ({
        type: 'FeatureCollection',
        features: await source().getClusterLeaves(clusterIdOf(feature), limit, offset),
      }),
    };
  }, [map, id]);

  return <SourceContext value={id}>{children}</SourceContext>;
}

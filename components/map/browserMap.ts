import type { Map as MapLibreMap, PointLike } from 'maplibre-gl';
import { createContext, use } from 'react';

import type { MapLibrary } from './mapLibrary';
import type { ShapePressEvent } from './mapProps';

/** A source that takes taps, for as long as it is on the map. */
export interface PressTarget {
  sourceId: string;
  hitbox: { width: number; height: number };
  press: (event: ShapePressEvent) => void;
}

/** What the children of a browser map share. */
export interface BrowserMap {
  library: MapLibrary;
  map: MapLibreMap;
  /**
   * The number of the style that has loaded, 0 while none has. A new style takes every source,
   * layer and image away, so the children put theirs up again with each number.
   */
  styleNumber: number;
  pressTargets: Set<PressTarget>;
  /** Pictures on their way to the map, which waits for them before it calls them missing. */
  pictures: Map<string, Promise<void>>;
}

export const BrowserMapContext = createContext<BrowserMap | null>(null);

export function useBrowserMap(): BrowserMap {
  const browserMap = use(BrowserMapContext);
  if (!browserMap) throw new Error('This belongs inside a MapView');
  return browserMap;
}

/** Hands a tap to the source whose feature lies topmost under it; false when there is none. */
export function pressSources(
  map: MapLibreMap,
  pressTargets: ReadonlySet<PressTarget>,
  point: { x: number; y: number },
): boolean {
  let topmost: { target: PressTarget; event: ShapePressEvent; order: number } | undefined;
  const order = map.getLayersOrder();
  for (const target of pressTargets) {
    const halfWidth = target.hitbox.width / 2;
    const halfHeight = target.hitbox.height / 2;
    const box: [PointLike, PointLike] = [
      [point.x - halfWidth, point.y - halfHeight],
      [point.x + halfWidth, point.y + halfHeight],
    ];
    const layers = order.filter((id) => map.getLayer(id)?.source === target.sourceId);
    const found = layers.length ? map.queryRenderedFeatures(box, { layers }) : [];
    const first = found[0];
    if (!first) continue;
    const layerOrder = order.indexOf(first.layer.id);
    if (topmost && topmost.order >= layerOrder) continue;
    const { lng, lat } = map.unproject([point.x, point.y]);
    topmost = {
      target,
      order: layerOrder,
      event: {
        features: found.map(({ id, geometry, properties }) => ({
          type: 'Feature',
          id,
          geometry,
          properties,
        })),
        coordinates: { latitude: lat, longitude: lng },
      },
    };
  }
  topmost?.target.press(topmost.event);
  return topmost !== undefined;
}

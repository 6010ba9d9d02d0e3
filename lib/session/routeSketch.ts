import type { MapBounds } from '@/lib/geo/coordinate';
import { projectArea } from '@/lib/map/fitArea';

import type { SpeedRoute } from './speedRoute';

/** Strokes shorter than this, in points of the screen, are left to the next one. */
const SHORTEST_STROKE = 1.5;

interface Stroke {
  color: string;
  /** SVG path data in points of the screen. */
  path: string;
}

/**
 * The route where the map will first show it, drawn without a map. The number of strokes depends
 * on how long the route is on the screen, not on how many points it has.
 */
export function routeSketch(
  { shape }: SpeedRoute,
  bounds: MapBounds,
  size: { width: number; height: number },
  padding: number,
): Stroke[] {
  const place = projectArea(bounds, size, {
    paddingTop: padding,
    paddingRight: padding,
    paddingBottom: padding,
    paddingLeft: padding,
  });

  const paths = new Map<string, string>();
  let pen = { x: NaN, y: NaN };
  let end = pen;
  for (const { geometry, properties } of shape.features) {
    const [start = pen, ...rest] = geometry.coordinates.map(place);
    // Pieces that share a point go on; after a break the pen is lifted.
    if (start.x !== end.x || start.y !== end.y) pen = start;
    for (const next of rest) {
      end = next;
      if (Math.hypot(next.x - pen.x, next.y - pen.y) < SHORTEST_STROKE) continue;
      const stroke = `M${pen.x.toFixed(1)},${pen.y.toFixed(1)}L${next.x.toFixed(1)},${next.y.toFixed(1)}`;
      paths.set(properties.color, (paths.get(properties.color) ?? '') + stroke);
      pen = next;
    }
  }
  return Array.from(paths, ([color, path]) => ({ color, path }));
}

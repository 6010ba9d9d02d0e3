import type { HealthRoutePoint } from './workouts';

export const DRAWING = { width: 320, height: 220 } as const;
const ROOM = { width: 280, height: 180 } as const;
const LONGEST_GAP_MS = 300_000;

interface Spot {
  x: number;
  y: number;
}

export interface RouteDrawing {
  /** Each as the points of a polyline: "160.00,110.00 161.50,111.00". */
  lines: string[];
  start: Spot;
  end: Spot;
}

function span(values: readonly number[]): { middle: number; extent: number } {
  let [least, most] = [Infinity, -Infinity];
  for (const value of values) {
    least = Math.min(least, value);
    most = Math.max(most, value);
  }
  // A route that never leaves its spot has no extent to divide by.
  return { middle: (least + most) / 2, extent: Math.max(most - least, 0.000001) };
}

/** A route as a plain figure: no map has to be asked for it. */
export function routeDrawing(points: readonly HealthRoutePoint[]): RouteDrawing | null {
  if (points.length < 2) return null;
  const latitude = points.reduce((sum, point) => sum + point.latitude, 0) / points.length;
  const narrowing = Math.max(Math.cos((latitude * Math.PI) / 180), 0.01);

  let previous = points[0]!.longitude;
  const xs = points.map(({ longitude }) => {
    // Across the date line the route goes on instead of round the earth.
    previous = longitude + Math.round((previous - longitude) / 360) * 360;
    return previous * narrowing;
  });
  const ys = points.map((point) => -point.latitude);
  const [across, down] = [span(xs), span(ys)];
  const scale = Math.min(ROOM.width / across.extent, ROOM.height / down.extent);
  const spots = points.map((_, at) => ({
    x: DRAWING.width / 2 + (xs[at]! - across.middle) * scale,
    y: DRAWING.height / 2 + (ys[at]! - down.middle) * scale,
  }));

  const lines: string[][] = [];
  spots.forEach(({ x, y }, at) => {
    const isNew = !at || points[at]!.timestamp - points[at - 1]!.timestamp > LONGEST_GAP_MS;
    if (isNew) lines.push([]);
    lines.at(-1)!.push(`${x.toFixed(2)},${y.toFixed(2)}`);
  });
  return {
    lines: lines.filter((line) => line.length > 1).map((line) => line.join(' ')),
    start: spots[0]!,
    end: spots.at(-1)!,
  };
}

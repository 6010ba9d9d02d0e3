import type { Coordinate } from '@/lib/geo/coordinate';
import { projectArea } from '@/lib/map/fitArea';
import type { MapPadding } from '@/lib/map/mapLayout';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { FOLLOW_ZOOM } from './mapPreferences';
import { recordingMapShape } from './recordingLine';

/** Steps shorter than this, in points of the screen, are left to the next one. */
const SHORTEST_STEP = 1.5;

interface RideSketch {
  /** SVG path data in points of the screen. */
  path: string;
  position: { x: number; y: number };
}

/** The whole ride as a drawing with north above; null before its first point. */
export function sketchRide(
  points: readonly TrackPoint[],
  size: { width: number; height: number },
  padding: MapPadding,
): RideSketch | null {
  const [track, position] = recordingMapShape(points, true).features;
  if (!position) return null;
  const area = { ne: [-180, -90] as Coordinate, sw: [180, 90] as Coordinate };
  for (const { lng, lat } of points) {
    area.ne = [Math.max(area.ne[0], lng), Math.max(area.ne[1], lat)];
    area.sw = [Math.min(area.sw[0], lng), Math.min(area.sw[1], lat)];
  }
  const place = projectArea(area, size, padding, FOLLOW_ZOOM);

  let path = '';
  for (const part of track.geometry.coordinates) {
    let pen = { x: NaN, y: NaN };
    part.forEach((coordinate, index) => {
      const next = place(coordinate);
      const isEnd = index === 0 || index === part.length - 1;
      if (!isEnd && Math.hypot(next.x - pen.x, next.y - pen.y) < SHORTEST_STEP) return;
      path += `${index === 0 ? 'M' : 'L'}${next.x.toFixed(1)},${next.y.toFixed(1)}`;
      pen = next;
    });
  }
  return { path, position: place(position.geometry.coordinates) };
}

import type { Feature, MultiLineString } from 'geojson';

import type { Coordinate, MapBounds } from '@/lib/geo/coordinate';
import { isBreak } from '@/lib/session/playback';
import { getBounds } from '@/lib/session/rideTrack';
import type { TrackPoint } from '@/lib/track/trackPoint';

export interface ShareRoute {
  /** A line for each stretch without a break. */
  shape: Feature<MultiLineString>;
  /** Around all that is drawn; null when nothing is. */
  bounds: MapBounds | null;
  /** Whether there is anything to see: a rider who stood still leaves no line. */
  available: boolean;
}

/** Beyond it, a flat map shows nothing of use. */
const MAX_LATITUDE = 85;

function isDrawable({ lat, lng, timestamp }: TrackPoint, lastTimestamp: number): boolean {
  const isOnMap = Math.abs(lat) <= MAX_LATITUDE && Math.abs(lng) <= 180;
  return isOnMap && Number.isFinite(timestamp) && timestamp > lastTimestamp;
}

/** The other way round the world would be shorter: the line would cross the whole map. */
function crossesDateLine(from: TrackPoint, to: TrackPoint): boolean {
  return Math.abs(to.lng - from.lng) > 180;
}

/** A ride as the map of its picture shows it. */
export function shareRoute(points: readonly TrackPoint[]): ShareRoute {
  const lines: TrackPoint[][] = [];
  let line: TrackPoint[] = [];
  let lastTimestamp = -Infinity;
  const endLine = () => {
    if (line.length > 1) lines.push(line);
    line = [];
  };
  for (const point of points) {
    if (!isDrawable(point, lastTimestamp)) {
      endLine();
      continue;
    }
    lastTimestamp = point.timestamp;
    const previous = line.at(-1);
    if (previous && (isBreak(previous, point) || crossesDateLine(previous, point))) endLine();
    line.push(point);
  }
  endLine();
  return {
    shape: {
      type: 'Feature',
      properties: {},
      geometry: {
        type: 'MultiLineString',
        coordinates: lines.map((drawn) => drawn.map(({ lat, lng }): Coordinate => [lng, lat])),
      },
    },
    bounds: getBounds(lines.flat()),
    available: lines.some((drawn) =>
      drawn.some(({ lat, lng }) => lat !== drawn[0]!.lat || lng !== drawn[0]!.lng),
    ),
  };
}

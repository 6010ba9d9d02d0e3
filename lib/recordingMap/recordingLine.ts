import type { Feature, Point } from 'geojson';

import type { LineRule } from '@/lib/map/growingLine';
import { MAX_UNOBSERVED_MS } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

/** Every point of the ride is drawn; a pause and a silence of GPS stay gaps. */
export const recordingLine: LineRule<TrackPoint> = {
  coordinateOf: ({ lng, lat }) => [lng, lat],
  isGap: (previous, next) =>
    next.segmentStart === true || next.timestamp - previous.timestamp > MAX_UNOBSERVED_MS,
};

/** The direction of travel in degrees from 0 up to 360, if the point knows one. */
export function recordingBearing({ bearing }: TrackPoint): number | undefined {
  return Number.isFinite(bearing) && bearing >= 0 ? bearing % 360 : undefined;
}

const STANDING_KMH = 1;

/**
 * Where the rider is heading. A phone that stands still reports north for want of anything better:
 * then the last direction ridden holds, so that neither map nor helmet turns at every stop.
 */
export function ridingCourse(points: readonly TrackPoint[]): number | undefined {
  for (let index = points.length - 1; index >= 0; index -= 1) {
    const point = points[index]!;
    if (point.bearing !== 0 || point.speed >= STANDING_KMH) return recordingBearing(point);
  }
  return undefined;
}

/** The rider on the map; a bearing of -1 stands for none. */
export function recordingPosition({ lng, lat }: TrackPoint, course = -1): Feature<Point> {
  return {
    type: 'Feature',
    properties: { kind: 'position', bearing: course },
    geometry: { type: 'Point', coordinates: [lng, lat] },
  };
}

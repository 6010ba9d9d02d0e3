import type { Feature, MultiLineString, Point } from 'geojson';

import type { Coordinate } from '@/lib/geo/coordinate';
import type { LineRule } from '@/lib/map/growingLine';
import { MAX_UNOBSERVED_MS } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

/** Every point of the ride is drawn; a pause and a silence of GPS stay gaps. */
export const RECORDING_LINE: LineRule<TrackPoint> = {
  coordinateOf: ({ lng, lat }) => [lng, lat],
  isGap: (previous, next) =>
    next.segmentStart === true || next.timestamp - previous.timestamp > MAX_UNOBSERVED_MS,
};

/** The line at one moment; a ride that grows is drawn as a growing line by the same rule. */
export function recordingLine(points: readonly TrackPoint[]): Feature<MultiLineString> {
  const parts: Coordinate[][] = [];
  points.forEach((point, index) => {
    const previous = points[index - 1];
    if (!previous || RECORDING_LINE.isGap(previous, point)) parts.push([]);
    parts.at(-1)!.push(RECORDING_LINE.coordinateOf(point));
  });
  const coordinates = parts.filter((part) => part.length > 1);
  return { type: 'Feature', properties: {}, geometry: { type: 'MultiLineString', coordinates } };
}

interface RecordingMapShape {
  type: 'FeatureCollection';
  features: [track: Feature<MultiLineString>, position?: Feature<Point>];
}

/** The track, and behind it the rider's position if wanted and known. */
export function recordingMapShape(
  points: readonly TrackPoint[],
  withPosition: boolean,
): RecordingMapShape {
  const track = { ...recordingLine(points), properties: { kind: 'track' } };
  const last = withPosition ? points.at(-1) : undefined;
  return {
    type: 'FeatureCollection',
    features: last ? [track, recordingPosition(last, recordingBearing(last))] : [track],
  };
}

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

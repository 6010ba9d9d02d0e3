import type { TrackPoint } from './trackPoint';

/** `kept`, which are some of the points in their order. A pause stays one without its first point. */
export function keepPauses(
  points: readonly TrackPoint[],
  kept: readonly TrackPoint[],
): TrackPoint[] {
  const result: TrackPoint[] = [];
  let isAfterPause = false;
  for (const point of points) {
    isAfterPause ||= point.segmentStart === true;
    if (point !== kept[result.length]) continue;
    result.push(isAfterPause && !point.segmentStart ? { ...point, segmentStart: true } : point);
    isAfterPause = false;
  }
  return result;
}

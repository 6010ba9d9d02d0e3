import type { Coordinate } from '@/lib/geo/coordinate';
import { RECORDING_BREAK_MS } from '@/lib/history/rideInsights';
import type { TrackPoint } from '@/lib/track/trackPoint';

/** The points that can be shown one after the other: each on the map, and later than the last. */
export function playbackPoints(points: readonly TrackPoint[]): TrackPoint[] {
  let last = -Infinity;
  return points.filter(({ lat, lng, timestamp }) => {
    const isOnMap = Math.abs(lat) <= 90 && Math.abs(lng) <= 180;
    if (!isOnMap || !Number.isFinite(timestamp) || timestamp <= last) return false;
    last = timestamp;
    return true;
  });
}

/** Nothing is drawn from one to the other: the recording paused, or GPS was silent. */
export function isBreak(from: TrackPoint, to: TrackPoint): boolean {
  return to.segmentStart === true || to.timestamp - from.timestamp > RECORDING_BREAK_MS;
}

export function playbackDuration(points: readonly TrackPoint[]): number {
  return points.length < 2 ? 0 : points.at(-1)!.timestamp - points[0]!.timestamp;
}

/** Which of the playable points shows `timeMs` after the first. */
export function playbackIndex(points: readonly TrackPoint[], timeMs: number): number {
  const target = (points[0]?.timestamp ?? 0) + Math.max(0, timeMs);
  let low = 0;
  let high = Math.max(0, points.length - 1);
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (points[middle]!.timestamp <= target) low = middle;
    else high = middle - 1;
  }
  return low;
}

interface PlaybackMoment {
  coordinate: Coordinate;
  /** km/h, as measured. */
  speed: number;
  /** GPS has been silent for a while: where the rider really was, nobody knows. */
  isSilent: boolean;
}

/** Where the rider was `timeMs` after the first point; between joined points, on their line. */
export function playbackMoment(points: readonly TrackPoint[], timeMs: number): PlaybackMoment {
  const index = playbackIndex(points, timeMs);
  const from = points[index]!;
  const to = points[index + 1];
  const passedMs = Math.max(0, points[0]!.timestamp + timeMs - from.timestamp);
  const isJoined = to !== undefined && !isBreak(from, to);
  const part = isJoined ? passedMs / (to.timestamp - from.timestamp) : 0;
  const between = (a: number, b: number | undefined = a) => a + (b - a) * part;
  return {
    coordinate: [between(from.lng, to?.lng), between(from.lat, to?.lat)],
    speed: from.speed,
    isSilent: passedMs > RECORDING_BREAK_MS,
  };
}

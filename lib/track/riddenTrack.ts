import { haversineDistance, isRecordedStep, MAX_UNOBSERVED_MS } from './geometry';
import type { SlicedWork } from './slicedWork';
import type { TrackPoint } from './trackPoint';

const ON_FOOT_KMH = 7;
/** The position of a phone that lies somewhere wavers within this many metres. */
const STANDSTILL_M = 100;
/** Fewer in a row can all be wrong. */
const ENOUGH_FIXES = 5;
const SLICE_POINTS = 100;

/**
 * A ride that was interrupted goes on by itself as soon as the app opens again, be it hours later and
 * at home. This is its track without what came since, unless the rider has moved on.
 */
export function* riddenTrack(points: readonly TrackPoint[]): SlicedWork<readonly TrackPoint[]> {
  let end = points.length;
  let restsAt: TrackPoint | undefined;
  let moves = 0;
  for (let i = points.length - 1; i > 0; i--) {
    const point = points[i]!;
    const before = points[i - 1]!;
    const isSure = isRecordedStep(before, point);
    if (isSure) restsAt ??= point;
    const isAway = isSure && haversineDistance(restsAt!, point) > STANDSTILL_M;
    moves = isAway || point.speed > ON_FOOT_KMH ? moves + 1 : 0;
    if (moves === ENOUGH_FIXES) return points.slice(0, end);
    const silenceMs = point.timestamp - before.timestamp;
    if (point.segmentStart && silenceMs > MAX_UNOBSERVED_MS) end = i;
    if (i % SLICE_POINTS === 0) yield;
  }
  return points;
}

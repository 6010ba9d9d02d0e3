import { haversineDistance, isWithinReach, MAX_UNOBSERVED_MS } from './geometry';
import type { SlicedWork } from './slicedWork';
import type { TrackPoint } from './trackPoint';

const ON_FOOT_KMH = 7;
/** A phone that lies somewhere wavers by so much more than its accuracy says. */
const STANDSTILL_M = 50;
/** Fewer can all be wrong. */
const ENOUGH_FIXES = 5;
const SLICE_POINTS = 100;

function isElsewhere(a: TrackPoint, b: TrackPoint): boolean {
  return haversineDistance(a, b) - a.accuracy - b.accuracy > STANDSTILL_M;
}

/**
 * A ride that was interrupted goes on by itself as soon as the app opens again, be it hours later and
 * at home. This is its track without what came since, unless the rider was still there or has moved on.
 */
export function* riddenTrack(points: readonly TrackPoint[]): SlicedWork<readonly TrackPoint[]> {
  let end = points.length;
  let restsAt: TrackPoint | undefined;
  let moves = 0;
  for (let i = points.length - 1; i > 0; i--) {
    const point = points[i]!;
    const before = points[i - 1]!;
    const isSure = isWithinReach(before, point);
    if (isSure) restsAt ??= point;
    const lastPlace = restsAt ?? point;
    if (point.speed > ON_FOOT_KMH || (isSure && isElsewhere(lastPlace, point))) moves += 1;
    if (moves === ENOUGH_FIXES) return points.slice(0, end);
    const isBreak = point.segmentStart && point.timestamp - before.timestamp > MAX_UNOBSERVED_MS;
    if (isBreak && isElsewhere(lastPlace, before)) end = i;
    if (i % SLICE_POINTS === 0) yield;
  }
  return points;
}

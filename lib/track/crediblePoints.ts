import {
  getPointQualityIssue,
  haversineDistance,
  isWithinReach,
  MAX_UNOBSERVED_MS,
  SURE_ACCURACY_M,
} from './geometry';
import { keepPauses } from './keepPauses';
import type { SlicedWork } from './slicedWork';
import type { TrackPoint } from './trackPoint';

/** Of a single step. Otherwise leaps to and fro would be the longest way. */
const MOST_STEP_M = 10;
const SLICE_POINTS = 100;

/** What may have been ridden up to one of the points. */
interface Way {
  point: TrackPoint;
  before: Way | undefined;
  /**
   * In metres, because a jammed phone may stand at an airport for longer than the ride took. Each
   * point adds one more, because riders stand for long, too.
   */
  length: number;
}

/**
 * The track as pictures show it: the longest way on which the rider can have come from each point to
 * the next. One impossible fix would shape all of them, such as the place of a mast before satellites
 * are seen, or that of an airport while GPS is jammed. A track that has nothing better stays as it is.
 */
export function* crediblePoints(points: TrackPoint[]): SlicedWork<TrackPoint[]> {
  const ways: Way[] = [];
  let longest: Way | undefined;
  let resumedAt = -Infinity;
  for (const [index, point] of points.entries()) {
    if (index % SLICE_POINTS === 0) yield;
    if (point.segmentStart) resumedAt = point.timestamp;
    if (getPointQualityIssue(point, { maxAccuracyM: SURE_ACCURACY_M })) continue;
    const seenSince = Math.max(resumedAt, point.timestamp - MAX_UNOBSERVED_MS);
    const last = ways.at(-1);
    const isNext = last && last.point.timestamp >= seenSince && isWithinReach(last.point, point);
    const before = isNext ? last : longestWayTo(point, ways, resumedAt);
    const metres = before ? Math.min(haversineDistance(before.point, point), MOST_STEP_M) : 0;
    const way = { point, before, length: (before?.length ?? 0) + metres + 1 };
    ways.push(way);
    if (!longest || way.length >= longest.length) longest = way;
  }
  const ridden: TrackPoint[] = [];
  for (let way = longest; way; way = way.before) ridden.push(way.point);
  const isBetter = ways.length * 2 >= points.length && ridden.length > 1;
  return isBetter ? keepPauses(points, ridden.reverse()) : points;
}

function longestWayTo(next: TrackPoint, ways: readonly Way[], resumedAt: number): Way | undefined {
  // Whatever carries a rider during a pause may be faster than a motorcycle.
  const leadsOn = ({ point }: Way) => point.timestamp < resumedAt || isWithinReach(point, next);
  let found: number | undefined;
  // In growing steps, or GPS that jumps about for hours would take minutes.
  for (let i = ways.length - 1; i >= 0; i -= Math.ceil((ways.length - i) / 20)) {
    const isLonger = found === undefined || ways[i]!.length > ways[found]!.length;
    if (isLonger && leadsOn(ways[i]!)) found = i;
  }
  if (found === undefined) return undefined;
  // The last step may have gone too far back.
  while (ways[found + 1]?.before === ways[found] && leadsOn(ways[found + 1]!)) found += 1;
  return ways[found];
}

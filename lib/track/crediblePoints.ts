import {
  getPointQualityIssue,
  getSegmentQualityIssue,
  haversineDistance,
  MAX_UNOBSERVED_MS,
} from './geometry';
import { keepPauses } from './keepPauses';
import type { SlicedWork } from './slicedWork';
import type { TrackPoint } from './trackPoint';

/**
 * Rougher positions only tell in which area the phone is. The figures leave out all beyond 30 m, but
 * under trees GPS can be like that for hours, and on a map that is still the way.
 */
export const SURE_ACCURACY_M = 100;

/** For the rest, the rules of the figures hold. */
const LIMITS = { maxAccuracyM: SURE_ACCURACY_M, maxGapMs: MAX_UNOBSERVED_MS };
const SLICE_POINTS = 100;

/** What may have been ridden up to one of the points. */
interface Way {
  point: TrackPoint;
  before: Way | undefined;
  /**
   * In metres, because a jammed phone may stand at an airport for longer than the ride took. Each
   * point adds one more, since rides with few points have no other length.
   */
  length: number;
  /** The length of the longest way so far. */
  record: number;
  /** How many pauses there were so far. */
  pauses: number;
}

/**
 * The track as pictures show it. One impossible fix would shape all of them: the place of a mast
 * before satellites are seen, or that of an airport while GPS is jammed. A track that has nothing
 * better stays as it is.
 */
export function* crediblePoints(points: TrackPoint[]): SlicedWork<TrackPoint[]> {
  const sure: TrackPoint[] = [];
  for (const [index, point] of points.entries()) {
    if (!getPointQualityIssue(point, LIMITS)) sure.push(point);
    if (index % SLICE_POINTS === 0) yield;
  }
  if (sure.length * 2 < points.length) return points;
  const ridden = yield* longestWay(keepPauses(points, sure));
  return ridden.length < 2 ? points : ridden;
}

/** The longest way on which the rider can have come from each point to the next. */
function* longestWay(points: readonly TrackPoint[]): SlicedWork<TrackPoint[]> {
  const ways: Way[] = [];
  let pauses = 0;
  for (const [index, point] of points.entries()) {
    const last = ways.at(-1);
    if (point.segmentStart) pauses += 1;
    const isSeen = last?.pauses === pauses && !getSegmentQualityIssue(last.point, point, LIMITS);
    const before = isSeen ? last : longestWayTo(point, pauses, ways);
    const metres = isSeen ? haversineDistance(last.point, point) : 0;
    const length = (before?.length ?? 0) + metres + 1;
    ways.push({ point, before, length, record: Math.max(length, last?.record ?? 0), pauses });
    if (index % SLICE_POINTS === 0) yield;
  }
  const ridden: TrackPoint[] = [];
  let way = ways.findLast(({ length, record }) => length === record);
  for (; way; way = way.before) ridden.push(way.point);
  return keepPauses(points, ridden.reverse());
}

function longestWayTo(next: TrackPoint, pauses: number, ways: readonly Way[]): Way | undefined {
  let found: Way | undefined;
  // The further back, the less exactly, or GPS that jumps about for hours would take minutes.
  for (let back = 1; back <= ways.length; back += Math.ceil(back / 1000)) {
    const way = ways.at(-back)!;
    if (found && found.length >= way.record) break;
    if (found && found.length >= way.length) continue;
    // Whatever carries a rider during a pause may be faster than a motorcycle.
    if (way.pauses < pauses || isWithinReach(way.point, next)) found = way;
  }
  return found;
}

function isWithinReach(from: TrackPoint, to: TrackPoint): boolean {
  const issue = getSegmentQualityIssue(from, to, LIMITS);
  return issue === null || issue === 'gps-gap';
}

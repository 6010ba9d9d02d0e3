/*
 * Judges a finished ride in two passes over its points, after dropping repeated fixes. The first
 * pass looks at each point alone and counts its issue; the second compares neighbours for order,
 * gaps and jumps. Reasons make the ride invalid, warnings don't. The work is a generator that
 * yields regularly, so a caller can run it in slices or, through `validateSession`, at once.
 */
import type { LocalSession } from '@/lib/db/localSession';
import {
  getPointQualityIssue,
  getPointStorageIssue,
  getSegmentQualityIssue,
  haversineDistance,
  isDuplicateTrackPoint,
  type PointIssue,
} from '@/lib/track/geometry';
import { runAtOnce, type SlicedWork } from '@/lib/track/slicedWork';
import type { TrackPoint } from '@/lib/track/trackPoint';

export interface SessionValidation {
  /** False when there is a reason; the ride still goes up, marked as invalid. */
  valid: boolean;
  reasons: string[];
  warnings: string[];
  /**
   * Runs parallel to `reasons`: each reason is pushed together with its code, so both lists have
   * the same length and order.
   */
  reasonCodes: string[];
}

const MAX_SPEED_KMH = 150;
const LIMITS = { maxAccuracyM: 30, maxSpeedKmh: MAX_SPEED_KMH, maxGapMs: 5000 };
/**
 * Counts points without any issue, so a point that is too fast doesn't help to reach it either.
 */
const ENOUGH_POINTS = 10;
const SHORT_RIDE_SEC = 30;

/**
 * Each text completes "N GPS-точек с …", hence the grammatical case.
 */
const ISSUE_TEXTS: Record<PointIssue, string> = {
  'invalid-coordinate': 'некорректными координатами',
  'invalid-timestamp': 'некорректным временем',
  'invalid-accuracy': 'некорректной погрешностью GPS',
  'poor-accuracy': 'низкой точностью GPS (> 30 м)',
  'invalid-speed': 'некорректной скоростью',
  'excessive-speed': `нереальной скоростью (> ${MAX_SPEED_KMH} км/ч)`,
  'invalid-motion': 'некорректной высотой или направлением',
};
const ORDER_TEXTS = {
  'duplicate-timestamp': 'Разные GPS-координаты с одинаковым временем',
  'non-monotonic-timestamp': 'Нарушен порядок времени GPS-точек',
} as const;

/** How many points are looked at between two chances for the interface to have its turn. */
const STRIDE = 500;

/** Judges a finished ride before its points are sent one by one. */
export function validateSession(
  ride: Pick<LocalSession, 'durationSec'>,
  points: readonly TrackPoint[],
): SessionValidation {
  return runAtOnce(validateSessionInSteps(ride, points));
}

export function* validateSessionInSteps(
  ride: Pick<LocalSession, 'durationSec'>,
  points: readonly TrackPoint[],
): SlicedWork<SessionValidation> {
  const reasons: string[] = [];
  const warnings: string[] = [];
  const reasonCodes: string[] = [];

  // Must come first: a fix stored twice would otherwise count twice among the accurate points.
  const distinct = yield* withoutRepeats(points);
  const issues = new Map<PointIssue, number>();
  let storable = 0;
  let accurate = 0;
  for (const [index, point] of distinct.entries()) {
    if (index % STRIDE === 0) yield;
    const broken = getPointStorageIssue(point);
    if (!broken) storable += 1;
    // A storage issue hides a quality issue, so a point is counted under one issue at most.
    const issue = broken ?? getPointQualityIssue(point, LIMITS);
    if (issue) issues.set(issue, (issues.get(issue) ?? 0) + 1);
    else accurate += 1;
  }

  // Also holds when there are points but none can be stored.
  if (storable === 0) {
    reasons.push('Нет GPS-точек');
    reasonCodes.push('no-gps');
  }
  if (accurate < ENOUGH_POINTS) warnings.push('Слишком мало точных GPS-точек');
  for (const [issue, count] of issues) {
    const text = `${count} GPS-точек с ${ISSUE_TEXTS[issue]}`;
    // These points can be stored, so they only warn; the other issues make the ride invalid.
    if (issue === 'poor-accuracy' || issue === 'excessive-speed') {
      warnings.push(text);
    } else {
      reasons.push(text);
      reasonCodes.push(issue);
    }
  }

  for (let index = 1; index < distinct.length; index += 1) {
    if (index % STRIDE === 0) yield;
    const before = distinct[index - 1]!;
    const point = distinct[index]!;
    const stepMs = point.timestamp - before.timestamp;
    // A pause is no gap, but a segment that starts at the same time as the point before it, or
    // earlier, is still checked for order.
    if (point.segmentStart && stepMs > 0) continue;
    const issue = getSegmentQualityIssue(before, point, LIMITS);
    if (issue === 'duplicate-timestamp' || issue === 'non-monotonic-timestamp') {
      // Order faults are reported once per ride, however many pairs show them; gaps and jumps are
      // reported for each pair.
      if (reasonCodes.includes(issue)) continue;
      reasons.push(ORDER_TEXTS[issue]);
      reasonCodes.push(issue);
    } else if (issue === 'gps-gap') {
      warnings.push(`Провал GPS: ${(stepMs / 1000).toFixed(1)}с`);
    } else if (issue === 'implausible-speed') {
      const metres = Math.round(haversineDistance(before, point));
      warnings.push(`Телепортация: ${metres}м за ${stepMs}мс (с учётом погрешности GPS)`);
    }
  }

  // An unknown duration gives no warning, and neither does one of exactly 30 s.
  if (ride.durationSec !== null && ride.durationSec < SHORT_RIDE_SEC) {
    warnings.push('Короткая запись (< 30 сек)');
  }
  return { valid: reasons.length === 0, reasons, warnings, reasonCodes };
}

/** The same fix can have been stored twice by an earlier version. */
function* withoutRepeats(points: readonly TrackPoint[]): SlicedWork<TrackPoint[]> {
  // Grouped by time, so a point is compared only with those of the same timestamp, even when the
  // repeat isn't next to it.
  const atTime = new Map<number, TrackPoint[]>();
  const distinct: TrackPoint[] = [];
  for (const [index, point] of points.entries()) {
    if (index % STRIDE === 0) yield;
    const others = atTime.get(point.timestamp);
    if (others?.some((other) => isDuplicateTrackPoint(other, point))) continue;
    // Same time but another fix: it is kept, so that the neighbour check can report the clash.
    if (others) others.push(point);
    else atTime.set(point.timestamp, [point]);
    distinct.push(point);
  }
  return distinct;
}

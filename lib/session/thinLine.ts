import { isFigure } from '@/lib/history/rideFigures';
import type { SlicedWork } from '@/lib/track/slicedWork';
import type { TrackPoint } from '@/lib/track/trackPoint';

/** Less than the width of the drawn line, however close the map is. */
const TOLERANCE_M = 1.5;
/** Bounds the work where a rider stands still or rides dead straight. */
const MOST_LEFT_OUT = 30;
const SLICE_POINTS = 100;
const METRES_PER_DEGREE = 111_195;
/** As far from every speed as no speed is. */
const UNKNOWN_SPEED = -1000;

const speedOf = ({ speed }: TrackPoint) => (isFigure(speed) ? speed : UNKNOWN_SPEED);

/**
 * Leaves out what nobody would see of an unbroken line: points on the straight way between their
 * neighbours, where the speed changes by no more than `speedStep`.
 */
export function* thinLine(
  line: readonly TrackPoint[],
  speedStep: number,
): SlicedWork<TrackPoint[]> {
  const metresPerLng = METRES_PER_DEGREE * Math.cos(((line[0]?.lat ?? 0) * Math.PI) / 180);

  /** Whether one straight piece can stand for all points between these two. */
  const isStraight = (from: number, to: number) => {
    const { lat, lng } = line[from]!;
    const toX = (line[to]!.lng - lng) * metresPerLng;
    const toY = (line[to]!.lat - lat) * METRES_PER_DEGREE;
    const square = toX * toX + toY * toY;
    for (let index = from + 1; index < to; index += 1) {
      const x = (line[index]!.lng - lng) * metresPerLng;
      const y = (line[index]!.lat - lat) * METRES_PER_DEGREE;
      const along = square && Math.max(0, Math.min(1, (x * toX + y * toY) / square));
      if (Math.hypot(x - along * toX, y - along * toY) > TOLERANCE_M) return false;
    }
    return true;
  };

  const kept = line.slice(0, 1);
  let from = 0;
  let slowest = Infinity;
  let fastest = -Infinity;
  for (let to = 1; to < line.length; to += 1) {
    const speed = speedOf(line[to]!);
    const before = speedOf(line[to - 1]!);
    slowest = Math.min(slowest, before, speed);
    fastest = Math.max(fastest, before, speed);
    const joins =
      fastest - slowest <= speedStep && to - from <= MOST_LEFT_OUT && isStraight(from, to);
    if (!joins && to - from > 1) {
      kept.push(line[to - 1]!);
      from = to - 1;
      slowest = Math.min(before, speed);
      fastest = Math.max(before, speed);
    }
    if (to % SLICE_POINTS === 0) yield;
  }
  if (line.length > 1) kept.push(line.at(-1)!);
  return kept;
}

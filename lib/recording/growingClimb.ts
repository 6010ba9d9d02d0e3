import { recordingElevationGain } from '@/lib/track/geometry';
import { hasAltitude, pointsWithAltitude } from '@/lib/track/missingAltitudes';
import type { TrackPoint } from '@/lib/track/trackPoint';

export interface GrowingClimb {
  points: readonly TrackPoint[];
  gainM: number;
  /** The last point whose altitude is certain, and the climb up to it. */
  certain: { index: number; gainM: number };
}

function climbOf(points: readonly TrackPoint[]): number {
  return recordingElevationGain(pointsWithAltitude(points));
}

/**
 * The climb of a ride that grows by a point each second: only what is new gets measured. A list
 * that doesn't continue the one before is measured from its start.
 */
export function growClimb(
  before: GrowingClimb | null,
  points: readonly TrackPoint[],
): GrowingClimb {
  const known = before?.points ?? [];
  const last = known.length - 1;
  const isContinued = last >= 0 && points[0] === known[0] && points[last] === known[last];
  const from = isContinued ? before!.certain : { index: 0, gainM: 0 };
  // Only the next altitude tells whether a 0 is one.
  const index = Math.max(from.index, points.findLastIndex(hasAltitude));
  const gainM = from.gainM + climbOf(points.slice(from.index, index + 1));
  const isCertain = index === points.length - 1;
  return {
    points,
    gainM: isCertain ? gainM : from.gainM + climbOf(points.slice(from.index)),
    certain: { index, gainM },
  };
}

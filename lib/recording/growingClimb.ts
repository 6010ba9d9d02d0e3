import { recordingElevationGain } from '@/lib/track/geometry';
import type { TrackPoint } from '@/lib/track/trackPoint';

export interface GrowingClimb {
  points: readonly TrackPoint[];
  gainM: number;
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
  return {
    points,
    gainM: isContinued
      ? before!.gainM + recordingElevationGain(points.slice(last))
      : recordingElevationGain(points),
  };
}

import { getPointQualityIssue, recordingSegmentClimb, recordingSegmentDistance } from './geometry';
import { ObservedTime } from './observedTime';
import { pointsWithAltitude } from './missingAltitudes';
import type { SlicedWork } from './slicedWork';
import { smoothTrack } from './smoothing';
import type { TrackPoint } from './trackPoint';

const SLICE_POINTS = 100;

interface LiveFigures {
  distanceM: number;
  maxSpeedKmh: number;
  observed: ObservedTime;
}

/** The time from which GPS counts. A satellite's clock may run behind the phone's. */
export function observationStart(startedAt: number, first: TrackPoint | undefined): number {
  return Math.min(startedAt, first?.timestamp ?? startedAt);
}

/** What the recording would show now, had it seen these points one by one. */
export function* measureTrack(
  points: readonly TrackPoint[],
  startedAt: number,
): SlicedWork<LiveFigures> {
  const observed = new ObservedTime(observationStart(startedAt, points[0]));
  let distanceM = 0;
  let maxSpeedKmh = 0;
  for (let i = 0; i < points.length; i++) {
    const point = points[i]!;
    observed.add(point);
    if (!getPointQualityIssue(point)) maxSpeedKmh = Math.max(maxSpeedKmh, point.speed);
    if (i > 0) distanceM += recordingSegmentDistance(points[i - 1]!, point);
    if (i % SLICE_POINTS === 0) yield;
  }
  return { distanceM, maxSpeedKmh, observed };
}

interface SmoothedFigures {
  distanceM: number;
  /** The mean of the speeds that the device reported. */
  avgSpeedKmh: number;
  elevationGainM: number;
}

function* measureClimb(smoothed: readonly TrackPoint[]): SlicedWork<number> {
  let gainM = 0;
  for (let i = 1; i < smoothed.length; i++) {
    gainM += recordingSegmentClimb(smoothed[i - 1]!, smoothed[i]!);
    if (i % SLICE_POINTS === 0) yield;
  }
  return gainM;
}

/** The figures of a finished ride, from its smoothed track. */
export function* summarizeTrack(points: readonly TrackPoint[]): SlicedWork<SmoothedFigures> {
  const smoothed = yield* smoothTrack(points);
  // One altitude that is missing would draw all those around it down.
  const withAltitude = pointsWithAltitude(points);
  const elevationGainM = yield* measureClimb(
    withAltitude === points ? smoothed : yield* smoothTrack(withAltitude),
  );
  let distanceM = 0;
  let speedSum = 0;
  let speeds = 0;
  for (let i = 0; i < smoothed.length; i++) {
    const point = smoothed[i]!;
    if (!getPointQualityIssue(point)) {
      speedSum += point.speed;
      speeds += 1;
    }
    if (i > 0) distanceM += recordingSegmentDistance(smoothed[i - 1]!, point);
    if (i % SLICE_POINTS === 0) yield;
  }
  return { distanceM, elevationGainM, avgSpeedKmh: speeds === 0 ? 0 : speedSum / speeds };
}

import { isRecordedStep } from './geometry';
import { KalmanFilter1D, positionVariance } from './kalmanFilter';
import { runAtOnce, type SlicedWork } from './slicedWork';
import type { TrackPoint } from './trackPoint';

const ALTITUDE_NOISE = 0.001;
const ALTITUDE_VARIANCE = positionVariance(10);
const VARIANCE_FLOOR = 1e-10;
const SHORTEST_STRETCH = 3;
/** Points between two chances to interrupt the work. */
const SLICE_POINTS = 100;

/** One direction of the pass over a stretch. */
class TrackFilter {
  readonly lat = new KalmanFilter1D();
  readonly lng = new KalmanFilter1D();
  readonly alt = new KalmanFilter1D(ALTITUDE_NOISE);

  constructor(first: TrackPoint) {
    this.lat.init(first.lat);
    this.lng.init(first.lng);
    this.alt.init(first.alt);
  }

  update(point: TrackPoint): void {
    const variance = positionVariance(Math.max(point.accuracy, 1));
    this.lat.update(point.lat, variance);
    this.lng.update(point.lng, variance);
    this.alt.update(point.alt, ALTITUDE_VARIANCE);
  }
}

/** What one filter said along a stretch, without an object for each point. */
class FilterTrace {
  private readonly values: Float64Array;

  constructor(length: number) {
    this.values = new Float64Array(length * 2);
  }

  keep(index: number, { estimate, variance }: KalmanFilter1D): void {
    this.values[index * 2] = estimate;
    this.values[index * 2 + 1] = variance;
  }

  /** The mean of both directions, each weighted by how sure it is. */
  combine(index: number, forward: KalmanFilter1D): number {
    const forwardWeight = 1 / Math.max(forward.variance, VARIANCE_FLOOR);
    const backwardWeight = 1 / Math.max(this.values[index * 2 + 1]!, VARIANCE_FLOOR);
    return (
      (forward.estimate * forwardWeight + this.values[index * 2]! * backwardWeight) /
      (forwardWeight + backwardWeight)
    );
  }
}

/** Appends the smoothed points from `from` up to `to`. */
function* smoothStretch(
  points: readonly TrackPoint[],
  from: number,
  to: number,
  smoothed: TrackPoint[],
): SlicedWork<void> {
  const length = to - from;
  if (length < SHORTEST_STRETCH) {
    for (let i = from; i < to; i++) smoothed.push(points[i]!);
    return;
  }
  // Backward first: the phone's engine is slow at filling a list from its end.
  const lat = new FilterTrace(length);
  const lng = new FilterTrace(length);
  const alt = new FilterTrace(length);
  const backward = new TrackFilter(points[to - 1]!);
  for (let i = length - 1; i >= 0; i--) {
    backward.update(points[from + i]!);
    lat.keep(i, backward.lat);
    lng.keep(i, backward.lng);
    alt.keep(i, backward.alt);
    if (i % SLICE_POINTS === 0) yield;
  }
  const forward = new TrackFilter(points[from]!);
  for (let i = 0; i < length; i++) {
    const point = points[from + i]!;
    forward.update(point);
    smoothed.push({
      ...point,
      lat: lat.combine(i, forward.lat),
      lng: lng.combine(i, forward.lng),
      alt: alt.combine(i, forward.alt),
    });
    if (i % SLICE_POINTS === 0) yield;
  }
}

/**
 * Smooths a track in both directions. A pause, a gap or a poor point ends a stretch, and nothing
 * is smoothed across such a cut.
 */
export function* smoothTrack(points: readonly TrackPoint[]): SlicedWork<TrackPoint[]> {
  const smoothed: TrackPoint[] = [];
  let from = 0;
  for (let to = 1; to <= points.length; to++) {
    if (to === points.length || !isRecordedStep(points[to - 1]!, points[to]!)) {
      yield* smoothStretch(points, from, to, smoothed);
      from = to;
    }
    if (to % SLICE_POINTS === 0) yield;
  }
  return smoothed;
}

export function smoothTrackFB(points: readonly TrackPoint[]): TrackPoint[] {
  return runAtOnce(smoothTrack(points));
}

import type { TrackPoint } from './trackPoint';

const EARTH_DIAMETER_M = 12_742_000;

/** GPS silence beyond this doesn't count as ridden, neither as distance nor as time. */
export const MAX_UNOBSERVED_MS = 30_000;

/**
 * Rougher positions only tell in which area the phone is. Distances take no more than 30 m, but under
 * trees GPS can be worse for hours and still tell where the way was.
 */
export const SURE_ACCURACY_M = 100;

export interface Position {
  lat: number;
  lng: number;
}

interface QualityLimits {
  maxAccuracyM?: number;
  maxSpeedKmh?: number;
  maxGapMs?: number;
}

export type PointIssue =
  | 'invalid-coordinate'
  | 'invalid-timestamp'
  | 'invalid-accuracy'
  | 'poor-accuracy'
  | 'invalid-speed'
  | 'excessive-speed'
  | 'invalid-motion';

type StepIssue =
  | 'invalid-point'
  | 'duplicate-timestamp'
  | 'non-monotonic-timestamp'
  | 'implausible-speed'
  | 'gps-gap';

const ANY_QUALITY: QualityLimits = { maxAccuracyM: Infinity, maxSpeedKmh: Infinity };
const RECORDING_STEP: QualityLimits = { maxGapMs: MAX_UNOBSERVED_MS };
const ANY_WAY: QualityLimits = { maxAccuracyM: SURE_ACCURACY_M, maxGapMs: Infinity };

function radians(degrees: number): number {
  return (degrees * Math.PI) / 180;
}

/** Great-circle distance in metres. */
export function haversineDistance(a: Position, b: Position): number {
  const halfLat = Math.sin(radians(b.lat - a.lat) / 2);
  const halfLng = Math.sin(radians(b.lng - a.lng) / 2);
  const h =
    halfLat * halfLat + Math.cos(radians(a.lat)) * Math.cos(radians(b.lat)) * halfLng * halfLng;
  // Rounding takes opposite ends of the earth a little beyond 1.
  return EARTH_DIAMETER_M * Math.atan2(Math.sqrt(h), Math.sqrt(Math.max(0, 1 - h)));
}

/** Degrees from north at the start of the way, from 0 up to 360. */
export function bearingBetween(from: Position, to: Position): number {
  const fromLat = radians(from.lat);
  const toLat = radians(to.lat);
  const deltaLng = radians(to.lng - from.lng);
  const east = Math.sin(deltaLng) * Math.cos(toLat);
  const north =
    Math.cos(fromLat) * Math.sin(toLat) - Math.sin(fromLat) * Math.cos(toLat) * Math.cos(deltaLng);
  return ((Math.atan2(east, north) * 180) / Math.PI + 360) % 360;
}

/** Metres along the whole line, whatever the quality of its points. */
export function totalDistance(line: readonly Position[]): number {
  let total = 0;
  for (let i = 1; i < line.length; i++) total += haversineDistance(line[i - 1]!, line[i]!);
  return total;
}

/** Why a point shouldn't count, or null when it is good. */
export function getPointQualityIssue(
  point: TrackPoint,
  { maxAccuracyM = 30, maxSpeedKmh = 150 }: QualityLimits = {},
): PointIssue | null {
  const { lat, lng, accuracy, speed, timestamp } = point;
  if (!Number.isFinite(lat) || !Number.isFinite(lng)) return 'invalid-coordinate';
  if (Math.abs(lat) > 90 || Math.abs(lng) > 180) return 'invalid-coordinate';
  if (!Number.isFinite(timestamp) || timestamp < 0) return 'invalid-timestamp';
  if (!Number.isFinite(accuracy) || accuracy < 0) return 'invalid-accuracy';
  if (accuracy > maxAccuracyM) return 'poor-accuracy';
  if (!Number.isFinite(speed) || speed < 0) return 'invalid-speed';
  if (speed > maxSpeedKmh) return 'excessive-speed';
  if (!Number.isFinite(point.alt) || !Number.isFinite(point.bearing)) return 'invalid-motion';
  return null;
}

/** Why a point can't even be stored. Poor points are stored, broken ones aren't. */
export function getPointStorageIssue(point: TrackPoint): PointIssue | null {
  return getPointQualityIssue(point, ANY_QUALITY);
}

/** Why the way from one point to the next shouldn't count, or null when it does. */
export function getSegmentQualityIssue(
  a: TrackPoint,
  b: TrackPoint,
  limits: QualityLimits = {},
): StepIssue | null {
  const { maxSpeedKmh = 150, maxGapMs = 5000 } = limits;
  if (getPointQualityIssue(a, limits) || getPointQualityIssue(b, limits)) return 'invalid-point';
  const stepMs = b.timestamp - a.timestamp;
  if (stepMs === 0) return 'duplicate-timestamp';
  if (stepMs < 0) return 'non-monotonic-timestamp';
  // Only what the error circles of the two fixes can't explain counts as movement.
  const certainM = Math.max(0, haversineDistance(a, b) - a.accuracy - b.accuracy);
  if ((certainM / stepMs) * 3600 > maxSpeedKmh) return 'implausible-speed';
  return stepMs > maxGapMs ? 'gps-gap' : null;
}

/** Whether a rider can have come from one sure point to the other, also while GPS was silent. */
export function isWithinReach(a: TrackPoint, b: TrackPoint): boolean {
  return getSegmentQualityIssue(a, b, ANY_WAY) === null;
}

/** Whether the way between two neighbours of a recorded track belongs to the ride. */
export function isRecordedStep(a: TrackPoint, b: TrackPoint): boolean {
  return !b.segmentStart && getSegmentQualityIssue(a, b, RECORDING_STEP) === null;
}

/** Metres that the way from `a` to `b` adds to a ride. */
export function recordingSegmentDistance(a: TrackPoint, b: TrackPoint): number {
  return isRecordedStep(a, b) ? haversineDistance(a, b) : 0;
}

/** Metres that the way from `a` to `b` adds to a ride's climb. */
export function recordingSegmentClimb(a: TrackPoint, b: TrackPoint): number {
  return b.alt > a.alt && isRecordedStep(a, b) ? b.alt - a.alt : 0;
}

/** Metres climbed: every rise of a counted step, in full. */
export function recordingElevationGain(points: readonly TrackPoint[]): number {
  let gain = 0;
  for (let i = 1; i < points.length; i++) gain += recordingSegmentClimb(points[i - 1]!, points[i]!);
  return gain;
}

export function isDuplicateTrackPoint(a: TrackPoint, b: TrackPoint): boolean {
  return a.timestamp === b.timestamp && a.lat === b.lat && a.lng === b.lng;
}

/** Whether the recording was resumed between the two points. */
export function hasGpsBreakBetween(
  a: TrackPoint,
  b: TrackPoint,
  breaks: readonly number[] = [],
): boolean {
  return breaks.some((time) => time > a.timestamp && time <= b.timestamp);
}

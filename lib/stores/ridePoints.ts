import { addPoint, drainBackgroundPoints } from '@/lib/db/points';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import {
  getPointQualityIssue,
  getPointStorageIssue,
  MAX_UNOBSERVED_MS,
  recordingSegmentDistance,
} from '@/lib/track/geometry';
import { ObservedTime } from '@/lib/track/observedTime';
import { observationStart } from '@/lib/track/rideFigures';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { isGpsOn } from '@/lib/tracking/gpsHold';
import { isGpsNeededInPause } from '@/lib/tracking/rideListener';
import { rideTime } from '@/lib/tracking/rideTime';
import { startTracking } from '@/lib/tracking/tracking';

import type { RecordingEngine } from './recordingEngine';
import { isIdentityOpenTo } from './signedInRider';
import type { RideKey } from './trackedWrites';

const CLOCK_INTERVAL_MS = 5000;
const DRAIN_INTERVAL_MS = 60_000;

/** Whether the track, which is in time order, has a point of that time. */
function hasPointAt(points: readonly TrackPoint[], timestamp: number): boolean {
  let low = 0;
  let high = points.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (points[middle]!.timestamp < timestamp) low = middle + 1;
    else high = middle;
  }
  return points[low]?.timestamp === timestamp;
}

/** Whether the track's first point is only where the phone was before the ride. */
function isRememberedPlace(
  first: TrackPoint,
  next: TrackPoint,
  { startedAt }: { startedAt: number },
): boolean {
  return first.timestamp < startedAt && next.timestamp - first.timestamp > MAX_UNOBSERVED_MS;
}

/** The point as the ride keeps it: at its own place, at the calmer height of the barometer. */
function refine(engine: RecordingEngine, point: TrackPoint): TrackPoint {
  const { segmentStart: isStart = false, ...bare } = point;
  const segmentStart = engine.segmentStartPending || isStart;
  engine.segmentStartPending = false;
  if (segmentStart) engine.smoother?.restart();
  let { alt } = point;
  if (!getPointQualityIssue(point)) alt = engine.smoother?.rideAltitude(point) ?? alt;
  else engine.smoother?.restart();
  return { ...bare, alt, ...(segmentStart && { segmentStart }) };
}

/**
 * Adds points to the loaded ride and returns those that were new to it. A phone may begin with a
 * place that it remembered, which can be the rider's home: the ride lets go of it as soon as GPS
 * has found the real one. The finish and a recovery do the same with the stored track.
 */
function take(engine: RecordingEngine, points: readonly TrackPoint[]): TrackPoint[] {
  const { session } = engine;
  let track = session.points;
  const taken: TrackPoint[] = [];
  let last = track.at(-1);
  let { distance, maxSpeed, currentSpeed, gpsAccuracy } = session;
  for (const point of points) {
    if (getPointStorageIssue(point)) continue;
    // The same fix can come by both channels, and a bundle of old ones at any time.
    if (last && point.timestamp <= last.timestamp) continue;
    if (last && track.length + taken.length === 1 && isRememberedPlace(last, point, session)) {
      track = [];
      taken.length = 0;
      last = undefined;
      maxSpeed = 0;
    }
    const next = refine(engine, point);
    if (last) distance += recordingSegmentDistance(last, next);
    else engine.observed = new ObservedTime(observationStart(session.startedAt, next));
    engine.observed.add(next);
    currentSpeed = getPointQualityIssue(next) ? 0 : next.speed;
    maxSpeed = Math.max(maxSpeed, currentSpeed);
    gpsAccuracy = next.accuracy;
    taken.push(next);
    last = next;
  }
  if (taken.length > 0) {
    engine.update({
      points: track.concat(taken),
      distance,
      maxSpeed,
      currentSpeed,
      gpsAccuracy,
      elapsed: engine.shownSeconds(),
    });
  }
  return taken;
}

/** Lets GPS rest once nobody wants to see any more where the rider waits. */
function endPausedGps(engine: RecordingEngine, ride: RideKey): void {
  if (engine.resuming.isRunning || isGpsNeededInPause() || !isGpsOn(ride.sessionId)) return;
  engine.releaseGps(ride, 'на паузе');
}

/** Takes a fix from tracking and stores it, with the clock. A paused ride doesn't grow. */
function takeLivePoint(engine: RecordingEngine, sessionId: string, point: TrackPoint): void {
  const ride = engine.loadedRide();
  if (ride?.sessionId !== sessionId) return;
  if (engine.session.isPaused) {
    endPausedGps(engine, ride);
    return;
  }
  if (!isIdentityOpenTo(ride.ownerId)) return;
  for (const taken of take(engine, [point])) {
    engine.writes.start(ride, 'GPS-точки', () => addPoint(sessionId, taken));
    engine.persistClock(ride);
  }
  // Nothing ticks while the app is in the background, and the queue would grow for hours.
  if (rideTime.now() - engine.drainedAt >= DRAIN_INTERVAL_MS) void drainQueue(engine);
}

export function startGps(engine: RecordingEngine, sessionId: string): Promise<void> {
  engine.gpsStarts += 1;
  return startTracking((point) => takeLivePoint(engine, sessionId, point), sessionId);
}

/**
 * The time from which on queued points belong to the ride. An older one is a place that the phone
 * remembered. The satellites, which date the points, may be behind a phone whose clock is wrong.
 */
export function queueStart(startedAt: number, firstPointAt: number | null): number {
  return firstPointAt === null ? 0 : Math.min(startedAt, firstPointAt);
}

/**
 * Moves what the background task queued into the track. The queue takes points only while the
 * ride runs, so they belong to it even when it has been paused since.
 */
export async function moveQueuedPoints(engine: RecordingEngine, sessionId: string): Promise<void> {
  const { startedAt, points: known } = engine.session;
  const since = queueStart(startedAt, known[0]?.timestamp ?? null);
  const moved = await drainBackgroundPoints(sessionId, since);
  if (!engine.isLoaded(sessionId)) return;
  take(engine, moved);
  const { points } = engine.session;
  engine.hasLatePoints ||= moved.some(({ timestamp }) => !hasPointAt(points, timestamp));
}

/** The same in passing, while the ride runs; what can't be moved now stays in the queue. */
export async function drainQueue(engine: RecordingEngine): Promise<void> {
  const ride = engine.loadedRide();
  if (!ride || engine.session.isPaused || engine.draining.isRunning) return;
  engine.drainedAt = rideTime.now();
  await engine.draining.during(async () => {
    try {
      await moveQueuedPoints(engine, ride.sessionId);
    } catch (error) {
      engine.report('session_storage_error', diagnosticError(error), ride);
      console.warn('[Session] Ошибка чтения background-очереди:', error);
    }
  });
}

/** Once a second while a ride is loaded. */
export function tick(engine: RecordingEngine): void {
  const ride = engine.loadedRide();
  if (!ride) return;
  // Also in a pause: unless it is stored, the ride would go on by itself once the app was killed.
  void engine.writes.repeat(ride.sessionId);
  if (engine.session.isPaused) {
    endPausedGps(engine, ride);
    return;
  }
  const elapsed = engine.shownSeconds();
  if (elapsed !== engine.session.elapsed) engine.update({ elapsed });
  if (rideTime.now() - engine.clock.snapshotAt >= CLOCK_INTERVAL_MS) engine.persistClock(ride);
  void drainQueue(engine);
}

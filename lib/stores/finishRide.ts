import { dropRememberedPlaces, getSessionPoints, setActiveRecordingSession } from '@/lib/db/points';
import { finishLocalSession } from '@/lib/db/sessions';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import { syncPendingSessions } from '@/lib/sync/sessionSync';
import { MAX_UNOBSERVED_MS } from '@/lib/track/geometry';
import { hasAltitude } from '@/lib/track/missingAltitudes';
import { riddenTrack } from '@/lib/track/riddenTrack';
import { measureTrack, observationStart, summarizeTrack } from '@/lib/track/rideFigures';
import type { SlicedWork } from '@/lib/track/slicedWork';
import { runInSlices } from '@/lib/track/slices';
import type { TrackPoint } from '@/lib/track/trackPoint';
import { tellFinish } from '@/lib/tracking/rideListener';
import { rideTime } from '@/lib/tracking/rideTime';
import { forgetRideTime } from '@/lib/tracking/rideTimeMemory';
import { stopTracking } from '@/lib/tracking/tracking';

import type { RecordingEngine } from './recordingEngine';
import { moveQueuedPoints } from './ridePoints';
import type { SessionState } from './sessionState';
import type { RideKey } from './trackedWrites';

/** Late points still have the satellites' altitude, the others that of the barometer. */
function* levelLatePoints(
  stored: readonly TrackPoint[],
  known: readonly TrackPoint[],
  levelM: number,
): SlicedWork<void> {
  let next = 0;
  for (const [i, point] of stored.entries()) {
    while (known[next] && known[next]!.timestamp < point.timestamp) next += 1;
    const isLate = known[next]?.timestamp !== point.timestamp;
    if (isLate && hasAltitude(point)) point.alt += levelM;
    if (i % 500 === 0) yield;
  }
}

/** Points that came in a late bundle are in their place only in the stored track. */
async function reloadTrack(engine: RecordingEngine, { sessionId }: RideKey): Promise<void> {
  const points = await getSessionPoints(sessionId);
  await runInSlices(levelLatePoints(points, engine.session.points, engine.smoother?.levelM ?? 0));
  const { distanceM, maxSpeedKmh, observed } = await runInSlices(
    measureTrack(points, engine.session.startedAt),
  );
  engine.observed = observed;
  engine.hasLatePoints = false;
  engine.update({ points, distance: distanceM, maxSpeed: maxSpeedKmh });
}

/** What of the track counts, and when it ended: an interrupted ride may be finished hours later. */
async function riddenPart({ points, startedAt, recoveryStatus }: SessionState, pressedAt: number) {
  if (recoveryStatus === null || points.length === 0) return { ridden: points, endedAt: pressedAt };
  const ridden = await runInSlices(riddenTrack(points));
  const lastPointAt = ridden.at(-1)!.timestamp;
  // The satellites, which date the points, may be behind the phone.
  const lastAt = lastPointAt + startedAt - observationStart(startedAt, points[0]);
  const endedAt = pressedAt - lastAt > MAX_UNOBSERVED_MS ? lastAt : pressedAt;
  return { ridden, endedAt, cutAfter: ridden.length < points.length ? lastPointAt : undefined };
}

async function finish(engine: RecordingEngine, ride: RideKey): Promise<void> {
  const { sessionId } = ride;
  engine.freeze(ride);
  const pressedAt = (engine.finishedAt ??= rideTime.now());
  await stopTracking(sessionId);
  await engine.draining.settled();
  await moveQueuedPoints(engine, sessionId);
  await engine.writes.retry(sessionId);
  await dropRememberedPlaces(sessionId, engine.session.startedAt);
  engine.stopTicking();
  if (engine.hasLatePoints) await reloadTrack(engine, ride);

  const { ridden, endedAt, cutAfter } = await riddenPart(engine.session, pressedAt);
  const { maxSpeedKmh, observed } =
    cutAfter === undefined
      ? { maxSpeedKmh: engine.session.maxSpeed, observed: engine.observed }
      : await runInSlices(measureTrack(ridden, engine.session.startedAt));
  const figures = await runInSlices(summarizeTrack(ridden));
  const durationSec = observed.bound(engine.clock.activeSecAt(endedAt), cutAfter ?? endedAt);
  await setActiveRecordingSession(null);
  await finishLocalSession(
    sessionId,
    { ...figures, maxSpeedKmh, durationSec },
    new Date(endedAt).toISOString(),
    cutAfter,
  );
  engine.report('session_finish', { pointCount: ridden.length, elapsedSec: durationSec }, ride);
}

/** Stores the figures of the loaded ride and queues its upload. */
export async function finishRide(engine: RecordingEngine): Promise<string | null> {
  if (engine.finishing.isRunning) return null;
  engine.generation += 1;
  const ride = engine.loadedRide();
  if (!ride) return null;

  await engine.finishing.during(async () => {
    try {
      await finish(engine, ride);
    } catch (error) {
      engine.report('session_finish_error', diagnosticError(error), ride);
      engine.update({ isPaused: true });
      engine.releaseGps(ride, 'после ошибки завершения');
      throw error;
    }
    engine.endSmoother();
    engine.update({
      isRecording: false,
      isPaused: false,
      recoveryNotice: false,
      recoveryStatus: null,
    });
  });

  if (ride.ownerId) {
    syncPendingSessions(ride.ownerId).catch((error: unknown) =>
      console.warn('[Sync] фоновая ошибка:', error),
    );
  }
  void forgetRideTime(ride).catch(() => undefined);
  tellFinish().catch((error: unknown) =>
    console.warn('[Group] Геовидимость прекратилась локально, сервер не подтвердил:', error),
  );
  return ride.sessionId;
}

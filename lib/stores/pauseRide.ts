import { markRecordingBreak } from '@/lib/db/points';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import { requestPermissions } from '@/lib/tracking/permissions';
import { isGpsNeededInPause } from '@/lib/tracking/rideListener';
import { rideTime } from '@/lib/tracking/rideTime';
import { stopTracking } from '@/lib/tracking/tracking';

import type { RecordingEngine } from './recordingEngine';
import { startGps } from './ridePoints';
import type { ResumeOptions } from './sessionState';
import { isIdentityOpenTo, signedInRider } from './signedInRider';
import type { RideKey } from './trackedWrites';

const PAUSE = 'на паузе';

export function pauseRide(engine: RecordingEngine): void {
  const ride = engine.loadedRide();
  if (!ride || engine.finishing.isRunning) return;
  const { isPaused, recoveryStatus } = engine.session;
  if (!isPaused) {
    engine.report('session_pause');
    engine.update({ recoveryStatus: recoveryStatus && 'paused' });
    engine.freeze(ride);
    if (!isGpsNeededInPause()) engine.releaseGps(ride, PAUSE);
  } else if (recoveryStatus === 'interrupted') {
    // The rider settles for the pause: nothing tries to go on any more.
    engine.generation += 1;
    engine.update({ recoveryStatus: 'paused' });
    engine.freeze(ride);
    engine.releaseGps(ride, PAUSE);
  }
}

/** The ride stands still although the rider didn't want it to. */
export function interruptRide(engine: RecordingEngine, ride: RideKey): void {
  engine.update({ recoveryStatus: 'interrupted', recoveryNotice: true });
  engine.freeze(ride);
}

/** False at any step means that the resume was overtaken and has cleaned up behind itself. */
async function resume(
  engine: RecordingEngine,
  { sessionId }: RideKey,
  isCurrent: () => boolean,
  options: ResumeOptions,
): Promise<void> {
  if (!(await requestPermissions(options.interactivePermissions)) || !isCurrent()) return;
  // Told by the track itself: the satellites' time can lie on either side of the phone's.
  await markRecordingBreak(sessionId, (engine.session.points.at(-1)?.timestamp ?? 0) + 1);
  engine.segmentStartPending = true;
  if (!engine.smoother) await engine.startSmoother();
  if (!isCurrent()) return;

  await startGps(engine, sessionId);
  if (isCurrent()) {
    engine.clock.run(rideTime.now());
    engine.finishedAt = null;
    await engine.checkpointClock(sessionId);
  }
  if (!isCurrent()) {
    await stopTracking(sessionId);
    return;
  }
  engine.startTicking();
  engine.update({
    isPaused: false,
    recoveryStatus: engine.session.recoveryStatus && 'resumed',
  });
  engine.report('session_resume');
}

export async function resumeRide(
  engine: RecordingEngine,
  options: ResumeOptions = {},
): Promise<void> {
  const ride = engine.loadedRide();
  if (!ride || !engine.session.isPaused || ride.ownerId !== signedInRider()) return;
  if (engine.finishing.isRunning || engine.resuming.isRunning) return;
  const { generation } = engine;
  const isCurrent = () =>
    engine.generation === generation &&
    engine.isLoaded(ride.sessionId) &&
    !engine.finishing.isRunning &&
    isIdentityOpenTo(ride.ownerId) &&
    signedInRider() === ride.ownerId;

  await engine.resuming.during(async () => {
    try {
      await resume(engine, ride, isCurrent, options);
    } catch (error) {
      if (!isCurrent()) return;
      engine.report('session_resume_error', diagnosticError(error));
      engine.releaseGps(ride, PAUSE);
      interruptRide(engine, ride);
      // By that the rider learns whether the storage is full.
      await engine.writes.settled();
      console.warn('[Session] Не удалось продолжить запись:', error);
    }
  });
}

/*
 * Brings back the unfinished ride of the signed-in rider, either by reviving one that is still in
 * memory or by rebuilding it from storage. recoverRide keeps the running attempt in
 * engine.recovery and leaves the choice of path to recoverFor. A stored ride is loaded paused,
 * with its clock standing still, and is resumed afterwards if its stored clock was running. A
 * start, a finish or an account switch can come in during a wait, so the state is looked at again
 * before the ride is put into the store or announced.
 */
import {
  drainBackgroundPoints,
  dropRememberedPlaces,
  getSessionPoints,
  getTrackStart,
} from '@/lib/db/points';
import type { StoredSession } from '@/lib/db/localSession';
import { getUnfinishedSession } from '@/lib/db/sessions';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import { measureTrack, observationStart } from '@/lib/track/rideFigures';
import { runInSlices } from '@/lib/track/slices';
import { isGpsOn } from '@/lib/tracking/gpsHold';
import { rideTime } from '@/lib/tracking/rideTime';
import { resumeRideTime } from '@/lib/tracking/rideTimeMemory';
import { retryBackgroundTracking, stopTracking } from '@/lib/tracking/tracking';

import { reconcileAccount } from './accountSwitch';
import { interruptRide, resumeRide } from './pauseRide';
import type { RecordingEngine } from './recordingEngine';
import { queueStart } from './ridePoints';
import { INITIAL_SESSION, type RecoveryStatus } from './sessionState';
import { isIdentityOpenTo, isSignedIn, signedInRider } from './signedInRider';
import type { RideKey } from './trackedWrites';

/** Whether a ride of the signed-in rider is loaded. */
export function isRiderRecording(engine: RecordingEngine): boolean {
  // A loaded ride without an owner counts as nobody's, so the answer for it is false.
  const ride = engine.loadedRide();
  return ride !== null && ride.ownerId !== null && isSignedIn(ride.ownerId);
}

/** Gives a loaded ride back what the system took from it while the app was away. */
async function reviveLoadedRide(engine: RecordingEngine, ride: RideKey): Promise<void> {
  // A function and not a value, because the rider may pause, finish or sign out during the waits
  // below.
  const isRunning = () =>
    isRiderRecording(engine) && engine.isLoaded(ride.sessionId) && !engine.session.isPaused;

  // Interrupting comes first so that a ride without GPS goes through the same resume as one
  // interrupted earlier.
  if (isRunning() && !isGpsOn(ride.sessionId)) interruptRide(engine, ride);
  // A pause that the rider chose has another status and is left alone.
  if (engine.session.isPaused && engine.session.recoveryStatus === 'interrupted') {
    await resumeRide(engine, { interactivePermissions: false });
  }
  if (!isRunning()) return;
  try {
    await retryBackgroundTracking(ride.sessionId);
  } catch (error) {
    // Once a finish runs or the ride is paused or gone, the failure no longer concerns it;
    // interrupting it now would disturb that newer state.
    if (engine.finishing.isRunning || !isRunning()) return;
    engine.report('session_resume_error', diagnosticError(error));
    interruptRide(engine, ride);
    // The ride already stands still and the error is reported, so a failing stop must not make the
    // recovery fail too.
    await stopTracking(ride.sessionId).catch(() => undefined);
  }
}

/** Active seconds up to the last point: what came after it was not ridden, or nobody knows. */
function activeSeconds(ride: StoredSession, startedAt: number, lastPointAt: number): number {
  // Without a stored clock the whole span from the start to the last point counts, pauses
  // included: 600000 ms between them give 600 seconds.
  if (ride.elapsedSec === null) return Math.max(0, lastPointAt - startedAt) / 1000;
  if (ride.activeSince === null) return ride.elapsedSec;
  // With 100 stored seconds, activeSince at 50000 and the last point at 80000 the result is 130. A
  // last point older than activeSince adds nothing.
  return ride.elapsedSec + Math.max(0, lastPointAt - ride.activeSince) / 1000;
}

/** Puts the stored ride into the store, paused. False when something else has come first. */
async function loadStoredRide(
  engine: RecordingEngine,
  ride: StoredSession,
  ownerId: string,
): Promise<boolean> {
  // Asked again after waits: another ride may be loaded by then, a finish may run, or the rider
  // may have signed out.
  const isOvertaken = () =>
    engine.session.isRecording || engine.finishing.isRunning || !isSignedIn(ownerId);
  const startedAt = Date.parse(ride.startedAt);

  // The run of the app that started this ride is gone, but the system may still serve its GPS.
  await stopTracking(ride.id);
  // A failure here is ignored, and the ride is loaded from what storage holds.
  await engine.writes.retry(ride.id).catch(() => undefined);
  // The queue has to be emptied before the points are read below, or the figures would lack what
  // the background task recorded. With no stored point the limit is 0, so no queued point is too
  // old.
  await drainBackgroundPoints(ride.id, queueStart(startedAt, await getTrackStart(ride.id)));
  await dropRememberedPlaces(ride.id, startedAt);
  const points = await getSessionPoints(ride.id);
  const figures = await runInSlices(measureTrack(points, startedAt));
  if (isOvertaken()) return false;

  // A ride without points ends where it started, which leaves it no active time after the start.
  const lastPointAt = points.at(-1)?.timestamp ?? startedAt;
  // The stored clock is the phone's, which may run ahead of the satellites'.
  const aheadMs = startedAt - observationStart(startedAt, points[0]);
  await resumeRideTime({ sessionId: ride.id, ownerId }, lastPointAt);
  if (isOvertaken()) return false;
  // The observed time and the clock are set before the store, because shownSeconds below works out
  // elapsed from both.
  engine.beginRide(figures.observed);
  engine.clock.load(
    figures.observed.bound(activeSeconds(ride, startedAt, lastPointAt + aheadMs), lastPointAt),
    ride.clockRevision,
  );
  // Only a paused ride has its corrected clock stored here. The loaded clock stands still, so
  // storing it for a running ride would mark that ride as paused, and a recovery cut short at this
  // point would not be resumed next time.
  if (ride.activeSince === null) await engine.checkpointClock(ride.id);
  if (isOvertaken()) return false;

  // Starting from INITIAL_SESSION clears what an earlier ride left, such as its speed and
  // accuracy. The ride enters paused, so no live point is added before a resume.
  engine.update({
    ...INITIAL_SESSION,
    recoveryStatus: 'paused',
    recordingContext: ride.recordingContext,
    startedAt,
    isRecording: true,
    isPaused: true,
    sessionId: ride.id,
    ownerId,
    motorcycleId: ride.motorcycleId,
    sessionType: ride.type,
    points,
    distance: figures.distanceM,
    maxSpeed: figures.maxSpeedKmh,
    elapsed: engine.shownSeconds(),
  });
  return true;
}

/**
 * Without points the gap is measured from the start of the ride. It is held at 0 when the last
 * point is dated later than now.
 */
function reportRecovery(engine: RecordingEngine, result: RecoveryStatus): void {
  const { points, startedAt } = engine.session;
  const lastPointAt = points.at(-1)?.timestamp ?? startedAt;
  engine.report('session_recovered', {
    result,
    pointCount: points.length,
    lastPointAt,
    gapMs: Math.max(0, rideTime.now() - lastPointAt),
  });
}

/**
 * Returns whether a ride of the rider is loaded afterwards, not whether it runs: an interrupted
 * one also gives true.
 */
async function recoverFor(engine: RecordingEngine, account: string | null): Promise<boolean> {
  if (account === null || !isIdentityOpenTo(account)) return false;
  const loaded = engine.loadedRide();
  if (loaded?.ownerId === account) {
    await reviveLoadedRide(engine, loaded);
    return true;
  }

  // Another account's ride has to leave memory first, or the check for a loaded ride below would
  // stop this recovery.
  await reconcileAccount(engine, account);
  const ride = await getUnfinishedSession(account);
  if (!ride || signedInRider() !== account) return false;
  // A start may have loaded a ride during the query; the answer is then about that ride.
  if (engine.session.isRecording || engine.finishing.isRunning) return isRiderRecording(engine);

  // A stored activeSince means that the clock was running when it was last written, so the ride
  // was not paused.
  const wasRunning = ride.activeSince !== null;
  // The ride is named explicitly because the store does not hold it yet.
  engine.report(
    'session_recovery',
    { isPaused: !wasRunning },
    { ownerId: account, sessionId: ride.id },
  );
  if (!(await loadStoredRide(engine, ride, account))) return isRiderRecording(engine);
  if (wasRunning) await resumeRide(engine);
  // The rider may have finished the ride or switched accounts during the resume, and then there is
  // nothing to announce.
  if (!isRiderRecording(engine) || !engine.isLoaded(ride.id)) return isRiderRecording(engine);

  const goesOn = !engine.session.isPaused;
  // A ride that was running is 'resumed' if it runs again and 'interrupted' if it could not; one
  // that was paused stays 'paused'.
  const recoveryStatus = goesOn ? 'resumed' : wasRunning ? 'interrupted' : 'paused';
  engine.update({ recoveryStatus, recoveryNotice: true });
  reportRecovery(engine, recoveryStatus);
  return true;
}

/** One recovery runs at a time; callers for the same rider share it. */
export async function recoverRide(engine: RecordingEngine): Promise<boolean> {
  const account = signedInRider();
  const running = engine.recovery;
  if (running?.account === account) return running.result;
  // A recovery for another account is waited out, not joined. The call then begins anew, since the
  // rider or the running recovery may have changed meanwhile.
  if (running) {
    await recoverySettled(engine);
    return recoverRide(engine);
  }
  // An async function runs at once up to its first await. Putting it off by a microtask makes sure
  // that engine.recovery is set before recoverFor does anything.
  const result = Promise.resolve().then(() => recoverFor(engine, account));
  engine.recovery = { account, result };
  try {
    return await result;
  } finally {
    // Also cleared after a failure, so that the next call tries again instead of joining a
    // rejected promise.
    engine.recovery = null;
  }
}

/**
 * Resolves at once when no recovery runs and never rejects: a failure belongs to the callers of
 * recoverRide.
 */
export async function recoverySettled(engine: RecordingEngine): Promise<void> {
  await engine.recovery?.result.catch(() => undefined);
}

/** For callers that only see the app come to the front. A start under way decides for itself. */
export async function recoverUnlessStarting(engine: RecordingEngine): Promise<boolean> {
  if (!engine.starting.isRunning) return recoverRide(engine);
  await engine.starting.settled();
  return isRiderRecording(engine);
}

/*
 * Starts a ride for the signed-in account, or recovers the unfinished one that this account still
 * has. One start runs at a time under engine.starting: it waits for a recovery in progress, brings
 * the engine in line with the account, looks for an unfinished ride and then recovers it or
 * creates a new one. A new ride goes from permissions through its database row and the loaded
 * state to GPS, and ticking begins after that. The owner is read once and compared again after the
 * long waits, because the account can change during them.
 */
import { useAccountState } from '@/lib/account/accountState';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { PERSONAL } from '@/lib/db/recordingContext';
import { createLocalSession, getUnfinishedSession } from '@/lib/db/sessions';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import { randomUuid } from '@/lib/platform/crypto';
import { ObservedTime } from '@/lib/track/observedTime';
import { requestPermissions } from '@/lib/tracking/permissions';
import { rideTime } from '@/lib/tracking/rideTime';
import { keepRideTime } from '@/lib/tracking/rideTimeMemory';
import { stopTracking } from '@/lib/tracking/tracking';

import { reconcileAccount } from './accountSwitch';
import type { RecordingEngine } from './recordingEngine';
import { isRiderRecording, recoverRide, recoverySettled } from './recoverRide';
import { drainQueue, startGps } from './ridePoints';
import type { StartOptions } from './sessionState';
import { isSignedIn, signedInRider } from './signedInRider';
import type { RideKey } from './trackedWrites';

/** Also puts away a ride that was loaded for an account that has left meanwhile. */
async function assertSignedIn(engine: RecordingEngine, ownerId: string): Promise<void> {
  if (isSignedIn(ownerId)) return;
  // An identity that is still unknown counts as null here, like no account.
  if (engine.loadedRide()) await reconcileAccount(engine, getSocialAuthIdentity() ?? null);
  throw new Error('Аккаунт изменился');
}

/** The motorcycle that the rider chose, else the primary one; null for a ride without any. */
function motorcycleFor(ownerId: string, chosen: string | null | undefined): string | null {
  const own = useAccountState
    .getState()
    .motorcycles.filter((motorcycle) => motorcycle.profile_id === ownerId);
  // Undefined means no choice and takes the primary motorcycle, or null if none is marked; an
  // explicit null stays null and skips the garage check.
  if (chosen === undefined) return own.find((motorcycle) => motorcycle.is_primary)?.id ?? null;
  if (chosen !== null && !own.some(({ id }) => id === chosen)) {
    throw new Error('Выберите мотоцикл из своего гаража');
  }
  return chosen;
}

/** Creates the ride and loads it with its clock running. */
async function loadNewRide(
  engine: RecordingEngine,
  ownerId: string,
  options: StartOptions,
): Promise<string> {
  const { type = 'free', recordingContext = PERSONAL, initialEvent } = options;
  const motorcycleId = motorcycleFor(ownerId, options.motorcycleId);
  const sessionId = randomUuid();
  rideTime.begin();
  keepRideTime({ sessionId, ownerId });
  // One reading serves the database row, the observed time, the clock and the store, so they agree
  // on the start.
  const startedAt = rideTime.now();
  // The row comes before the loading below, so a write that fails here leaves no half-loaded ride.
  await createLocalSession({
    id: sessionId,
    ownerId,
    motorcycleId,
    type,
    recordingContext,
    initialEvent,
    startedAt: new Date(startedAt).toISOString(),
  });
  engine.report('session_start', undefined, { ownerId, sessionId });

  await engine.startSmoother();
  engine.beginRide(new ObservedTime(startedAt));
  engine.clock.load();
  engine.clock.run(startedAt);
  await engine.checkpointClock(sessionId);
  engine.update({
    recordingContext,
    startedAt,
    isRecording: true,
    isPaused: false,
    sessionId,
    ownerId,
    motorcycleId,
    sessionType: type,
    points: [],
    currentSpeed: 0,
    maxSpeed: 0,
    distance: 0,
    elapsed: 0,
  });
  return sessionId;
}

async function startNewRide(
  engine: RecordingEngine,
  ownerId: string,
  options: StartOptions,
): Promise<boolean> {
  const isAllowed = await requestPermissions(options.interactivePermissions);
  engine.report(
    'permissions',
    { foreground: isAllowed ? 'granted' : 'denied' },
    { ownerId, sessionId: null },
  );
  if (!isAllowed) return false;
  await assertSignedIn(engine, ownerId);

  const sessionId = await loadNewRide(engine, ownerId, options);
  await assertSignedIn(engine, ownerId);
  await startGps(engine, sessionId);
  // The check below throws, so GPS that came up for an account that has left must be stopped
  // before it.
  if (!isSignedIn(ownerId)) await stopTracking(sessionId);
  await assertSignedIn(engine, ownerId);
  // The rider may have finished the ride while its GPS was starting.
  if (!engine.isLoaded(sessionId) || engine.finishing.isRunning) return false;
  engine.startTicking();
  await drainQueue(engine);
  return true;
}

/** A new ride that was loaded before its start failed stays, paused, for the rider to go on with. */
function noteFailedStart(engine: RecordingEngine, error: unknown, before: RideKey | null): void {
  engine.report('session_start_error', diagnosticError(error));
  const ride = engine.loadedRide();
  if (!ride) engine.endSmoother();
  // A ride that was loaded before this attempt is left as it is; one that this attempt loaded is
  // frozen and gives up its GPS.
  if (!ride || ride.sessionId === before?.sessionId) return;
  engine.freeze(ride);
  engine.releaseGps(ride, 'после ошибки старта');
}

export async function startRide(
  engine: RecordingEngine,
  options: StartOptions = {},
): Promise<boolean> {
  if (isRiderRecording(engine)) return true;
  if (engine.starting.isRunning || engine.finishing.isRunning) return false;
  return engine.starting.during(async () => {
    await recoverySettled(engine);
    // The recovery just waited for may have brought back a running ride.
    if (isRiderRecording(engine)) return true;
    const before = engine.loadedRide();
    let hasUnfinished = false;
    try {
      const ownerId = signedInRider();
      if (!ownerId) throw new Error('Войдите в аккаунт');
      await assertSignedIn(engine, ownerId);
      await reconcileAccount(engine, ownerId);
      hasUnfinished = (await getUnfinishedSession(ownerId)) !== null;
      // Without the await a rejection would slip past the catch, and the failed start would go
      // unnoted.
      if (!hasUnfinished) return await startNewRide(engine, ownerId, options);
    } catch (error) {
      noteFailedStart(engine, error, before);
      throw error;
    }
    // This stands outside the try, so a recovery that fails isn't treated as a failed start.
    return recoverRide(engine);
  });
}

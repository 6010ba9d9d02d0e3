import { reconcileTrackingAccount, stopTracking } from '@/lib/tracking/tracking';

import type { RecordingEngine } from './recordingEngine';

/** The ride of another account stays stored, unfinished, for its owner to go on with. */
async function unloadForeignRide(engine: RecordingEngine): Promise<void> {
  const ride = engine.loadedRide();
  engine.generation += 1;
  if (ride) {
    engine.freeze(ride);
    await stopTracking(ride.sessionId);
    // A last chance for what couldn't be stored so far; it waits for the owner otherwise.
    await engine.writes.retry(ride.sessionId).catch(() => undefined);
    // The rider may have finished the ride meanwhile, and a finish needs the track in memory.
    await engine.finishing.settled();
  }
  engine.unload();
}

async function reconcile(engine: RecordingEngine, accountId: string | null): Promise<void> {
  await engine.finishing.settled();
  const ride = engine.loadedRide();
  if (ride && ride.ownerId !== accountId) {
    await unloadForeignRide(engine);
  } else if (ride && engine.session.isPaused && !engine.resuming.isRunning) {
    // Whoever shares their position during a pause does so only while the app stays open.
    await stopTracking(ride.sessionId);
  }
  await reconcileTrackingAccount(accountId);
}

/** Makes the recording fit the account. */
export function reconcileAccount(engine: RecordingEngine, accountId: string | null): Promise<void> {
  return engine.inSwitchTurn(() => reconcile(engine, accountId));
}

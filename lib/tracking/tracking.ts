import { GPS_CONFIG } from '@/lib/config/gps';
import { getActiveRecordingSessionId, setActiveRecordingSession } from '@/lib/db/points';
import { getLocalSession } from '@/lib/db/sessions';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import { recordGpsDiagnostic, sampleGpsDiagnostic } from '@/lib/diagnostics/gpsDiagnostics';
import { getAppActivity } from '@/lib/platform/appState';
import { watchPosition, type Fix } from '@/lib/platform/location';
import { takeTurns } from '@/lib/platform/turns';

import { startBackgroundTracking, stopBackgroundTracking } from './backgroundTracking';
import { isValidPoint } from './fix';
import { gps, isGpsOn, type GpsHold, type PointListener } from './gpsHold';
import { assertLocationServices } from './permissions';
import { observeRecordingGps, useRecordingGps } from './recordingGps';
import { recordingServiceRunning } from './recordingService';
import { tellPoint } from './rideListener';
import { rideTime } from './rideTime';

/** Commands never overlap. */
const inTurn = takeTurns();
let endWatch: (() => void) | null = null;

function removeWatch(): void {
  endWatch?.();
  endWatch = null;
}

function takeFix(hold: GpsHold, fix: Fix): void {
  if (gps.hold !== hold || !hold.onPoint) return;
  const point = rideTime.pointOf(fix);
  const accepted = isValidPoint(point);
  sampleGpsDiagnostic(hold.sessionId, 'foreground', point, accepted);
  if (!accepted) return;
  observeRecordingGps(hold.sessionId, point);
  void tellPoint(point);
  hold.onPoint(point);
}

async function watch(hold: GpsHold): Promise<void> {
  endWatch = await watchPosition(
    {
      accuracy: 'navigation',
      timeIntervalMs: GPS_CONFIG.timeInterval,
      distanceIntervalM: GPS_CONFIG.distanceInterval,
    },
    (fix) => takeFix(hold, fix),
    (message) => {
      if (gps.hold !== hold || !hold.onPoint) return;
      const data = { channel: 'foreground', ...diagnosticError(new Error(message)) };
      void recordGpsDiagnostic(hold.sessionId, 'gps_task_error', data);
    },
  );
}

/**
 * Starts GPS for a ride: a watch that hands its points to `onPoint`, and the background task that
 * goes on when the screen is off. After a failure the caller stops tracking.
 */
export function startTracking(
  onPoint: PointListener,
  sessionId: string | null = null,
  owner: string = sessionId ?? 'legacy-recorder',
): Promise<void> {
  return inTurn(async () => {
    if (gps.hold && gps.hold.owner !== owner) throw new Error('GPS_ALREADY_OWNED');
    await assertLocationServices();
    const marked = await getActiveRecordingSessionId();
    if (marked && marked !== sessionId) throw new Error('GPS_RECOVERY_REQUIRED');

    const hold: GpsHold = { owner, sessionId, onPoint };
    gps.hold = hold;
    void recordGpsDiagnostic(sessionId, 'gps_start');
    useRecordingGps.setState((held) => ({
      sessionId,
      point: held.sessionId === sessionId ? held.point : null,
      background: 'starting',
    }));
    removeWatch();
    await setActiveRecordingSession(sessionId);
    await watch(hold);
    await startBackgroundTracking(sessionId);
  });
}

async function stop(sessionId: string): Promise<void> {
  const holdsGps = gps.hold
    ? gps.hold.owner === sessionId
    : (await getActiveRecordingSessionId()) === sessionId;
  if (!holdsGps) return;
  removeWatch();
  // The hold stays until everything has stopped, so that a failed stop can be repeated.
  gps.hold = { ...gps.hold, owner: sessionId, sessionId, onPoint: null };
  await setActiveRecordingSession(null);
  await stopBackgroundTracking();
  void recordGpsDiagnostic(sessionId, 'gps_stop');
  useRecordingGps.setState({ background: 'stopped' });
  gps.hold = null;
}

/** Stops GPS if that ride holds it, also when an earlier run of the app left it running. */
export function stopTracking(sessionId: string): Promise<void> {
  return inTurn(() => stop(sessionId));
}

/** Starts the background channel again when it fell silent while the ride goes on. */
export function retryBackgroundTracking(sessionId: string): Promise<void> {
  return inTurn(async () => {
    if (getAppActivity() !== 'active') return;
    if (!isGpsOn(sessionId)) return;
    if ((await getActiveRecordingSessionId()) !== sessionId) return;
    const isRunning =
      useRecordingGps.getState().background === 'running' && (await recordingServiceRunning());
    if (!isRunning) await startBackgroundTracking(sessionId);
  });
}

/** Stops GPS of any ride that isn't an unfinished one of this account. */
export function reconcileTrackingAccount(accountId: string | null): Promise<void> {
  return inTurn(async () => {
    const sessionId = (await getActiveRecordingSessionId()) ?? gps.hold?.sessionId ?? null;
    if (!sessionId) {
      if (!gps.hold) await stopBackgroundTracking();
      return;
    }
    const ride = await getLocalSession(sessionId);
    const isOwn = ride && !ride.finishedAt && accountId !== null && ride.ownerId === accountId;
    if (!isOwn) await stop(sessionId);
  });
}

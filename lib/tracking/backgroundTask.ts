import { getActiveRecordingSessionId, queueBackgroundPoint } from '@/lib/db/points';
import { getLocalSession } from '@/lib/db/sessions';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import { recordGpsDiagnostic, sampleGpsDiagnostic } from '@/lib/diagnostics/gpsDiagnostics';
import { steadyTime } from '@/lib/platform/clock';
import type { Fix } from '@/lib/platform/location';
import { defineLocationTask, type LocationTaskBatch } from '@/lib/platform/tasks';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { isValidPoint } from './fix';
import { gps } from './gpsHold';
import { observeRecordingGps, useRecordingGps } from './recordingGps';
import { tellPoint } from './rideListener';
import { rideTime } from './rideTime';
import { resumeRideTime } from './rideTimeMemory';

export const BACKGROUND_TASK = 'velq-background-location';

const REPORT_INTERVAL_MS = 30_000;
let reportedAt = -Infinity;

async function takeError(error: NonNullable<LocationTaskBatch['error']>): Promise<void> {
  console.error('[GPS] Background task error:', error.message);
  if (useRecordingGps.getState().sessionId) useRecordingGps.setState({ background: 'unavailable' });
  const marked = await getActiveRecordingSessionId().catch(() => null);
  await recordGpsDiagnostic(marked ?? gps.hold?.sessionId ?? null, 'gps_task_error', {
    channel: 'background',
    ...diagnosticError(error),
  });
}

/** The ride that the database gives GPS to. When it can't be read, the one that holds GPS here. */
async function markedSession(): Promise<string | null> {
  try {
    return await getActiveRecordingSessionId();
  } catch (error) {
    const held = gps.hold?.sessionId ?? null;
    void recordGpsDiagnostic(held, 'gps_storage_error', diagnosticError(error));
    console.warn('[GPS] Не удалось прочитать активную background-сессию:', error);
    return held ?? getActiveRecordingSessionId().catch(() => null);
  }
}

interface WaitingPoint {
  sessionId: string;
  point: TrackPoint;
}

/** Points that could not be kept. The next batch brings them along: nobody else may know of them. */
let unsaved: WaitingPoint[] = [];

/** Answers how many of the points could not be kept; the first one that can't ends the attempt. */
async function queue(points: readonly WaitingPoint[]): Promise<number> {
  const round = [...unsaved, ...points];
  unsaved = [];
  for (const [i, { sessionId, point }] of round.entries()) {
    try {
      await queueBackgroundPoint(sessionId, point);
    } catch (error) {
      unsaved = [...round.slice(i), ...unsaved];
      void recordGpsDiagnostic(sessionId, 'gps_storage_error', diagnosticError(error));
      console.warn('[GPS] Не удалось сохранить background-точку:', error);
      return Math.min(points.length, round.length - i);
    }
  }
  return 0;
}

let timedSession: string | null = null;

/** The system has started the app only for this task: nobody else knows the ride's time. */
async function findRideTime(sessionId: string): Promise<void> {
  if (timedSession === sessionId) return;
  const ride = await getLocalSession(sessionId).catch(() => null);
  if (gps.hold) return;
  timedSession = sessionId;
  if (ride) await resumeRideTime({ sessionId, ownerId: ride.ownerId });
}

async function takeFixes(fixes: readonly Fix[]): Promise<void> {
  const { hold } = gps;
  const marked = await markedSession();
  const sessionId = marked ?? hold?.sessionId;
  if (!sessionId) return;
  if (marked && !hold) await findRideTime(marked);

  const pointCount = fixes.length;
  const isReportDue = steadyTime() - reportedAt >= REPORT_INTERVAL_MS;
  if (isReportDue) {
    reportedAt = steadyTime();
    void recordGpsDiagnostic(sessionId, 'gps_task_received', { pointCount });
  }

  const points = fixes.map((fix) => rideTime.pointOf(fix));
  const valid = points.filter(isValidPoint);
  const ridden = hold?.isPaused ? [] : valid;
  const storageErrors = marked
    ? await queue(ridden.map((point) => ({ sessionId: marked, point })))
    : 0;
  let newest: TrackPoint | null = null;
  for (const point of valid) {
    observeRecordingGps(sessionId, point);
    if (!newest || newest.timestamp < point.timestamp) newest = point;
    // While the app lives, the engine gets the point at once; it knows it when it comes again.
    if (hold && gps.hold === hold && marked === hold.sessionId) hold.onPoint?.(point);
  }

  const report = isReportDue || storageErrors > 0;
  if (report) {
    void recordGpsDiagnostic(sessionId, 'gps_task_persisted', { pointCount, storageErrors });
  }
  const last = points.at(-1);
  if (last) sampleGpsDiagnostic(sessionId, 'background', last, isValidPoint(last), pointCount);
  if (newest) await tellPoint(newest);
  if (report) {
    await recordGpsDiagnostic(sessionId, 'gps_task_finished', { pointCount, storageErrors });
  }
}

defineLocationTask(BACKGROUND_TASK, ({ fixes, error }) =>
  error ? takeError(error) : takeFixes(fixes),
);

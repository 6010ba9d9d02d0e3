import { errorMessage } from '@/lib/backend/errorMessage';
import { supabase } from '@/lib/backend/client';
import { readSessionDeletions } from '@/lib/db/deletions';
import { getEventLink, setEventLink } from '@/lib/db/eventLinks';
import { eventTarget } from '@/lib/db/eventTarget';
import type { LocalSession } from '@/lib/db/localSession';
import { PERSONAL, type RecordingContext } from '@/lib/db/recordingContext';
import { awardSessionXP, checkAndAwardBadges } from '@/lib/db/rideRewards';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import type { DiagnosticData, DiagnosticEventName } from '@/lib/diagnostics/events';
import { recordDiagnostic } from '@/lib/diagnostics/journal';
import { runInSlices } from '@/lib/track/slices';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { readServerTimes, timeOf } from './serverTimes';
import { validateSessionInSteps, type SessionValidation } from './sessionValidation';
import type { SyncAttempt } from './syncAttempt';
import type { UploadWork } from './synchronizeUpload';
import { uploadContext } from './uploadSnapshot';

interface TableUploadWork extends UploadWork {
  attempt: SyncAttempt;
  /** False once the run has been cancelled or its account may no longer upload. */
  mayGoOn: () => boolean;
  /** Names the stage with which the next requests renew the lease. */
  enterStage: (stage: 'verifying' | 'finalizing') => void;
  /** Marks the ride as uploaded on this device. */
  complete: () => Promise<unknown>;
}

/**
 * - `sent`: the server has the ride, and the job is done.
 * - `skipped`: the ride was deleted meanwhile.
 * - `ended`: the whole run must end; the job stays with its lease.
 */
type TableUploadOutcome = 'sent' | 'skipped' | 'ended';

const BATCH = 500;
const TRIES = 2;

/**
 * Uploads a ride by writing the server's tables, for servers that don't take frozen rides. The
 * ride is "recording" there until its last point has arrived, so nobody sees half a ride.
 */
export async function uploadByTables(work: TableUploadWork): Promise<TableUploadOutcome> {
  const { accountId, ride, request, mayGoOn } = work;
  const journal = (event: DiagnosticEventName, data: DiagnosticData) =>
    void recordDiagnostic(accountId, ride.id, event, data);

  const points = await work.loadPoints();
  const pointCount = points.length;
  if (pointCount === 0 && (ride.distanceM ?? 0) > 0) {
    journal('sync_incomplete', { pointCount: 0, errorCode: 'local-track-missing' });
    throw new Error('local-track-missing');
  }
  const validation = await runInSlices(validateSessionInSteps(ride, points));
  journal('sync_validation', {
    pointCount,
    validationErrors: validation.reasons.length,
    validationWarnings: validation.warnings.length,
  });
  if (!validation.valid) {
    console.warn('[Sync] Сессия не прошла валидацию:', ride.id, validation.reasons);
  }
  const row = sessionRow(accountId, ride, new Set(points.map(timeOf)).size, validation);

  if (!mayGoOn()) return 'ended';
  if (await isDeleted(work)) return 'skipped';
  const context = await openSession(work, row);
  if (!context) return 'ended';
  journal('sync_upload', { pointCount });

  const stored = await readServerTimes(ride.id, request);
  const missing = points.filter((point) => !stored.has(timeOf(point)));
  for (let start = 0; start < missing.length; start += BATCH) {
    if (!(await sendBatch(work, missing.slice(start, start + BATCH)))) return 'ended';
  }

  work.enterStage('verifying');
  const arrived = await readServerTimes(ride.id, request);
  if (!mayGoOn()) return 'ended';
  const missingPoints = points.filter((point) => !arrived.has(timeOf(point))).length;
  if (missingPoints > 0) {
    journal('sync_incomplete', { pointCount, missingPoints });
    throw new Error('session_sync_incomplete');
  }
  if (await isDeleted(work)) return 'skipped';

  work.enterStage('finalizing');
  await writeSession(work, {
    ...row,
    ...contextColumn(context),
    finished_at: ride.finishedAt,
    status: validation.valid ? 'completed' : 'invalid',
    sync_state: 'upload_complete',
  });
  if (!mayGoOn()) return 'ended';
  await request((signal) => awardSessionXP({ profileId: accountId, sessionId: ride.id }, signal));
  if (!mayGoOn()) return 'ended';
  await request((signal) => checkAndAwardBadges(accountId, signal));
  if (!mayGoOn()) return 'ended';
  await work.complete();
  journal('sync_complete', { pointCount });
  return 'sent';
}

async function isDeleted({ accountId, ride, attempt }: TableUploadWork): Promise<boolean> {
  const deletions = await attempt.wait(() => readSessionDeletions(accountId));
  return deletions.some(({ sessionId }) => sessionId === ride.id);
}

function sessionRow(
  accountId: string,
  ride: LocalSession,
  uniqueTimes: number,
  validation: SessionValidation,
) {
  return {
    id: ride.id,
    profile_id: accountId,
    motorcycle_id: ride.motorcycleId ?? null,
    type: ride.type,
    started_at: ride.startedAt,
    finished_at: null,
    duration_sec: Math.round(ride.durationSec ?? 0),
    distance_m: Math.round(ride.distanceM ?? 0),
    elevation_gain_m: Math.round(ride.elevationGainM ?? 0),
    max_speed_kmh: ride.maxSpeedKmh,
    avg_speed_kmh: ride.avgSpeedKmh,
    status: 'recording',
    sync_expected_timestamps: uniqueTimes,
    sync_source_finished_at: ride.finishedAt,
    sync_state: 'upload_pending',
    sync_validation_codes: validation.reasonCodes,
  };
}

/** A personal ride leaves the column alone, unless the server has refused the ride's event. */
function contextColumn({ context, refused }: SentContext): {
  recording_context?: RecordingContext;
} {
  return context.kind === 'personal' && !refused ? {} : { recording_context: context };
}

interface SentContext {
  context: RecordingContext;
  refused: boolean;
}

async function writeSession(
  { request }: TableUploadWork,
  row: Record<string, unknown>,
): Promise<void> {
  const { error } = await request((signal) =>
    supabase.from('sessions').upsert(row, { onConflict: 'id' }).abortSignal(signal),
  );
  if (error) throw error;
}

/**
 * Writes the ride's row before its points. When the server no longer knows the ride's event, the
 * ride goes up as a personal one and its link is left to the link sync. Null when the run ended.
 */
async function openSession(
  work: TableUploadWork,
  row: Record<string, unknown>,
): Promise<SentContext | null> {
  const { accountId, ride, attempt, mayGoOn } = work;
  const own: SentContext = { context: uploadContext(ride.recordingContext), refused: false };
  try {
    try {
      await writeSession(work, { ...row, ...contextColumn(own) });
      return own;
    } catch (error) {
      if (!errorMessage(error).includes('recording_target_unavailable')) throw error;
    }
    const target = eventTarget(own.context);
    if (target && !(await attempt.wait(() => getEventLink(accountId, ride.id)))?.initialized) {
      await attempt.wait(() => setEventLink(accountId, ride.id, target));
    }
    if (!mayGoOn()) return null;
    const personal: SentContext = { context: PERSONAL, refused: true };
    await writeSession(work, { ...row, ...contextColumn(personal) });
    return personal;
  } catch (error) {
    console.error('[Sync] Ошибка сессии:', errorMessage(error));
    throw error;
  }
}

/** False when the run has ended meanwhile. */
async function sendBatch(work: TableUploadWork, batch: readonly TrackPoint[]): Promise<boolean> {
  const { ride, request, mayGoOn } = work;
  let rest = batch;
  for (let tries = 1; ; tries += 1) {
    if (!mayGoOn()) return false;
    const rows = rest.map((point) => pointRow(ride.id, point));
    const { error } = await request((signal) =>
      supabase.from('track_points').insert(rows).abortSignal(signal),
    );
    if (!error) return true;
    // The answer may have been lost after the server had stored all or part of the batch.
    const stored = await readServerTimes(ride.id, request);
    rest = rest.filter((point) => !stored.has(timeOf(point)));
    if (rest.length === 0) return true;
    const { errorCode } = diagnosticError(error);
    if (tries === TRIES || (errorCode !== 'network' && errorCode !== 'timeout')) throw error;
  }
}

function pointRow(sessionId: string, point: TrackPoint) {
  return {
    session_id: sessionId,
    lat: point.lat,
    lng: point.lng,
    alt: point.alt,
    speed_kmh: point.speed,
    bearing: point.bearing,
    accuracy: point.accuracy,
    recorded_at: new Date(point.timestamp).toISOString(),
    segment_start: point.segmentStart === true,
  };
}

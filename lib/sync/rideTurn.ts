/*
 * Gives one ride its turn in an upload run. The turn claims the ride's job under a fresh token,
 * tries `synchronizeUpload`, and falls back to the upload by tables when that neither publishes
 * the ride nor has to wait. Each request renews the job under the token first, so a turn that has
 * lost its lease stops before it sends more. Errors from any step meet in `takeTurn`, which
 * records them and answers `postponed`.
 */
import { errorMessage } from '@/lib/backend/errorMessage';
import { readSessionDeletions } from '@/lib/db/deletions';
import type { LocalSession } from '@/lib/db/localSession';
import { getSessionPoints } from '@/lib/db/points';
import { diagnosticError } from '@/lib/diagnostics/diagnosticError';
import { recordDiagnostic } from '@/lib/diagnostics/journal';
import { wallTime } from '@/lib/platform/clock';

import { SyncAttempt } from './syncAttempt';
import { synchronizeUpload } from './synchronizeUpload';
import { uploadByTables } from './tableUpload';
import { uploadBlockedCode, type SyncRequest } from './uploadProtocol';
import {
  claimSyncJob,
  completeSyncJob,
  failSyncJob,
  suspendSyncJob,
  updateSyncJob,
  type SyncStage,
  type UploadProof,
} from './uploadQueue';

/** What all rides of one run share. */
export interface SyncRun {
  accountId: string;
  signal: AbortSignal;
  /** False once the run has been cancelled or its account may no longer upload. */
  mayGoOn: () => boolean;
}

/** `ended` stops the whole run; the ride's job stays with its lease until that runs out. */
type TurnOutcome = 'completed' | 'postponed' | 'ended';

let turns = 0;

function newLeaseToken(): string {
  // The counter keeps two tokens of the same millisecond apart, even if the random parts were
  // equal.
  turns += 1;
  return `${wallTime()}-${turns}-${Math.random().toString(36).slice(2)}`;
}

/** Tries to bring one ride to the server. Its failure is recorded and never stops the others. */
export async function takeTurn(run: SyncRun, ride: LocalSession): Promise<TurnOutcome> {
  const { accountId, signal, mayGoOn } = run;
  const token = newLeaseToken();
  const attempt = new SyncAttempt(mayGoOn, signal);
  let claimed = false;
  try {
    claimed = await attempt.wait(() => claimSyncJob(accountId, ride.id, token, wallTime()));
    if (!claimed) return 'postponed';
    // The `await` matters: without it a failed upload would pass by the `catch`, and the attempt
    // would be disposed of while the upload still ran.
    return await upload(run, ride, token, attempt);
  } catch (error) {
    void recordDiagnostic(accountId, ride.id, 'sync_error', diagnosticError(error));
    console.error('[Sync] Ошибка:', error);
    // Without a claim the job isn't this turn's to change; another run may hold it.
    if (claimed) await recordFailure(accountId, ride.id, token, error);
    return 'postponed';
  } finally {
    attempt.dispose();
  }
}

async function upload(
  { accountId, mayGoOn }: SyncRun,
  ride: LocalSession,
  token: string,
  attempt: SyncAttempt,
): Promise<TurnOutcome> {
  const guard = () => attempt.check();
  let stage: SyncStage = 'uploading';
  const request: SyncRequest = async (step) => {
    // `stage` is read anew at each request, so after `enterStage` the next renewal already writes
    // the new stage.
    const held = await attempt.wait(() =>
      updateSyncJob(accountId, ride.id, token, stage, wallTime()),
    );
    if (!held) throw new Error('session_sync_lease_lost');
    return attempt.wait(() => step(attempt.controller.signal));
  };
  const complete = async (proof?: UploadProof): Promise<TurnOutcome> => {
    // Completion goes by the token as well: if the job is no longer held, the turn fails instead
    // of counting the ride as completed.
    const done = await attempt.wait(() => completeSyncJob(accountId, ride.id, token, guard, proof));
    if (!done) throw new Error('session_sync_lease_lost');
    return 'completed';
  };
  const loadPoints = () => attempt.wait(() => getSessionPoints(ride.id));

  if (!mayGoOn() || ride.ownerId !== accountId) return 'ended';
  const deletions = await attempt.wait(() => readSessionDeletions(accountId));
  // The rider has deleted this ride, so nothing of it is sent.
  if (deletions.some(({ sessionId }) => sessionId === ride.id)) return 'postponed';

  const outcome = await synchronizeUpload(accountId, ride, loadPoints, request, guard);
  if (outcome.kind === 'published') return complete(outcome.proof);
  if (outcome.kind === 'waiting') {
    // Waiting is no failure: the job is set aside as `waiting-server`, and the tables aren't
    // tried.
    await attempt.wait(() =>
      suspendSyncJob(accountId, ride.id, token, 'waiting-server', wallTime()),
    );
    return 'postponed';
  }

  const sent = await uploadByTables({
    accountId,
    ride,
    loadPoints,
    request,
    guard,
    attempt,
    mayGoOn,
    enterStage: (next) => {
      stage = next;
    },
    complete,
  });
  if (sent === 'ended') return 'ended';
  return sent === 'sent' ? 'completed' : 'postponed';
}

/** Also after a cancellation, so its own attempt is tied to nothing. */
async function recordFailure(
  accountId: string,
  sessionId: string,
  token: string,
  error: unknown,
): Promise<void> {
  const attempt = new SyncAttempt(() => true);
  const blocked = uploadBlockedCode(error);
  // `quota_exceeded` keeps its own code; any other error gets the one that the diagnostics derive
  // from it.
  const code =
    errorMessage(error) === 'quota_exceeded' ? 'quota_exceeded' : diagnosticError(error).errorCode;
  try {
    // An error with a blocking code sets the job aside as `blocked`, together with that code; any
    // other is noted as a failed try.
    await attempt.wait(() =>
      blocked
        ? suspendSyncJob(accountId, sessionId, token, 'blocked', wallTime(), blocked)
        : failSyncJob(accountId, sessionId, token, code, wallTime()),
    );
  } catch {
    // The lease runs out by itself.
  } finally {
    attempt.dispose();
  }
}

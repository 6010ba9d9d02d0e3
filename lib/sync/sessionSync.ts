import { supabase } from '@/lib/backend/client';
import { syncSessionDeletions } from '@/lib/db/deletionSync';
import { syncEventLinks } from '@/lib/db/eventLinkSync';
import type { LocalSession } from '@/lib/db/localSession';
import { whileRideAccess } from '@/lib/account/rideAccess';
import { getUnsyncedSessions } from '@/lib/db/sessions';
import { wallTime } from '@/lib/platform/clock';

import { reconcilePending } from './reconcilePending';
import { takeTurn, type SyncRun } from './rideTurn';
import { SyncAttempt } from './syncAttempt';
import { listDueSyncJobs, seedSyncQueue } from './uploadQueue';

interface SyncOptions {
  /** Also tries rides whose retry delay hasn't passed yet. */
  force?: boolean;
}

interface RunningSync {
  result: Promise<number>;
  controller: AbortController;
}

const running = new Map<string, RunningSync>();

/**
 * Uploads the account's finished rides, one after another, and resolves to how many of them the
 * server now has. Callers during a run share it. Never fails: what didn't go up is tried again.
 */
export function syncPendingSessions(
  accountId: string,
  { force = false }: SyncOptions = {},
): Promise<number> {
  const current = running.get(accountId);
  if (current) return current.result;
  const controller = new AbortController();
  const result = run(accountId, force, controller.signal).finally(() => {
    if (running.get(accountId)?.controller === controller) running.delete(accountId);
  });
  running.set(accountId, { result, controller });
  return result;
}

export function cancelSessionSync(accountId: string): void {
  running.get(accountId)?.controller.abort();
}

async function run(accountId: string, force: boolean, signal: AbortSignal): Promise<number> {
  const isAllowed = whileRideAccess(accountId);
  const mayGoOn = () => !signal.aborted && isAllowed();
  if (!mayGoOn()) return 0;
  const sync: SyncRun = { accountId, signal, mayGoOn };

  const due = await findDueRides(sync, force);
  if (!due) return 0;
  let completed = 0;
  for (const ride of due) {
    if (!mayGoOn()) return completed;
    const outcome = await takeTurn(sync, ride);
    if (outcome === 'ended') return completed;
    if (outcome === 'completed') completed += 1;
  }
  if (mayGoOn()) await ignoringFailure(sync, (own) => own.wait(() => syncEventLinks(accountId)));
  return completed;
}

/** An attempt of its own: when this work overruns or fails, the rest of the run isn't touched. */
async function ignoringFailure(
  { mayGoOn, signal }: SyncRun,
  work: (attempt: SyncAttempt) => Promise<unknown>,
): Promise<void> {
  const attempt = new SyncAttempt(mayGoOn, signal);
  try {
    await work(attempt);
  } catch {
    // The next run does it.
  } finally {
    attempt.dispose();
  }
}

/** Null when the server can't be reached or the account has no profile there. */
async function findDueRides(sync: SyncRun, force: boolean): Promise<LocalSession[] | null> {
  const { accountId, signal, mayGoOn } = sync;
  const attempt = new SyncAttempt(mayGoOn, signal);
  try {
    await attempt.wait(() => seedSyncQueue(accountId));
    const { error } = await attempt.wait(() =>
      supabase
        .from('profiles')
        .select('id')
        .eq('id', accountId)
        // The queue has its own delays; repeating here would only hide that there is no network.
        .retry(false)
        .abortSignal(attempt.controller.signal)
        .single(),
    );
    if (error) return null;
    // Deletions first: a ride deleted here must not come back as one that waits for its points.
    await ignoringFailure(sync, (own) => own.wait(() => syncSessionDeletions(accountId)));
    await ignoringFailure(sync, (own) => reconcilePending(accountId, own));
    const rides = await attempt.wait(() => getUnsyncedSessions(accountId));
    const jobs = await attempt.wait(() => listDueSyncJobs(accountId, wallTime(), force));
    const due = new Set(jobs.map(({ sessionId }) => sessionId));
    return rides.filter(({ id }) => due.has(id));
  } catch {
    return null;
  } finally {
    attempt.dispose();
  }
}

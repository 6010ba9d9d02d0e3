/*
 * Brings the deleted rides of one account into line with the server, in two phases that run in a
 * fixed order. Tombstones still marked unsynced are sent one by one; then the server's list is
 * read page by page, and rides not yet known as deleted are removed here. Both phases write
 * through `storeSessionDeletion` and share one guard, which fails once the time is up or the
 * access to the history has changed. `runs` holds the work under way, so that simultaneous callers
 * wait for the same promise.
 */
import { getSocialAuthEpoch } from '@/lib/account/identity';
import { asAccount } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { checkedBy } from '@/lib/account/checkedBy';
import { profileRequest } from '@/lib/account/profileRequest';
import { supabase } from '@/lib/backend/client';
import { fieldsOf, listOf } from '@/lib/backend/record';

import {
  announceSessionDeletion,
  captureHistoryAccess,
  readSessionDeletions,
  storeSessionDeletion,
} from './deletions';
import { removeCachedSession } from './historyCache';

const PAGE = 500;

const runs = new Map<string, Promise<void>>();

/**
 * Tells the server which rides were deleted here, then takes over what was deleted elsewhere.
 * Callers for the same account share a run, until the account changes.
 */
export async function syncSessionDeletions(ownerId: string): Promise<void> {
  const assertAccess = captureHistoryAccess(ownerId);
  const key = `${ownerId}:${getSocialAuthEpoch()}`;
  const running = runs.get(key);
  if (running) return running;
  const run = profileRequest(async (assertInTime) => {
    // Handed down to the storage code too, so a change of account can still stop a write inside
    // its transaction.
    const guard = () => {
      assertInTime();
      assertAccess();
    };
    // Read once, before anything is sent. The ids sent below are therefore also in the known set,
    // and the second phase skips them although the server lists them by then.
    const tombstones = await readSessionDeletions(ownerId);
    guard();
    const waiting = tombstones.filter(({ synced }) => !synced).map(({ sessionId }) => sessionId);
    if (waiting.length > 0) await sendDeletions(ownerId, waiting, guard);
    await takeDeletions(ownerId, new Set(tombstones.map(({ sessionId }) => sessionId)), guard);
  }).finally(() => {
    // Runs after a failure as well, so the next call starts afresh instead of getting the old
    // rejection.
    if (runs.get(key) === run) runs.delete(key);
  });
  runs.set(key, run);
  return run;
}

interface Deletion {
  sessionId: string;
  deletedAt: string;
}

function parseDeletion(row: unknown, problem: string): Deletion {
  const { session_id: sessionId, deleted_at: deletedAt } = fieldsOf(row);
  if (typeof sessionId !== 'string' || typeof deletedAt !== 'string') throw new Error(problem);
  return { sessionId, deletedAt };
}

async function sendDeletions(
  ownerId: string,
  sessionIds: readonly string[],
  guard: () => void,
): Promise<void> {
  const checked = checkedBy(guard);
  const options = { owner: ownerId, refusal: 'Аккаунт изменился. Откройте историю заново.' };
  // A failure ends the loop, but the rides confirmed before it are already stored as synced, so
  // the next run sends only the rest.
  for (const sessionId of sessionIds) {
    const parse = (row: unknown) => {
      const problem = 'Сервер не подтвердил удаление заезда.';
      const deletion = parseDeletion(row, problem);
      // Without this check, an answer about another ride would mark this one as confirmed.
      if (deletion.sessionId !== sessionId) throw new Error(problem);
      return deletion.deletedAt;
    };
    const command = { p_session_id: sessionId };
    const deletedAt = await checked(callBackend('delete_own_session', command, parse, options));
    await checked(storeSessionDeletion(ownerId, sessionId, deletedAt, true, guard));
  }
}

async function takeDeletions(
  ownerId: string,
  known: ReadonlySet<string>,
  guard: () => void,
): Promise<void> {
  const checked = checkedBy(guard);
  const parse = listOf((row) => parseDeletion(row, 'Некорректный ответ удаления заездов.'));
  // Both ends of a range are inclusive: 0 to 499, then 500 to 999. A page of fewer than 500 rows
  // is the last; with exactly 500 rows in total, a second, empty page ends the loop. The order by
  // id keeps the pages from overlapping.
  for (let start = 0; ; start += PAGE) {
    const page = supabase
      .from('session_deletions')
      .select('session_id,deleted_at')
      .eq('profile_id', ownerId)
      .order('session_id')
      .range(start, start + PAGE - 1)
      // Whoever wants to see rides waits for this, most of all without a network.
      .retry(false);
    const deletions = await checked(asAccount(page, parse, { owner: ownerId }));
    for (const { sessionId, deletedAt } of deletions) {
      if (known.has(sessionId)) continue;
      await checked(storeSessionDeletion(ownerId, sessionId, deletedAt, true, guard));
      await checked(removeCachedSession(ownerId, sessionId));
      // Announced ride by ride, after its data is gone, so listeners hear of it even if a later
      // one fails.
      announceSessionDeletion();
    }
    if (deletions.length < PAGE) return;
  }
}

import { getSocialAuthEpoch } from '@/lib/account/identity';
import { profileRequest } from '@/lib/account/profileRequest';
import { supabase } from '@/lib/backend/client';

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
    const guard = () => {
      assertInTime();
      assertAccess();
    };
    const tombstones = await readSessionDeletions(ownerId);
    guard();
    const waiting = tombstones.filter(({ synced }) => !synced).map(({ sessionId }) => sessionId);
    if (waiting.length > 0) await sendDeletions(ownerId, waiting, guard);
    await takeDeletions(ownerId, new Set(tombstones.map(({ sessionId }) => sessionId)), guard);
  }).finally(() => {
    if (runs.get(key) === run) runs.delete(key);
  });
  runs.set(key, run);
  return run;
}

async function sendDeletions(
  ownerId: string,
  sessionIds: readonly string[],
  guard: () => void,
): Promise<void> {
  // The procedure acts for whoever asks, so each call carries the token of this very account.
  const { data: signedIn, error: sessionError } = await supabase.auth.getSession();
  guard();
  if (sessionError) throw sessionError;
  if (signedIn.session?.user.id !== ownerId) {
    throw new Error('Аккаунт изменился. Откройте историю заново.');
  }
  const authorization = `Bearer ${signedIn.session.access_token}`;
  for (const sessionId of sessionIds) {
    guard();
    const { data, error } = await supabase
      .rpc('delete_own_session', { p_session_id: sessionId })
      .setHeader('Authorization', authorization);
    guard();
    if (error) throw error;
    const { session_id: confirmed, deleted_at: deletedAt } = (data ?? {}) as Partial<DeletionRow>;
    if (confirmed !== sessionId || typeof deletedAt !== 'string') {
      throw new Error('Сервер не подтвердил удаление заезда.');
    }
    await storeSessionDeletion(ownerId, sessionId, deletedAt, true, guard);
    guard();
  }
}

interface DeletionRow {
  session_id: unknown;
  deleted_at: unknown;
}

async function takeDeletions(
  ownerId: string,
  known: ReadonlySet<string>,
  guard: () => void,
): Promise<void> {
  for (let start = 0; ; start += PAGE) {
    const { data, error } = await supabase
      .from('session_deletions')
      .select('session_id,deleted_at')
      .eq('profile_id', ownerId)
      .order('session_id')
      .range(start, start + PAGE - 1)
      // Whoever wants to see rides waits for this, most of all without a network.
      .retry(false);
    guard();
    if (error) throw error;
    for (const { session_id: sessionId, deleted_at: deletedAt } of data as DeletionRow[]) {
      if (typeof sessionId !== 'string' || typeof deletedAt !== 'string') {
        throw new Error('Некорректный ответ удаления заездов.');
      }
      if (known.has(sessionId)) continue;
      await storeSessionDeletion(ownerId, sessionId, deletedAt, true, guard);
      guard();
      await removeCachedSession(ownerId, sessionId);
      guard();
      announceSessionDeletion();
    }
    if (data.length < PAGE) return;
  }
}

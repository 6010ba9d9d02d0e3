/*
 * Walks the account's sessions in state `upload_pending` by ascending id and hands each page to
 * the upload queue before asking for the next. The last id of a page is the cursor, so rides that
 * leave that state meanwhile don't shift the pages that follow.
 */
import { supabase } from '@/lib/backend/client';

import type { SyncAttempt } from './syncAttempt';
import { recoverServerPending } from './uploadQueue';

const PAGE = 100;

/**
 * Puts every ride back in the queue that the server still lists as incomplete, also one that this
 * device took for uploaded.
 */
export async function reconcilePending(accountId: string, attempt: SyncAttempt): Promise<void> {
  let cursor: string | null = null;
  for (;;) {
    const ids = await readPage(accountId, cursor, attempt);
    await attempt.wait(() => recoverServerPending(accountId, ids, () => attempt.check()));
    // A page that isn't full is the last: 250 rides take pages of 100, 100 and 50, while 200 take
    // a third, empty one.
    if (ids.length < PAGE) return;

    const last = ids[ids.length - 1]!;
    // The same cursor again would fetch the same page for ever.
    if (last === cursor) throw new Error('session_sync_invalid_cursor');
    cursor = last;
  }
}

async function readPage(
  accountId: string,
  cursor: string | null,
  attempt: SyncAttempt,
): Promise<string[]> {
  const { data, error } = await attempt.wait(() => {
    const rows = supabase
      .from('sessions')
      .select('id')
      .eq('profile_id', accountId)
      .eq('sync_state', 'upload_pending');
    return (cursor === null ? rows : rows.gt('id', cursor))
      .order('id')
      .limit(PAGE)
      .retry(false)
      .abortSignal(attempt.controller.signal);
  });
  if (error) throw error;
  return data.map(({ id }: { id: string }) => id);
}

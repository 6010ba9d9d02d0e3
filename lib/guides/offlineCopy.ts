import { captureAccount } from '@/lib/account/accountGuard';
import { errorMessage } from '@/lib/backend/errorMessage';
import { isRecord } from '@/lib/backend/record';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';
import { wallTime } from '@/lib/platform/clock';

import { guideError } from './guideError';

const KEPT_MS = 24 * 3_600_000;

interface Answer<Data> {
  data: Data;
  /** Why only the copy of an earlier answer is there. */
  error: string;
  /** When that copy was made. */
  stale: string;
}

/** Reads, and keeps a copy of the answer for times without a network. */
export async function readWithCopy<Data>(
  load: () => Promise<Data>,
  cacheKey?: string,
): Promise<Answer<Data>> {
  const account = captureAccount();
  const key = `guides:read:${cacheKey}`;
  try {
    const data = await load();
    if (cacheKey) await saveCache(account.accountId, key, { data, at: wallTime() }).catch(() => {});
    return { data, error: '', stale: '' };
  } catch (failure) {
    const isOffline = /network|fetch|connection|offline/i.test(errorMessage(failure));
    const kept = cacheKey && isOffline ? await readCache(account.accountId, key) : null;
    account.assertCurrent();
    if (!isRecord(kept) || typeof kept.at !== 'number' || wallTime() - kept.at >= KEPT_MS) {
      throw failure;
    }
    const stale = new Date(kept.at).toLocaleString('ru-RU');
    return { data: kept.data as Data, error: guideError(failure), stale };
  }
}

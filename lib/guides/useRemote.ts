import { captureAccount } from '@/lib/account/accountGuard';
import { errorMessage } from '@/lib/backend/errorMessage';
import { isRecord } from '@/lib/backend/record';
import { useQuery } from '@/lib/backend/useQuery';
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

export interface Remote<Data> {
  data: Data | null;
  /** In the rider's words; empty when the last read succeeded. */
  error: string;
  loading: boolean;
  refresh: () => Promise<void>;
  /** Date and time of the kept copy that is shown; empty when the data are fresh. */
  stale: string;
}

/**
 * What a guide screen reads: anew at each return to it, or only once without `onFocus`. All that
 * `load` depends on stands in `dependencies`. Answers with a `cacheKey` can be read without a network.
 */
export function useRemote<Data>(
  load: () => Promise<Data>,
  dependencies: readonly unknown[] = [],
  cacheKey?: string,
  onFocus = true,
): Remote<Data> {
  const { data, error, isLoading, isRefreshing, reload } = useQuery(
    JSON.stringify([dependencies, cacheKey]),
    () => readWithCopy(load, cacheKey),
    onFocus ? { anew: 'opening' } : { once: true },
  );
  return {
    data: error ? null : (data?.data ?? null),
    error: error ? guideError(error) : (data?.error ?? ''),
    loading: isLoading || isRefreshing,
    refresh: reload,
    stale: error ? '' : (data?.stale ?? ''),
  };
}

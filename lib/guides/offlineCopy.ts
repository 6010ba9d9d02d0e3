import { captureAccount } from '@/lib/account/accountGuard';
import { errorMessage } from '@/lib/backend/errorMessage';
import { isRecord } from '@/lib/backend/record';
import { readCache, saveCache } from '@/lib/messaging/messagesCache';
import { wallTime } from '@/lib/platform/clock';

const KEPT_MS = 24 * 3_600_000;

/** What a read without a network leaves to show. */
export interface OfflineCopy<Data> {
  data: Data;
  /** When it was the answer, for the rider to read. */
  stale: string;
}

/** Reads, and keeps a copy of the answer. Without a network the failure brings it, as its `copy`. */
export async function readWithCopy<Data>(
  load: () => Promise<Data>,
  cacheKey?: string,
): Promise<Data> {
  const account = captureAccount();
  const key = `guides:read:${cacheKey}`;
  try {
    const data = await load();
    if (cacheKey) await saveCache(account.accountId, key, { data, at: wallTime() }).catch(() => {});
    return data;
  } catch (failure) {
    const isOffline = /network|fetch|connection|offline/i.test(errorMessage(failure));
    const kept = cacheKey && isOffline ? await readCache(account.accountId, key) : null;
    account.assertCurrent();
    if (!isRecord(kept) || typeof kept.at !== 'number' || wallTime() - kept.at >= KEPT_MS) {
      throw failure;
    }
    const stale = new Date(kept.at).toLocaleString('ru-RU');
    const copy: OfflineCopy<Data> = { data: kept.data as Data, stale };
    throw Object.assign(new Error(errorMessage(failure), { cause: failure }), { copy });
  }
}

import { useQuery } from '@/lib/backend/useQuery';

import { guideError } from './guideError';
import { readWithCopy, type OfflineCopy } from './offlineCopy';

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
  const loading = isLoading || isRefreshing;
  const copy = (error as { copy?: OfflineCopy<Data> } | null)?.copy;
  return {
    data: (error ? copy?.data : data) ?? null,
    error: loading || !error ? '' : guideError(error),
    loading,
    refresh: reload,
    stale: (!loading && copy?.stale) || '',
  };
}

import { useLoaderKey } from '@/lib/backend/useLoaderKey';
import { useQuery } from '@/lib/backend/useQuery';

/**
 * One answer for a screen: read when it opens, and again at each return to it. What can't be read
 * again goes: it may be sold or hidden by now. Another source is another answer: make it with
 * `useCallback`.
 */
export function useListingQuery<Data>(owner: string, source: () => Promise<Data>) {
  const key = useLoaderKey(owner, source);
  const { data, error, isLoading, isRefreshing, reload } = useQuery(key, source);
  const loading = error ? isLoading || isRefreshing : data === undefined;
  return {
    data: error ? undefined : data,
    loading,
    failed: !!error && !loading,
    retry: () => void reload(),
  };
}

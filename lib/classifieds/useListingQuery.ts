import { useQuery } from '@/lib/backend/useQuery';

/**
 * One answer for a screen: read when it opens, and again at each return to it. What can't be read
 * again goes: it may be sold or hidden by now.
 */
export function useListingQuery<Data>(key: string, source: () => Promise<Data>) {
  const { data, error, isLoading, isRefreshing, reload } = useQuery(`classifieds ${key}`, source);
  const loading = isLoading || (!!error && isRefreshing);
  return {
    data: error ? undefined : data,
    loading,
    failed: !!error && !loading,
    retry: () => void reload(),
  };
}

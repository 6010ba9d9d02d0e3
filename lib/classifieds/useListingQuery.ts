import { useQuery } from '@/lib/backend/useQuery';

/** One answer for a screen: read when it opens, and again at each return to it. */
export function useListingQuery<Data>(key: string, source: () => Promise<Data>) {
  const { data, error, isLoading, isStale, reload } = useQuery(`classifieds ${key}`, source);
  return { data, loading: isLoading, failed: !!error && !isStale, retry: () => void reload() };
}

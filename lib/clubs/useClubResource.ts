import { useLoaderKey } from '@/lib/backend/useLoaderKey';
import { useQuery } from '@/lib/backend/useQuery';

import { clubError } from './clubErrors';

interface ClubResource<Data> {
  data: Data | null;
  /** In the rider's words; empty when there is none. */
  error: string;
  loading: boolean;
  refresh: () => Promise<void>;
}

/**
 * What a screen shows of clubs, read again every 15 s while one looks at it. A failure takes away
 * what was there: the rider may have no right to it any more. So does leaving the screen, unless
 * the data is kept. Another `load` loads something else: make it with `useCallback`.
 */
export function useClubResource<Data>(
  owner: string,
  load: (signal: AbortSignal) => Promise<Data>,
  keepData = false,
): ClubResource<Data> {
  const key = useLoaderKey(owner, load);
  const { data, error, isLoading, reload } = useQuery(key, load, {
    everyMs: 15_000,
    anew: keepData ? undefined : 'opening',
  });
  return {
    data: error || data === undefined ? null : data,
    error: error ? clubError(error) : '',
    loading: isLoading || key === null,
    refresh: reload,
  };
}

import { useRef, useState } from 'react';

import { useLoaderKey } from '@/lib/backend/useLoaderKey';
import { useQuery } from '@/lib/backend/useQuery';

type Loader<Data> = (signal: AbortSignal) => Promise<Data>;

interface RiderResource<Data> {
  /** Null while there is none; also after a failure, since nobody knows what holds then. */
  data: Data | null;
  loading: boolean;
  error: boolean;
  /**
   * Loads anew. With `merge` the data stay until the answer has joined them, and nothing happens
   * while something else is loaded.
   */
  run(loader?: Loader<Data>, merge?: (data: Data, answer: Data) => Data): Promise<void>;
}

/**
 * What riders show each other of their riding. Each return to the screen or to the app begins with
 * nothing, since it may have been closed meanwhile. Another loader loads something else: make it
 * with `useCallback`.
 */
export function useRiderResource<Data>(owner: string, loader: Loader<Data>): RiderResource<Data> {
  /** What the next reload does in place of the loader; once, since it may be a change. */
  const wanted = useRef<Loader<Data>>(null);
  const isRunning = useRef(false);
  const [isMerging, setMerging] = useState(false);
  const query = useQuery(
    useLoaderKey(owner, loader),
    (signal, isReload) => {
      const load = (isReload && wanted.current) || loader;
      wanted.current = null;
      return load(signal);
    },
    { anew: 'return' },
  );
  const loading = query.isLoading || query.isRefreshing;
  const isOver = !!query.error || (query.isRefreshing && !isMerging);
  const data = isOver || query.data === undefined ? null : query.data;

  return {
    data,
    loading,
    error: !!query.error && !loading,
    async run(load = loader, merge) {
      if (merge && (data === null || loading || isRunning.current)) return;
      isRunning.current = true;
      wanted.current =
        merge && data !== null ? async (signal) => merge(data, await load(signal)) : load;
      setMerging(!!merge);
      await query.reload();
      isRunning.current = false;
    },
  };
}

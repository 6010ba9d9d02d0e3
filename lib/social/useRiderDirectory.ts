import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

import type { RiderFilters } from './riderApi';
import { createRiderDirectory } from './riderDirectory';

type FiltersChange = RiderFilters | ((filters: RiderFilters) => RiderFilters);

/** All riders for a screen that is made anew for each account. */
export function useRiderDirectory(ownerId: string) {
  const [directory] = useState(() => createRiderDirectory(ownerId));
  const state = useStore(directory.store);
  useEffect(() => directory.start(), [directory]);
  const { refresh, loadMore, retry } = directory;
  return {
    ...state,
    setFilters(change: FiltersChange) {
      const { filters } = directory.store.getState();
      directory.setFilters(typeof change === 'function' ? change(filters) : change);
    },
    refresh,
    loadMore,
    retry,
  };
}

export type RiderDirectory = ReturnType<typeof useRiderDirectory>;

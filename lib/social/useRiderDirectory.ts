import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

import { useSocialAuthEpoch, type AccountIdentity } from '@/lib/account/identity';

import type { RiderFilters } from './riderApi';
import { createRiderDirectory } from './riderDirectory';

type FiltersChange = RiderFilters | ((filters: RiderFilters) => RiderFilters);

/** All riders, for a screen. Another account begins anew; without one there is nobody. */
export function useRiderDirectory(ownerId: AccountIdentity) {
  const key = `${useSocialAuthEpoch()} ${ownerId}`;
  const create = () => ({ key, directory: createRiderDirectory(ownerId ?? '') });
  const [held, setHeld] = useState(create);
  if (held.key !== key) setHeld(create());
  const { directory } = held;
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

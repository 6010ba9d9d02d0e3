import { useSocialAuthIdentity } from '@/lib/account/identity';
import { activeIntentFilters, mapContext, type MapIntent } from '@/lib/map/mapIntent';
import { useRideSearches } from '@/lib/social/useRideSearches';

import type { MapSource } from './mapSource';

/** Loaded whatever the rider looks at: the own search stays in sight. */
export function useRideSearchSource(intent: MapIntent): MapSource {
  const ownerId = useSocialAuthIdentity();
  const { rows: searches, loading, error, load } = useRideSearches();
  const isWanted =
    mapContext(intent) === 'people' && activeIntentFilters(intent).people !== 'rider';
  return {
    data: { searches, ownerId },
    loading: isWanted && loading,
    error: (isWanted && error) || null,
    reload() {
      if (isWanted) void load();
    },
  };
}

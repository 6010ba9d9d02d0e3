import { useEffect, useState, useSyncExternalStore } from 'react';

import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import { socialReadError } from '@/lib/events/socialError';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after } from '@/lib/platform/clock';
import { serverTime } from '@/lib/time/serverTime';

import { activeRideSearch, listRideSearches, type ListedRideSearch } from './rideSearches';

const POLL_MS = 15_000;
const NOBODY: ListedRideSearch[] = [];

/** Who looks for company now, for a map. A search leaves it in the moment in which it ends. */
export function useRideSearches() {
  const identity = useSocialAuthIdentity() ?? null;
  const activity = useSyncExternalStore(subscribeAppActivity, getAppActivity, getAppActivity);
  // Whoever comes back to the app begins with nothing: much may have ended meanwhile.
  const { data, error, isLoading, reload } = useQuery(
    activity === 'active' ? identity : null,
    (signal) => listRideSearches({ signal }),
    { everyMs: POLL_MS },
  );
  const [now, setNow] = useState(serverTime);
  const listed = error ? NOBODY : (data ?? NOBODY);
  const rows = listed.filter((search) => activeRideSearch(search, now));

  const nextEnd = Math.min(...rows.map((search) => Date.parse(search.expires_at)));
  useEffect(() => {
    if (nextEnd === Infinity) return undefined;
    return after(Math.max(0, nextEnd - serverTime()), () => setNow(serverTime()));
  }, [nextEnd]);

  return { rows, loading: isLoading, error: error ? socialReadError(error) : '', load: reload };
}

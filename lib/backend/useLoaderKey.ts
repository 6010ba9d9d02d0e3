import { useState } from 'react';

import { useSocialAuthIdentity } from '@/lib/account/identity';

/**
 * The key under which `useQuery` reads what `load` loads for one account. Another function loads
 * something else: make it with `useCallback`. For another account than the current one there is
 * nothing to read.
 */
export function useLoaderKey(owner: string, load: unknown): string | null {
  const isCurrent = useSocialAuthIdentity() === owner;
  const [latest, setLatest] = useState({ load, number: 0 });
  if (latest.load !== load) setLatest({ load, number: latest.number + 1 });
  return isCurrent ? `${owner} ${latest.number}` : null;
}

import { useEffect, useState } from 'react';

import { subscribeSessionDeletions } from '@/lib/db/deletions';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';
import { useIsSeen } from '@/lib/platform/useIsSeen';
import { createProfileRefresh, type ProfileActivity } from '@/lib/profile/profileRefresh';
import { useNow } from '@/lib/time/useNow';

/**
 * Reads the profile anew whenever the rider begins to look at it, when the network returns, with each
 * new day, since it counts weeks, and after each deletion of a ride.
 */
export function useProfileRefresh(
  ownerId: string,
): ProfileActivity & { refresh: () => Promise<void> } {
  const [shown, setShown] = useState<ProfileActivity>({
    activity: null,
    loading: true,
    error: '',
  });
  const [page] = useState(() => createProfileRefresh(ownerId, setShown));
  const isSeen = useIsSeen();
  const today = useNow('day');
  useEffect(() => {
    if (!isSeen) return undefined;
    void page.refresh();
    return subscribeNetworkReturn(() => void page.restart(), page.hasFailed);
  }, [page, isSeen, today]);
  useEffect(() => subscribeSessionDeletions(() => void page.restart()), [page]);
  useEffect(() => page.stop, [page]);
  return { ...shown, refresh: page.refresh };
}

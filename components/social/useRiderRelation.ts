import { useState } from 'react';

import { useOneAtATime } from '@/components/ui/useOneAtATime';
import { whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import {
  changeShownConnection,
  connectionError,
  getConnection,
  isChangeRefused,
  type ConnectionAction,
  type ConnectionState,
} from '@/lib/social/connections';
import { useRidersStore } from '@/lib/social/ridersStore';

export interface Relation {
  /** Undefined while it isn't known. */
  state: ConnectionState | undefined;
  isLoading: boolean;
  /** Why it isn't known, or what a change of it has met. */
  error: string;
  reload: () => void;
  /** Makes the change again that has failed. Null when there is none, or only a look can help. */
  repeat: (() => void) | null;
  /** The change under way: one at a time. */
  running: ConnectionAction | null;
  change: (action: ConnectionAction) => void;
}

/** How the account stands to one rider. What a change answers is shown at once. */
export function useRiderRelation(peer: string | null): Relation {
  const query = useQuery(peer, (signal) => getConnection(peer ?? '', { signal }), {
    anew: 'opening',
  });
  const { run } = useOneAtATime();
  const [running, setRunning] = useState<ConnectionAction | null>(null);
  const [failure, setFailure] = useState<{ text: string; repeat: Relation['repeat'] } | null>(null);
  // The page begins anew at each opening.
  if (failure && !query.data) setFailure(null);

  const change = async (action: ConnectionAction) => {
    const owner = getSocialAuthIdentity();
    if (!peer || !owner) return;
    const isSameAccount = whileAccount(owner);
    setRunning(action);
    setFailure(null);
    try {
      const isFriend = query.data?.friendship === 'accepted';
      const state = await changeShownConnection(peer, action, isFriend);
      query.replace(state);
      const riders = useRidersStore.getState();
      if (isSameAccount() && riders.ownerId === owner) riders.setFollowing(peer, state.following);
    } catch (error) {
      if (!isSameAccount()) return;
      // It goes by what the rider saw at first: a friendship that has come since stays.
      const repeat = isChangeRefused(error) ? null : () => void run(() => change(action));
      setFailure({ text: connectionError(error), repeat });
    } finally {
      setRunning(null);
    }
  };
  return {
    state: query.data,
    isLoading: query.isLoading,
    error: failure?.text ?? (query.error ? connectionError(query.error) : ''),
    reload() {
      setFailure(null);
      void query.reload();
    },
    repeat: failure?.repeat ?? null,
    running,
    change: (action) => void run(() => change(action)),
  };
}

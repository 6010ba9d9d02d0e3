import { useRef, useState } from 'react';

import { whileAccount } from '@/lib/account/accountGuard';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { useQuery } from '@/lib/backend/useQuery';
import { prolongTap } from '@/lib/platform/taps';

import {
  changeShownConnection,
  connectionError,
  isChangeRefused,
  listConnections,
  type ConnectionAction,
  type ConnectionRow,
} from './connections';

const POLL_MS = 15_000;
const NONE: ConnectionRow[] = [];

interface Work {
  owner: string;
  peer: string;
}

/**
 * The account's friends, requests and blocks, for a screen that shows and changes them. Without an
 * owner, or for another one than the current account, there is nothing.
 */
export function useConnections(owner: string) {
  const isCurrent = useSocialAuthIdentity() === owner;
  const query = useQuery(
    isCurrent && owner ? owner : null,
    (signal) => listConnections({ signal }),
    { everyMs: POLL_MS },
  );
  const rows = query.data ?? NONE;

  /** Known at once, unlike the state: two presses may come in one moment. */
  const running = useRef(new Set<string>());
  const [works, setWorks] = useState<Work[]>([]);
  const [refreshing, setRefreshing] = useState(false);
  const [failure, setFailure] = useState<{ text: string; repeat(): Promise<void> } | null>(null);
  const [lastRows, setLastRows] = useState(rows);
  if (rows !== lastRows) {
    // What an action has said is over with the next list.
    setLastRows(rows);
    setFailure(null);
  }

  const busyPeers = works.filter((work) => work.owner === owner).map(({ peer }) => peer);

  const connections = {
    rows,
    error: failure?.text ?? (query.error ? connectionError(query.error) : ''),
    loading: query.isLoading,
    refreshing: refreshing && query.isRefreshing,
    busyPeers,
    busy: busyPeers.length > 0,

    /** For the rider who asks for it: shows that it runs. */
    async refresh(): Promise<void> {
      setRefreshing(true);
      await query.reload();
      setRefreshing(false);
    },

    /** Does again what `error` tells of: an action, or the read. */
    retry: (): Promise<void> => (failure?.repeat ?? connections.refresh)(),

    /** One action at a time for each rider; a second one meanwhile does nothing. */
    async change(peer: string, action: ConnectionAction): Promise<void> {
      const key = `${owner} ${peer}`;
      if (!isCurrent || running.current.has(key)) return;
      const isSameAccount = whileAccount(owner);
      const work = { owner, peer };
      const endTap = prolongTap();
      running.current.add(key);
      setWorks((all) => [...all, work]);
      setFailure(null);
      try {
        const isFriend = rows.some((row) => row.peer === peer && row.status === 'accepted');
        await changeShownConnection(peer, action, isFriend);
        await query.reload();
      } catch (error) {
        if (!isSameAccount()) return;
        // It goes by the list that the rider saw at first.
        const repeat = isChangeRefused(error)
          ? connections.refresh
          : () => connections.change(peer, action);
        setFailure({ text: connectionError(error), repeat });
      } finally {
        running.current.delete(key);
        endTap();
        setWorks((all) => all.filter((one) => one !== work));
      }
    },
  };
  return connections;
}

export type Connections = ReturnType<typeof useConnections>;

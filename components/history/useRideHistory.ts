import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';

import { whileAccount } from '@/lib/account/accountGuard';
import { useSocialAuthIdentity } from '@/lib/account/identity';
import { subscribeSessionDeletions } from '@/lib/db/deletions';
import {
  getMergedSessionHistory,
  SESSION_HISTORY_PAGE_SIZE,
  type HistoryPage,
} from '@/lib/history/sessionHistory';
import { subscribeNetworkReturn } from '@/lib/platform/networkReturn';

interface Shown extends HistoryPage {
  ownerId: string;
}

interface RideHistory {
  /** Null until the first rides are known. */
  page: HistoryPage | null;
  /** What is being read: the shown rides anew, or more of them. */
  loading: 'again' | 'more' | null;
  failed: boolean;
  reload: () => void;
  loadMore: () => void;
}

/** The rides of the account, read anew at each visit and after each deletion. */
export function useRideHistory(): RideHistory {
  const identity = useSocialAuthIdentity();
  const [shown, setShown] = useState<Shown | null>(null);
  const [loading, setLoading] = useState<RideHistory['loading']>(null);
  const [failed, setFailed] = useState(false);
  /** The latest load is the only one that counts. */
  const latest = useRef(0);
  const limit = useRef(SESSION_HISTORY_PAGE_SIZE);
  /** The server's rides could not be had. */
  const isIncomplete = useRef(false);

  const load = useCallback(
    async (nextLimit: number) => {
      latest.current += 1;
      const own = latest.current;
      const isLatest = () => own === latest.current;
      if (!identity) {
        setShown(null);
        setLoading(null);
        return;
      }
      const isSameAccount = whileAccount(identity);
      const isCurrent = () => isLatest() && isSameAccount();
      const stopWhenOvertaken = () => {
        if (!isLatest()) throw new Error('history_load_overtaken');
      };
      setLoading(nextLimit > limit.current ? 'more' : 'again');
      setFailed(false);
      isIncomplete.current = false;
      try {
        const page = await getMergedSessionHistory(
          identity,
          nextLimit,
          stopWhenOvertaken,
          // The server is still being asked, so nobody can say yet that it is out of reach.
          (saved) =>
            setShown((before) => before ?? { ownerId: identity, ...saved, offline: false }),
        );
        if (!isCurrent()) return;
        limit.current = nextLimit;
        isIncomplete.current = page.offline;
        setShown((before) => ({ ownerId: identity, ...keepRides(before, page) }));
      } catch {
        if (!isCurrent()) return;
        isIncomplete.current = true;
        setFailed(true);
      } finally {
        if (isLatest()) setLoading(null);
      }
    },
    [identity],
  );

  useFocusEffect(
    useCallback(() => {
      setShown(null);
      limit.current = SESSION_HISTORY_PAGE_SIZE;
      void load(limit.current);
      const stopListening = subscribeNetworkReturn(
        () => void load(limit.current),
        () => isIncomplete.current,
      );
      return () => {
        stopListening();
        latest.current += 1;
      };
    }, [load]),
  );
  useEffect(() => subscribeSessionDeletions(() => void load(limit.current)), [load]);

  return {
    page: shown?.ownerId === identity ? shown : null,
    loading,
    failed,
    reload: () => void load(limit.current),
    loadMore: () => void load(limit.current + SESSION_HISTORY_PAGE_SIZE),
  };
}

/** The same rides again are no reason to draw the list anew. */
function keepRides(before: HistoryPage | null, page: HistoryPage): HistoryPage {
  const isSame = before && JSON.stringify(before.sessions) === JSON.stringify(page.sessions);
  return isSame ? { ...page, sessions: before.sessions } : page;
}

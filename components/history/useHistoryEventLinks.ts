import { useEffect, useState } from 'react';

import { captureAccount } from '@/lib/account/accountGuard';
import { getSocialAuthEpoch, useSocialAuthIdentity } from '@/lib/account/identity';
import { listEventLinks, useEventLinks, type EventLink } from '@/lib/db/eventLinks';
import type { HistoryEntry } from '@/lib/history/sessionHistory';

type Links = ReadonlyMap<string, EventLink>;

const NO_LINKS: Links = new Map();

/** The events and races of the listed rides, by the rides' ids. */
export function useHistoryEventLinks(sessions: readonly HistoryEntry[]): Links {
  const identity = useSocialAuthIdentity();
  const epoch = getSocialAuthEpoch();
  const version = useEventLinks((state) => state.version);
  const [read, setRead] = useState({ epoch, links: NO_LINKS });

  useEffect(() => {
    if (!identity || sessions.length === 0) return;
    const account = captureAccount(identity);
    let isLatest = true;
    void listEventLinks(identity)
      // The list shows its rides without them then.
      .catch(() => NO_LINKS)
      .then((links) => {
        if (isLatest && account.isCurrent()) setRead({ epoch, links });
      });
    return () => {
      isLatest = false;
    };
  }, [identity, epoch, sessions, version]);

  // A longer list keeps the links of the shorter one until its own are read.
  return read.epoch === epoch ? read.links : NO_LINKS;
}

import { useEffect, useState } from 'react';

import {
  getEventLink,
  refreshEventLinks,
  useEventLinks,
  type EventLink,
} from '@/lib/db/eventLinks';

/** What a ride of the account is linked to, as this device knows it; null until it is read. */
export function useEventLink(ownerId: string, sessionId: string): EventLink | null {
  const version = useEventLinks((state) => state.version);
  const key = `${ownerId}:${sessionId}`;
  const [read, setRead] = useState<{ key: string; link: EventLink | null }>();
  useEffect(() => {
    // Without the network the device's own copy has to do.
    refreshEventLinks(ownerId, [sessionId]).catch(() => {});
  }, [ownerId, sessionId]);
  useEffect(() => {
    let isWanted = true;
    getEventLink(ownerId, sessionId)
      .then((link) => {
        if (isWanted) setRead({ key, link });
      })
      .catch(() => {});
    return () => {
      isWanted = false;
    };
  }, [ownerId, sessionId, key, version]);
  return read?.key === key ? read.link : null;
}

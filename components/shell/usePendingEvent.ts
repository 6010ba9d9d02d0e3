import { useEffect, useState } from 'react';

import { eventIdFromUrl } from '@/lib/events/eventUrl';
import {
  hydratePendingEventId,
  savePendingEventId,
  subscribePendingEvent,
} from '@/lib/events/pendingEvent';
import { getLaunchUrl, subscribeIncomingUrls } from '@/lib/platform/links';

async function saveEventOf(url: string | null): Promise<void> {
  const eventId = url === null ? null : eventIdFromUrl(url);
  if (eventId) await savePendingEventId(eventId);
}

/**
 * The event that links and pushes want opened. `hydrated` turns true once the stored one and the
 * link that started the app have been looked at, with or without success.
 */
export function usePendingEvent(): { pendingEvent: string | null; hydrated: boolean } {
  const [pendingEvent, setPendingEvent] = useState<string | null>(null);
  const [hydrated, setHydrated] = useState(false);

  useEffect(() => {
    let mounted = true;
    const unsubscribe = subscribePendingEvent(setPendingEvent);
    const stopListening = subscribeIncomingUrls((url) => void saveEventOf(url).catch(() => {}));
    const hydrate = async () => {
      const stored = await hydratePendingEventId();
      if (mounted) setPendingEvent(stored);
      await saveEventOf(await getLaunchUrl());
    };
    hydrate()
      .catch(() => {})
      .finally(() => {
        if (mounted) setHydrated(true);
      });
    return () => {
      mounted = false;
      unsubscribe();
      stopListening();
    };
  }, []);

  return { pendingEvent, hydrated };
}

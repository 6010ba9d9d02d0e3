import {
  getSocialAuthIdentity,
  useSocialAuthIdentity,
  type AccountIdentity,
} from '@/lib/account/identity';
import { createScopedQueryCache } from '@/lib/backend/queries';
import { useQuery } from '@/lib/backend/useQuery';
import { wallTime } from '@/lib/platform/clock';
import { serverTime } from '@/lib/time/serverTime';

import type { SocialEvent } from './event';
import { getMyEventIds, type MyEventIds } from './eventBookmarks';
import { seedEventCards } from './eventCards';
import { eventsInScope, filterEvents, useEventFilters } from './eventList';
import { readCurrent } from './eventRevision';
import { listEvents } from './eventReads';
import { socialReadError } from './socialError';

interface EventList extends MyEventIds {
  events: SocialEvent[];
  askedAt: number;
}

const NOTHING: EventList = { events: [], saved: [], going: [], askedAt: 0 };
const cache = createScopedQueryCache<EventList>(30_000);

async function readEventList(signal: AbortSignal): Promise<EventList> {
  const account = getSocialAuthIdentity();
  const askedAt = wallTime();
  const [events, own] = await Promise.all([
    listEvents(signal),
    account ? getMyEventIds(account, signal) : NOTHING,
  ]);
  return { events, saved: own.saved, going: own.going, askedAt };
}

interface EventQuery {
  /** The events that `useEventFilters` asks for, and the same on all days. */
  readonly events: readonly SocialEvent[];
  readonly base: readonly SocialEvent[];
  /** All that the rider may see, past and cancelled ones as well; the earliest first. */
  allEvents: readonly SocialEvent[];
  /** Ids of events; empty for whoever isn't signed in. */
  saved: readonly string[];
  going: readonly string[];
  loading: boolean;
  /** In the rider's words; empty when all is well. The list may be there all the same. */
  error: string;
  load: () => Promise<void>;
  identity: AccountIdentity;
}

/** Riders' events, kept fresh while the screen is seen. */
export function useEventQuery(): EventQuery {
  const identity = useSocialAuthIdentity();
  const query = useQuery(
    'events',
    async (signal, isReload) => {
      const list = await readCurrent(cache, ['list'], readEventList, { signal, force: isReload });
      seedEventCards(list.events, list.askedAt);
      return list;
    },
    { everyMs: 60_000 },
  );
  const list = query.data ?? NOTHING;
  const { events, saved, going } = list;
  const { filters, scope } = useEventFilters();
  return {
    // Only for who reads them: the rest of the app has filters of its own.
    get events() {
      return filterEvents(eventsInScope(list, scope, identity), filters, serverTime());
    },
    get base() {
      const ofAnyDay = { ...filters, day: undefined };
      return filterEvents(eventsInScope(list, scope, identity), ofAnyDay, serverTime());
    },
    allEvents: events,
    saved,
    going,
    loading: query.isLoading || query.isRefreshing,
    error: query.error ? socialReadError(query.error) : '',
    load: query.reload,
    identity,
  };
}

import { checkedBy, type Checked } from '@/lib/account/checkedBy';
import { captureRideAccess } from '@/lib/account/rideAccess';
import { excludeDeletedSessions } from '@/lib/db/deletions';
import { syncSessionDeletions } from '@/lib/db/deletionSync';
import { refreshEventLinks } from '@/lib/db/eventLinks';
import {
  hasCachedSessionHistory,
  readCachedSessionHistory,
  saveCachedSessionHistory,
  type CachedSession,
} from '@/lib/db/historyCache';
import { getRecentLocalSessions } from '@/lib/db/sessions';

import { HISTORY_ACCESS_REVOKED, optional, waitAtMost } from './historyAccess';
import { readServerRides, type HistoryEntry } from './serverRides';

export type { HistoryEntry } from './serverRides';

export const SESSION_HISTORY_PAGE_SIZE = 20;

export interface HistoryPage {
  /** Newest first. */
  sessions: HistoryEntry[];
  hasMore: boolean;
  /** The server couldn't be asked: these are the rides that the phone knows of. */
  offline: boolean;
}

/** Both newest first by start, then by id, as the server orders them. */
function compareRides(a: HistoryEntry, b: HistoryEntry): number {
  const [one, other] = a.startedAt === b.startedAt ? [a.id, b.id] : [a.startedAt, b.startedAt];
  if (one === other) return 0;
  return one < other ? 1 : -1;
}

/** A ride that is on both sides is told as the phone knows it. */
function mergeSessions(
  known: readonly CachedSession[],
  local: readonly HistoryEntry[],
): HistoryEntry[] {
  const rides = new Map(
    known.map((ride) => [ride.id, { ...ride, startPoint: ride.startPoint ?? null }]),
  );
  for (const ride of local) {
    const startPoint = ride.startPoint ?? rides.get(ride.id)?.startPoint ?? null;
    rides.set(ride.id, { ...ride, startPoint });
  }
  return [...rides.values()].sort(compareRides);
}

/** How long rides wait to hear what other devices have deleted, and which events they belong to. */
const PATIENCE_MS = 5000;

/**
 * The account's newest finished rides, from this phone and from the server, without the deleted
 * ones. Every call starts at the newest ride; ask with a larger limit for more.
 *
 * `guard` throws to end the read before it writes anything. `onSaved` hears at once of the rides
 * that the phone knows of, when there are any.
 */
export async function getMergedSessionHistory(
  accountId: string,
  limit: number = SESSION_HISTORY_PAGE_SIZE,
  guard: () => void = () => {},
  onSaved?: (page: HistoryPage) => void,
): Promise<HistoryPage> {
  guard();
  const checked = checkedBy(guard, captureRideAccess(accountId, HISTORY_ACCESS_REVOKED));
  const readLocal = () => checked(getRecentLocalSessions(limit + 1, accountId));
  if (onSaved) {
    const saved = await readSaved(accountId, limit, await readLocal(), checked);
    if (saved.sessions.length > 0) onSaved(saved);
  }
  await checked(optional(waitAtMost(PATIENCE_MS, syncSessionDeletions(accountId))));
  const local = await readLocal();
  try {
    return await readOnline(accountId, limit, local, checked);
  } catch (failure) {
    guard();
    // An empty list that was stored is an answer as well: this rider has no rides yet.
    const isKnown = local.length > 0 || (await checked(hasCachedSessionHistory(accountId)));
    if (!isKnown) throw failure;
    return readSaved(accountId, limit, local, checked);
  }
}

async function readOnline(
  accountId: string,
  limit: number,
  local: readonly HistoryEntry[],
  checked: Checked,
): Promise<HistoryPage> {
  const pageSize = limit + 1;
  const server: HistoryEntry[] = [];
  let merged: HistoryEntry[];
  let isFull: boolean;
  do {
    // Deleted rides can leave too few of a page: the next ones then fill the list up.
    const page = await readServerRides(accountId, server.length, pageSize, checked);
    server.push(...page);
    merged = await checked(excludeDeletedSessions(accountId, mergeSessions(server, local)));
    isFull = page.length === pageSize;
  } while (isFull && merged.length <= limit);

  const rides = merged.slice(0, limit);
  const ids = rides.map(({ id }) => id);
  await checked(optional(waitAtMost(PATIENCE_MS, refreshEventLinks(accountId, ids))));
  await checked(saveCachedSessionHistory(accountId, rides));
  return {
    sessions: await checked(excludeDeletedSessions(accountId, rides)),
    hasMore: isFull || merged.length > limit,
    offline: false,
  };
}

async function readSaved(
  accountId: string,
  limit: number,
  local: readonly HistoryEntry[],
  checked: Checked,
): Promise<HistoryPage> {
  const cached = await checked(readCachedSessionHistory(accountId));
  const rides = await checked(excludeDeletedSessions(accountId, mergeSessions(cached, local)));
  return {
    sessions: rides.slice(0, limit),
    hasMore: cached.length >= limit || rides.length > limit,
    offline: true,
  };
}

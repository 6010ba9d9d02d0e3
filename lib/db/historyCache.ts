import { isRecord } from '@/lib/backend/record';
import type { GeoPoint } from '@/lib/geo/coordinate';
import { keyValue } from '@/lib/platform/keyValue';
import type { TrackPoint } from '@/lib/track/trackPoint';

import type { LocalSession } from './localSession';

/*
 * What ride history shows without a network: the last list and the rides that were opened. The
 * keys hold the account's id, by which the purge of an account finds them. A cache never fails
 * its caller: what can't be read counts as absent.
 */

export interface CachedSession extends LocalSession {
  startPoint?: GeoPoint | null;
}

export interface SessionDetails {
  session: LocalSession;
  points: TrackPoint[];
  /** Whatever else the ride's page keeps with them. */
  [field: string]: unknown;
}

interface CachedSessionDetails extends SessionDetails {
  source: 'cache';
}

const keyOf = (accountId: string, part: string) => `session-history-v2:${accountId}:${part}`;
const LIST = 'history';

function isSessionOf(accountId: string, value: unknown): value is CachedSession {
  return (
    isRecord(value) &&
    typeof value.id === 'string' &&
    value.id !== '' &&
    value.ownerId === accountId &&
    typeof value.startedAt === 'string' &&
    (value.type === 'free' || value.type === 'enduro')
  );
}

async function readJson(key: string): Promise<unknown> {
  try {
    return JSON.parse((await keyValue.getItem(key)) ?? 'null');
  } catch {
    return null;
  }
}

export async function readCachedSessionHistory(accountId: string): Promise<CachedSession[]> {
  const list = await readJson(keyOf(accountId, LIST));
  return Array.isArray(list) ? list.filter((ride) => isSessionOf(accountId, ride)) : [];
}

export async function saveCachedSessionHistory(
  accountId: string,
  rides: readonly CachedSession[],
): Promise<void> {
  const own = rides.filter((ride) => isSessionOf(accountId, ride));
  await keyValue.setItem(keyOf(accountId, LIST), JSON.stringify(own)).catch(() => undefined);
}

/** True also for an empty list: history was loaded once and had no rides. */
export async function hasCachedSessionHistory(accountId: string): Promise<boolean> {
  return Array.isArray(await readJson(keyOf(accountId, LIST)));
}

export async function readCachedSessionDetails(
  accountId: string,
  sessionId: string,
): Promise<CachedSessionDetails | null> {
  const details = await readJson(keyOf(accountId, sessionId));
  const valid =
    isRecord(details) && isSessionOf(accountId, details.session) && Array.isArray(details.points);
  return valid ? (details as CachedSessionDetails) : null;
}

export async function saveCachedSessionDetails(
  accountId: string,
  details: SessionDetails,
): Promise<void> {
  const text = JSON.stringify({ ...details, source: 'cache' });
  await keyValue.setItem(keyOf(accountId, details.session.id), text).catch(() => undefined);
}

export async function removeCachedSession(accountId: string, sessionId: string): Promise<void> {
  try {
    await keyValue.removeItem(keyOf(accountId, sessionId));
  } catch {
    return;
  }
  const rides = await readCachedSessionHistory(accountId);
  await saveCachedSessionHistory(
    accountId,
    rides.filter(({ id }) => id !== sessionId),
  );
}

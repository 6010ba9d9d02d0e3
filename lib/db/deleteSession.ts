import { refreshExploration } from '@/lib/exploration/exploration';
import { wallTime } from '@/lib/platform/clock';

import { announceSessionDeletion, captureHistoryAccess, storeSessionDeletion } from './deletions';
import { syncSessionDeletions } from './deletionSync';
import { removeCachedSession } from './historyCache';
import type { LocalSession } from './localSession';

/**
 * Deletes a finished ride of the signed-in rider. It is gone from this device when the call
 * resolves; the server hears of it as soon as there is a network.
 */
export async function deletePersonalSession(
  ride: Pick<LocalSession, 'id' | 'ownerId' | 'finishedAt' | 'type'>,
): Promise<void> {
  const { id, ownerId, finishedAt, type } = ride;
  if (!ownerId || !finishedAt || (type !== 'free' && type !== 'enduro')) {
    throw new Error('Сначала завершите запись заезда.');
  }
  const guard = captureHistoryAccess(ownerId);
  await storeSessionDeletion(ownerId, id, new Date(wallTime()).toISOString(), false, guard);
  guard();
  void removeCachedSession(ownerId, id);
  announceSessionDeletion();
  syncSessionDeletions(ownerId).then(announceSessionDeletion, () => undefined);
  refreshExploredAreas(guard).catch(() => undefined);
}

/** Twice, since a refresh that is already under way may have read the ride before it went. */
async function refreshExploredAreas(guard: () => void): Promise<void> {
  guard();
  await refreshExploration();
  guard();
  await refreshExploration();
}

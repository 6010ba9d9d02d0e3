import { checkedBy } from '@/lib/account/checkedBy';
import { captureRideAccess } from '@/lib/account/rideAccess';
import { isUuid } from '@/lib/backend/uuid';
import { excludeDeletedSessions } from '@/lib/db/deletions';
import { syncSessionDeletions } from '@/lib/db/deletionSync';
import {
  readCachedSessionDetails,
  removeCachedSession,
  saveCachedSessionDetails,
} from '@/lib/db/historyCache';
import type { LocalSession } from '@/lib/db/localSession';
import { getSessionPoints } from '@/lib/db/points';
import { getLocalSession } from '@/lib/db/sessions';
import type { TrackPoint } from '@/lib/track/trackPoint';

import { HISTORY_ACCESS_REVOKED, optional, waitAtMost } from './historyAccess';
import { readServerRide } from './serverRides';

export { GPS_POINTS_PAGE_SIZE } from './serverRides';

/** How long a ride waits to hear whether another device has deleted it. */
const PATIENCE_MS = 3000;

export interface SessionDetails {
  session: LocalSession;
  /** The whole track in time order. */
  points: TrackPoint[];
  source: 'local' | 'server' | 'cache';
}

/**
 * One ride of the account with its track: from this phone without any request when it has the
 * track, else from the server, else as it was last seen. Null when the ride is deleted or unknown.
 */
export async function getSessionDetails(
  accountId: string,
  rideId: string,
): Promise<SessionDetails | null> {
  const checked = checkedBy(captureRideAccess(accountId, HISTORY_ACCESS_REVOKED));
  /** Another device can delete the ride at any moment, so every wait is followed by this. */
  const isDeleted = async () =>
    (await checked(excludeDeletedSessions(accountId, [{ id: rideId }]))).length === 0;

  const deletions = optional(waitAtMost(PATIENCE_MS, syncSessionDeletions(accountId)));
  const found = await checked(getLocalSession(rideId));
  const local = found?.ownerId === accountId ? found : null;
  // A broken link: the server would only refuse the question.
  if (!local && !isUuid(rideId)) return null;
  // No other device knows a ride that was never uploaded: it shows at once, network or not.
  if (!local || local.synced) await checked(deletions);
  if (await isDeleted()) return null;
  if (local) {
    const points = await checked(getSessionPoints(rideId));
    if (await isDeleted()) return null;
    if (points.length > 0 || !local.synced) return { session: local, points, source: 'local' };
  }

  try {
    const ride = await readServerRide(accountId, rideId, checked);
    if (await isDeleted()) return null;
    if (!ride) return null;
    await checked(saveCachedSessionDetails(accountId, ride));
    if (await isDeleted()) {
      // The deletion came before there was a copy to remove.
      await removeCachedSession(accountId, rideId);
      return null;
    }
    return { ...ride, source: 'server' };
  } catch (failure) {
    if (await isDeleted()) return null;
    const cached = await checked(readCachedSessionDetails(accountId, rideId));
    if (await isDeleted()) return null;
    if (cached) return cached;
    if (!local) throw failure;
    const points = await checked(getSessionPoints(rideId));
    if (await isDeleted()) return null;
    return { session: local, points, source: 'local' };
  }
}

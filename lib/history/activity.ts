import { checkedBy, type Checked } from '@/lib/account/checkedBy';
import { profileRequest } from '@/lib/account/profileRequest';
import { captureRideAccess } from '@/lib/account/rideAccess';
import { fieldsOf } from '@/lib/backend/record';
import { excludeDeletedSessions } from '@/lib/db/deletions';
import type { LocalSession } from '@/lib/db/localSession';
import { getRecentLocalSessions } from '@/lib/db/sessions';
import { wallTime } from '@/lib/platform/clock';
import { keyValue } from '@/lib/platform/keyValue';
import { serverTime } from '@/lib/time/serverTime';

import { optional } from './historyAccess';
import { readRows, selectFinishedRides, toLocalSession } from './serverRides';

/** What a ride adds to a rider's totals. */
export type ActivityRide = Pick<
  LocalSession,
  'id' | 'ownerId' | 'startedAt' | 'finishedAt' | 'durationSec' | 'distanceM'
>;

export interface Activity {
  rides: ActivityRide[];
  /** The server hasn't answered: the rides are those of this phone and of the last answer. */
  offline: boolean;
  /** ISO-8601 time of the last complete answer of the server. */
  updatedAt: string | null;
}

interface ServerRides {
  rides: ActivityRide[];
  updatedAt: string | null;
}

const ACCESS_REVOKED = 'activity_access_revoked';
const PAGE = 500;
const EVERY_RIDE = 2_147_483_647;

const cacheKey = (ownerId: string) => `profile-activity-v2:${ownerId}`;

/**
 * Reads all rides of the account. `onActivity` hears of what is saved before the server answers,
 * then of the answer. A silent server is no failure: the rides of this phone are the result then.
 */
export async function loadActivity(
  ownerId: string,
  onActivity: (activity: Activity) => void = () => {},
): Promise<Activity> {
  const assertAccess = captureRideAccess(ownerId, ACCESS_REVOKED);
  let latest = null as Activity | null;
  try {
    return await profileRequest(async (guard) => {
      const checked = checkedBy(guard, assertAccess);
      const phoneRides = await checked(getRecentLocalSessions(EVERY_RIDE, ownerId));
      const activityOf = async ({ rides, updatedAt }: ServerRides, offline: boolean) => {
        const merged = mergeActivity(ownerId, rides, phoneRides, wallTime()).map(endedByNow);
        const visible = await checked(excludeDeletedSessions(ownerId, merged));
        return { rides: visible, offline, updatedAt };
      };

      latest = await activityOf({ rides: [], updatedAt: null }, true);
      latest = await activityOf(await checked(readCache(ownerId)), true);
      if (latest.rides.length > 0 || latest.updatedAt !== null) onActivity(latest);

      const rides = await readServerActivity(ownerId, checked);
      const answer = { rides, updatedAt: new Date(wallTime()).toISOString() };
      latest = await activityOf(answer, false);
      onActivity(latest);
      await checked(optional(keyValue.setItem(cacheKey(ownerId), JSON.stringify(answer))));
      return latest;
    });
  } catch (failure) {
    assertAccess();
    if (!latest) throw failure;
    return { ...latest, rides: await excludeDeletedSessions(ownerId, latest.rides) };
  }
}

async function readServerActivity(ownerId: string, checked: Checked): Promise<ActivityRide[]> {
  const rides: ActivityRide[] = [];
  for (;;) {
    const page = selectPage(ownerId, rides.length);
    const found = await readRows(ownerId, page, parseRide, checked);
    rides.push(...found);
    if (found.length < PAGE) return rides;
  }
}

function parseRide(row: unknown): ActivityRide {
  const { id, ownerId, startedAt, finishedAt, durationSec, distanceM } = toLocalSession(row);
  return { id, ownerId, startedAt, finishedAt, durationSec, distanceM };
}

function selectPage(ownerId: string, offset: number) {
  const columns = 'id,profile_id,started_at,finished_at,duration_sec,distance_m';
  return selectFinishedRides(ownerId, columns)
    .order('started_at', { ascending: false })
    .order('id', { ascending: false })
    .range(offset, offset + PAGE - 1);
}

/** The last complete answer of the server; damage reads as no rides. */
async function readCache(ownerId: string): Promise<ServerRides> {
  try {
    const stored: unknown = JSON.parse((await keyValue.getItem(cacheKey(ownerId))) ?? 'null');
    const { rides, updatedAt } = fieldsOf(stored);
    if (!Array.isArray(rides)) return { rides: [], updatedAt: null };
    return {
      rides: rides.filter((ride) => isRideOf(ownerId, ride)),
      updatedAt: typeof updatedAt === 'string' ? updatedAt : null,
    };
  } catch {
    return { rides: [], updatedAt: null };
  }
}

function isRideOf(ownerId: string, value: unknown): value is ActivityRide {
  const ride = fieldsOf(value);
  const isTotal = (total: unknown) => total === null || typeof total === 'number';
  return (
    ride.ownerId === ownerId &&
    [ride.id, ride.startedAt, ride.finishedAt].every((text) => typeof text === 'string') &&
    isTotal(ride.durationSec) &&
    isTotal(ride.distanceM)
  );
}

/** A phone whose clock runs ahead dates its rides ahead, too, and they would count only hours later. */
function endedByNow(ride: ActivityRide): ActivityRide {
  const aheadMs = Date.parse(ride.finishedAt!) - serverTime();
  const earlier = (time: string) => new Date(Date.parse(time) - aheadMs).toISOString();
  return aheadMs > 0
    ? { ...ride, startedAt: earlier(ride.startedAt), finishedAt: earlier(ride.finishedAt!) }
    : ride;
}

/** The finished rides of both sides, each once. A ride on both sides counts as the phone has it. */
export function mergeActivity(
  ownerId: string,
  serverRides: readonly ActivityRide[],
  phoneRides: readonly ActivityRide[],
  now = serverTime(),
): ActivityRide[] {
  const rides = new Map<string, ActivityRide>();
  for (const ride of [...serverRides, ...phoneRides]) {
    if (ride.ownerId !== ownerId || !ride.finishedAt) continue;
    const start = Date.parse(ride.startedAt);
    const finish = Date.parse(ride.finishedAt);
    if (start <= finish && finish <= now) rides.set(ride.id, ride);
  }
  return [...rides.values()];
}

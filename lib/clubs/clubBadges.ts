/*
 * Gathers badge lookups for single riders into shared server reads and reuses each answer for up
 * to a minute. A lookup takes a fresh entry from `known`, else joins the promise in `asked`, else
 * enters `queue`, which `answerQueue` empties after a zero delay. Both maps belong to one key of
 * identity, epoch and badges revision, and are replaced when a lookup finds another key.
 */
import { whileAccount } from '@/lib/account/accountGuard';
import { getSocialAuthEpoch, getSocialAuthIdentity } from '@/lib/account/identity';
import { after, wallTime } from '@/lib/platform/clock';
import { isRecent } from '@/lib/time/isRecent';

import { getClubBadges, getClubBadgesRevision, type ClubBadge } from './clubApi';

/*
 * A list shows many riders at once, each with the clubs they belong to: what is asked for in one
 * moment goes to the server together.
 */

const FRESH_MS = 60_000;
const RIDERS_AT_ONCE = 100;

interface Waiting {
  rider: string;
  isCurrent: () => boolean;
  resolve: (badges: ClubBadge[]) => void;
  reject: (error: unknown) => void;
}

/** Whose badges are known, and after which change of clubs. */
let knownFor = '';
let known = new Map<string, { badges: ClubBadge[]; at: number }>();
let asked = new Map<string, Promise<ClubBadge[]>>();
let queue: Waiting[] = [];

function currentKey(): string {
  return `${getSocialAuthIdentity()}:${getSocialAuthEpoch()}:${getClubBadgesRevision()}`;
}

async function readBadges(riders: readonly string[]): Promise<ClubBadge[]> {
  const badges: ClubBadge[] = [];
  // 250 riders take three reads, of 100, 100 and 50, one after another; if one fails, the whole
  // batch fails.
  for (let start = 0; start < riders.length; start += RIDERS_AT_ONCE) {
    badges.push(...(await getClubBadges(riders.slice(start, start + RIDERS_AT_ONCE))));
  }
  return badges;
}

async function answerQueue(): Promise<void> {
  const batch = queue;
  // Emptied before the first await, so a lookup that arrives during the read finds an empty queue
  // and schedules its own run.
  queue = [];
  const riders = batch.filter(({ isCurrent }) => isCurrent()).map(({ rider }) => rider);
  try {
    const badges = await readBadges([...new Set(riders)]);
    for (const { rider, isCurrent, resolve } of batch) {
      resolve(isCurrent() ? badges.filter(({ profile_id: id }) => id === rider) : []);
    }
  } catch (error) {
    for (const { isCurrent, resolve, reject } of batch) {
      if (isCurrent()) reject(error);
      else resolve([]);
    }
  }
}

/** The clubs of one rider. Nobody signed in sees none. */
export async function loadBatchedBadges(rider: string): Promise<ClubBadge[]> {
  const account = getSocialAuthIdentity();
  if (!account) return [];
  const key = currentKey();
  if (key !== knownFor) {
    knownFor = key;
    known = new Map();
    asked = new Map();
  }
  const answer = known.get(rider);
  if (answer && isRecent(answer.at, FRESH_MS)) return answer.badges;

  const running = asked.get(rider);
  if (running) return running;
  const request = new Promise<ClubBadge[]>((resolve, reject) => {
    if (queue.length === 0) after(0, () => void answerQueue());
    queue.push({ rider, isCurrent: whileAccount(account), resolve, reject });
  });
  // A new key may replace `asked` during the wait. The local keeps the cleanup on the old map,
  // away from a newer request for the same rider.
  const forThisKey = asked;
  forThisKey.set(rider, request);
  try {
    const badges = await request;
    // If a club changed during the read, the caller still gets the answer, but it isn't kept.
    if (knownFor === key && currentKey() === key) known.set(rider, { badges, at: wallTime() });
    return badges;
  } finally {
    forThisKey.delete(rider);
  }
}

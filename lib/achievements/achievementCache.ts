import { keyValue } from '@/lib/platform/keyValue';

import { parseAchievementSnapshot, type AchievementSnapshot } from './achievementSnapshot';

/** The account's purge finds the entry by the id in it. */
const cacheKey = (profileId: string) => `achievement-series-v1:${profileId}`;

/** Keeps an answer of the server for times without a network. Pass only one that was parsed. */
export async function cacheAchievements(profileId: string, payload: unknown): Promise<void> {
  try {
    await keyValue.setItem(cacheKey(profileId), JSON.stringify(payload));
  } catch {
    // The next answer is stored again.
  }
}

/** Null when nothing is kept, or nothing that this version understands. */
export async function readCachedAchievements(
  profileId: string,
): Promise<AchievementSnapshot | null> {
  try {
    const text = await keyValue.getItem(cacheKey(profileId));
    return text === null ? null : parseAchievementSnapshot(JSON.parse(text));
  } catch {
    return null;
  }
}

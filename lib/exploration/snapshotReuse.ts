/*
 * Tells whether an exploration snapshot still holds for a set of activities, without working the
 * explored land out again. One function builds a text key from the contributions that count under
 * the given consent. The other takes an existing snapshot and weaves activities without a route
 * into it, giving null as soon as one of its checks fails. Neither keeps any state between calls.
 */
import type { ExplorationContribution } from './cache';
import { createDuplicateTest, inOrderOfStart } from './order';
import type { ExplorationActivity, ExplorationSnapshot, ExploredActivity } from './records';

/**
 * Part of each key, so another number here makes every key built before it miss.
 */
const KEY_FORMAT = 1;

export function isCounted(
  { deleted, activity }: ExplorationContribution,
  healthConsent: boolean,
): boolean {
  // explorationInputKey relies on this check when it reads `activity!` after the filter.
  if (deleted || !activity) return false;
  return healthConsent || activity.source !== 'apple_health';
}

/** Names all that a snapshot is made from: the same key means the same snapshot. */
export function explorationInputKey(
  catalogVersion: string,
  healthConsent: boolean,
  contributions: readonly ExplorationContribution[],
): string {
  // The filter makes a new array, so the sort leaves the caller's list alone. Sorting by id makes
  // the key independent of the order in which contributions arrive.
  const inputs = contributions
    .filter((contribution) => isCounted(contribution, healthConsent))
    .sort((a, b) => a.id.localeCompare(b.id))
    .map(({ id, revision, signature, updatedAt, activity }) => [
      id,
      revision,
      signature ?? null,
      updatedAt,
      activity!.catalogVersion,
      activity!.fingerprint,
    ]);
  return JSON.stringify([KEY_FORMAT, catalogVersion, healthConsent, inputs]);
}

/** Without a usable route: nothing of it shows on the map. */
function isEmpty(activity: ExplorationActivity): boolean {
  const { coverage, distanceM, placeMeters } = activity;
  return (
    coverage === null &&
    distanceM === 0 &&
    Object.keys(placeMeters).length === 0 &&
    activity.buckets.length === 0
  );
}

const hasRepeated = (ids: readonly string[]) => new Set(ids).size < ids.length;

/**
 * The server's snapshot with activities that it lacks, when these add nothing to the explored land.
 * `listed` has the very records that the server has just named. Null when it doesn't fit.
 */
export function reuseSnapshotWithEmptyActivities(
  snapshot: ExplorationSnapshot,
  catalogVersion: string,
  activities: readonly ExplorationActivity[],
  listed: ReadonlyMap<string, ExplorationActivity | null>,
): ExplorationSnapshot | null {
  if (snapshot.catalogVersion !== catalogVersion) return null;
  const entries = new Map(snapshot.activities.map((entry) => [entry.id, entry]));
  const ids = activities.map(({ id }) => id);
  // A map keeps one entry per id, so a smaller map means that the snapshot names an activity
  // twice.
  if (entries.size < snapshot.activities.length || hasRepeated(ids)) return null;
  const given = new Set(ids);
  if (snapshot.activities.some(({ id }) => !given.has(id))) return null;
  // An activity of the snapshot must be the same object as the listed one, not just an equal one.
  // A new activity must be empty and have no listed record.
  const fits = (activity: ExplorationActivity) =>
    entries.has(activity.id)
      ? listed.get(activity.id) === activity
      : isEmpty(activity) && !listed.get(activity.id);
  if (!activities.every(fits)) return null;

  const isDuplicate = createDuplicateTest();
  const merged: ExploredActivity[] = [];
  // Position in the snapshot's own entries, which moves only past activities it knows. With
  // entries A, C and activities A, B, C, the empty B is put between them and C is still compared
  // with the second entry.
  let next = 0;
  for (const activity of inOrderOfStart(activities)) {
    if (Number.isNaN(Date.parse(activity.startedAt))) return null;
    const { id } = activity;
    const duplicate = isDuplicate(activity);
    if (!entries.has(id)) {
      merged.push({ id, newAreaM2: 0, newRouteFraction: 0, newRoute: false, duplicate });
      continue;
    }
    const entry = snapshot.activities[next]!;
    next += 1;
    if (entry.id !== id) return null;
    // An empty activity may change its duplicate flag, as no land hangs on it. For one with a
    // route the entry's figures would no longer fit.
    if (entry.duplicate !== duplicate && !isEmpty(activity)) return null;
    merged.push({ ...entry, duplicate });
  }
  return {
    ...snapshot,
    activities: merged,
    processed: activities.length,
    skipped: activities.filter(({ coverage }) => coverage === null).length,
    catalogPending: activities.filter((activity) => activity.catalogVersion !== catalogVersion)
      .length,
  };
}

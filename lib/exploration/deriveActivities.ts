/*
 * Brings the contributions of a refresh run in line with the rides and workouts on this device.
 * Deleted rides become contributions without an activity. Other rides, and changes of workouts,
 * are skipped if their signature is already held; the rest are derived in the background, one at a
 * time, and handed to `keep`. After reads and computations the run's guard is asked, and what it
 * throws leaves these functions. A track that gives no record stores nothing, so its signature
 * stays open for a later run.
 */
import { getSessionPointsJson } from '@/lib/db/points';
import { readSessionDeletions } from '@/lib/db/deletions';
import { readSaved, type WorkoutChange } from '@/lib/health/workoutDatabase';
import { wallTime } from '@/lib/platform/clock';

import type { ExplorationContribution } from './cache';
import { deriveActivityInBackground } from './compute/background';
import type { SentTrack } from './compute/client';
import { COMPUTE_FAILED } from './compute/protocol';
import { JsonList } from './jsonParts';
import type { LocalExplorationSource } from './localSources';
import { INVALID_DATA, parseActivity } from './parsers';
import type { ExplorationActivity, ExplorationCatalog } from './records';
import type { RefreshRun } from './refreshRun';

/** Rides that were deleted on this device leave the explored land, also before the server knows. */
export async function buryDeletedRides({ owner, guard, contributions, keep }: RefreshRun) {
  const deletions = await readSessionDeletions(owner);
  guard();
  for (const { sessionId, deletedAt } of deletions) {
    const id = `velq:${sessionId}`;
    const held = contributions.get(id);
    // A deletion that is already recorded keeps its time and reason.
    if (held?.deleted) continue;
    // What is held comes first in the object, so its revision survives while the fields below
    // replace the rest. A ride that was never held gets a record as well, with revision 0.
    await keep({
      ...(held ?? { id, revision: 0, signature: null }),
      deleted: true,
      activity: null,
      dirty: false,
      restore: false,
      deletedReason: 'source',
      updatedAt: deletedAt,
    });
  }
}

/**
 * Null for a track that gives no valid record, as when the phone's clock was ahead. It is left out
 * until the next refresh, and doesn't stop the others.
 */
async function derive(
  { guard }: RefreshRun,
  track: SentTrack,
  catalog: ExplorationCatalog,
): Promise<ExplorationActivity | null> {
  try {
    const activity = parseActivity(await deriveActivityInBackground(track, catalog, guard));
    guard();
    return activity;
  } catch (error) {
    // If the run isn't wanted any more, that counts and not the failure of the track, which would
    // otherwise pass as null and let the loop go on.
    guard();
    const { message } = error as Error;
    // These two speak about this track. Others, such as a runtime that isn't available, would meet
    // the next track too, so they end the loop.
    if (message === INVALID_DATA || message === COMPUTE_FAILED) return null;
    throw error;
  }
}

/** Whether the ride's activity is there already, from this device or from the server. */
function isDerived(
  held: ExplorationContribution | undefined,
  { synced }: LocalExplorationSource,
  signature: string,
  catalog: ExplorationCatalog,
): boolean {
  if (!held?.activity) return false;
  // A ride known to the server may be held without a signature of this device; the same catalog
  // version is enough then.
  return (
    held.signature === signature || (synced && held.activity.catalogVersion === catalog.version)
  );
}

export async function deriveRides(
  run: RefreshRun,
  rides: readonly LocalExplorationSource[],
  catalog: ExplorationCatalog,
): Promise<void> {
  const { owner, guard, contributions, keep, show } = run;
  for (const ride of rides) {
    const { id: rideId, ownerId, startedAt, finishedAt } = ride;
    if (ownerId !== owner) continue;
    const id = `velq:${rideId}`;
    const held = contributions.get(id);
    // With catalog version 7 and an end at 18:00, the signature is `7:` and that time. A new
    // catalog or another end makes it differ, and the ride is derived again.
    const signature = `${catalog.version}:${finishedAt}`;
    if (held?.deleted || isDerived(held, ride, signature, catalog)) continue;
    const pages = await getSessionPointsJson(rideId);
    guard();
    // Without points a new activity would be empty, so the one that is held stays, even if its
    // catalog is older.
    if (pages.length === 0 && held?.activity) continue;
    // The pages stay JSON text on their way to the other runtime, so the points needn't be parsed
    // here.
    const points = new JsonList(pages);
    const track = { id, source: 'velq', startedAt, endedAt: finishedAt, points } as const;
    const activity = await derive(run, track, catalog);
    // What was held before stays as it is.
    if (!activity) continue;
    await keep({
      id,
      revision: held?.revision ?? 0,
      deleted: false,
      activity,
      signature,
      dirty: false,
      restore: false,
      updatedAt: new Date(wallTime()).toISOString(),
    });
    show({ processed: contributions.size });
  }
}

/** Whether a deletion on another device came after this change; withdrawn consent is no deletion. */
function isOutlived(held: ExplorationContribution | undefined, change: WorkoutChange): boolean {
  // Contributions deleted for want of consent may come back with any upsert, whatever its time.
  if (change.action !== 'upsert' || !held?.deleted || held.deletedReason === 'consent')
    return false;
  // At equal times the deletion wins: with a deletion at 10:00, a change of 10:00 is skipped, and
  // one of 10:01 is derived.
  return Date.parse(change.changed_at) <= Date.parse(held.updatedAt);
}

async function deriveWorkout(
  run: RefreshRun,
  id: string,
  { action, workout_id: workoutId }: WorkoutChange,
  catalog: ExplorationCatalog,
): Promise<ExplorationActivity | null | 'left out'> {
  // Null stands for a deletion and is kept as one, unlike `left out`, which changes nothing.
  if (action === 'delete') return null;
  const [saved] = await readSaved(run.owner, run.guard, workoutId);
  run.guard();
  // A change whose workout can't be found here any more counts as a deletion.
  if (!saved) return null;
  const { startedAt, endedAt } = saved.workout;
  const points = saved.route.map(({ latitude: lat, longitude: lng, timestamp }) => ({
    lat,
    lng,
    timestamp,
  }));
  const track = { id, source: 'apple_health', startedAt, endedAt, points } as const;
  // Null from `derive` means a track without a valid record. Passed on as it is, it would delete
  // the workout's contribution.
  return (await derive(run, track, catalog)) ?? 'left out';
}

export async function deriveWorkouts(
  run: RefreshRun,
  changes: readonly WorkoutChange[],
  catalog: ExplorationCatalog,
): Promise<void> {
  const { contributions, keep, show } = run;
  for (const change of changes) {
    const id = `apple_health:${change.workout_id}`;
    const held = contributions.get(id);
    // The revision plays the part that the end time has for rides: each new one is looked at once
    // per catalog version.
    const signature = `${catalog.version}:${change.revision}`;
    if (held?.signature === signature || isOutlived(held, change)) continue;
    const activity = await deriveWorkout(run, id, change, catalog);
    if (activity === 'left out') continue;
    // Unlike rides, these are marked `dirty`. `restore` is set if an activity takes the place of a
    // deletion: true for a workout that was held as deleted, false for one that is new or still
    // there.
    await keep({
      id,
      revision: held?.revision ?? 0,
      deleted: activity === null,
      activity,
      signature,
      dirty: true,
      restore: activity !== null && held?.deleted === true,
      updatedAt: change.changed_at,
    });
    show({ processed: contributions.size });
  }
}

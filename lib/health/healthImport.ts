/*
 * Copies chosen workouts from the phone's health store into a local database, and lists, reads and
 * deletes those copies. `begin` notes the account, its epoch and the deletion count, and its guard
 * is run again after waits, so that a changed sign-in or a deletion ends the work. A ride ends
 * only work that reads the store. Such work, apart from connecting itself, also needs a
 * `connectHealthImport` that succeeded under the current sign-in.
 */
import {
  getSocialAuthEpoch,
  getSocialAuthIdentity,
  subscribeSocialAuthIdentity,
} from '@/lib/account/identity';
import { wallTime } from '@/lib/platform/clock';
import { useSessionStore } from '@/lib/stores/sessionStore';

import { healthImportNative, type HealthStore, type HealthWorkoutPage } from './healthStore';
import { listSaved, readSaved, removeSaved, writeSaved } from './workoutDatabase';
import {
  validateDetails,
  validateWorkout,
  type HealthWorkoutDetails,
  type HealthWorkoutSnapshot,
  type HealthWorkoutSummary,
} from './workouts';

/** The account for which the rider has opened the health store; each sign-in asks again. */
let connectedEpoch: number | null = null;
/** Grows with each deletion: what was begun before it must not bring a copy back. */
let deletions = 0;
/**
 * The cancellations so far, one behind the other. `connectHealthImport` waits for them, so a late
 * one can't end reads begun after it.
 */
let cancelled: Promise<unknown> = Promise.resolve();

subscribeSocialAuthIdentity(() => {
  connectedEpoch = null;
  // The `catch` keeps the chain usable: without it one failed cancellation would reject each later
  // connect.
  cancelled = cancelled.then(() => healthImportNative?.cancelQueries()).catch(() => {});
});

interface Operation {
  owner: string;
  epoch: number;
  /** Throws once the operation has to stop. */
  guard: () => void;
}

/** Reading the health store waits for the end of a ride; the saved copies are always there. */
function begin({ readsStore }: { readsStore: boolean }): Operation {
  const owner = getSocialAuthIdentity();
  const epoch = getSocialAuthEpoch();
  // An import begun at count 0 stops at its next guard once a deletion has made it 1.
  const begunAfter = deletions;
  if (!owner) throw new Error('account_changed');
  const guard = () => {
    if (getSocialAuthEpoch() !== epoch) throw new Error('account_changed');
    if (deletions !== begunAfter) throw new Error('health_operation_cancelled');
    // Read anew at each call, so a ride that begins midway counts too. A paused ride is still a
    // ride.
    const { isRecording, isPaused } = useSessionStore.getState();
    if (readsStore && (isRecording || isPaused)) throw new Error('health_recording_active');
  };
  // Refuses at once if a ride is already under way, before the store is touched.
  guard();
  return { owner, epoch, guard };
}

function beginConnected(): Operation & { store: HealthStore } {
  const operation = begin({ readsStore: true });
  if (!healthImportNative || !isHealthImportConnected()) throw new Error('health_not_connected');
  return { ...operation, store: healthImportNative };
}

export async function isHealthImportAvailable(): Promise<boolean> {
  return (await healthImportNative?.isAvailable()) ?? false;
}

export function isHealthImportConnected(): boolean {
  return !!getSocialAuthIdentity() && connectedEpoch === getSocialAuthEpoch();
}

/** Asks the rider to let the app read workouts. */
export async function connectHealthImport(): Promise<void> {
  const { epoch, guard } = begin({ readsStore: true });
  await cancelled;
  guard();
  const isAvailable = await isHealthImportAvailable();
  if (!healthImportNative || !isAvailable) throw new Error('health_unavailable');
  guard();
  await healthImportNative.requestReadAuthorization();
  guard();
  // Set only after the last guard, and to the epoch from the start: leave given under one sign-in
  // never connects the next.
  connectedEpoch = epoch;
}

/** What the health store holds between two ISO-8601 times. */
export async function listHealthWorkouts(
  start: string,
  end: string,
  limit = 50,
): Promise<HealthWorkoutPage> {
  const { store, guard } = beginConnected();
  // A time that can't be parsed gives NaN, and every comparison with NaN is false, so it is
  // refused like an equal or reversed pair.
  const isRange = Date.parse(start) < Date.parse(end);
  if (!isRange || !Number.isInteger(limit) || limit < 1 || limit > 1000) {
    throw new Error('health_invalid_range');
  }
  const page = await store.listWorkouts(start, end, limit);
  guard();
  // One workout that fails the check rejects the whole page.
  page.workouts.forEach((workout) => validateWorkout(workout));
  return page;
}

async function readDetails(
  { store, guard }: ReturnType<typeof beginConnected>,
  id: string,
): Promise<HealthWorkoutDetails> {
  const details: unknown = await store.readWorkout(id);
  // Stands before the check of the details, so that a stopped operation is reported as stopped and
  // not as bad data.
  guard();
  validateDetails(details, id);
  return details;
}

export async function readHealthWorkout(id: string): Promise<HealthWorkoutDetails> {
  return readDetails(beginConnected(), id);
}

export interface HealthImportResult {
  id: string;
  status: 'imported' | 'failed';
  /** Only of a failed one. */
  error?: 'health_route_too_large' | 'health_import_failed';
}

const isTooLarge = (error: unknown) =>
  (error as { code?: unknown } | null)?.code === 'E_HEALTH_ROUTE_TOO_LARGE';

/** Saves copies of these workouts. One that fails stops none behind it. */
export async function importHealthWorkouts(ids: readonly string[]): Promise<HealthImportResult[]> {
  // One operation covers all ids, so a deletion at any point ends the rest of the import.
  const operation = beginConnected();
  const { owner, guard } = operation;
  const results: HealthImportResult[] = [];
  for (const id of new Set(ids)) {
    guard();
    try {
      const details = await readDetails(operation, id);
      const now = new Date(wallTime()).toISOString();
      // Both times are the same here; `writeSaved` puts the earlier `importedAt` back if the
      // workout was saved before. The guard goes along to be run inside the transaction.
      await writeSaved({ ...details, ownerId: owner, importedAt: now, refreshedAt: now }, guard);
      results.push({ id, status: 'imported' });
    } catch (error) {
      // Tells a stop from a failure. If the operation has to end, this throws out of the loop and
      // the results are dropped, while copies already written stay. Otherwise the error belongs to
      // this workout alone.
      guard();
      const reason = isTooLarge(error) ? 'health_route_too_large' : 'health_import_failed';
      results.push({ id, status: 'failed', error: reason });
    }
  }
  guard();
  return results;
}

/** The saved copies, the latest first. */
export async function listImportedWorkouts(limit = 50): Promise<HealthWorkoutSummary[]> {
  const { owner, guard } = begin({ readsStore: false });
  return listSaved(owner, guard, limit);
}

export async function getImportedWorkout(id: string): Promise<HealthWorkoutSnapshot | undefined> {
  const { owner, guard } = begin({ readsStore: false });
  return (await readSaved(owner, guard, id))[0];
}

async function remove(id?: string): Promise<void> {
  // Raised before `begin`, so this removal's own guard starts from the new count while operations
  // begun earlier fail theirs.
  deletions += 1;
  const { owner, guard } = begin({ readsStore: false });
  await removeSaved(owner, guard, id);
}

export const deleteImportedWorkout = (id: string): Promise<void> => remove(id);
export const clearImportedWorkouts = (): Promise<void> => remove();

/*
 * Takes the health import from connecting to the purge of an account, with the native store
 * replaced by a mock and the database module left in place. Each test gets a new owner id, so rows
 * of earlier tests stay out of its lists. One-off answers queued on `readWorkout` fail, delete
 * copies or start a ride in the middle of an import. The outcome is read from the saved ids and
 * from the change log.
 */
import { setSocialAuthIdentity } from '@/lib/account/identity';
import { randomUuid } from '@/lib/platform/crypto';
import { useSessionStore } from '@/lib/stores/sessionStore';

import {
  clearImportedWorkouts,
  connectHealthImport,
  deleteImportedWorkout,
  getImportedWorkout,
  importHealthWorkouts,
  isHealthImportConnected,
  listHealthWorkouts,
  listImportedWorkouts,
} from './healthImport';
import { purgeHealthImportOwner, readExplorationChanges } from './workoutDatabase';
import type { HealthWorkoutDetails } from './workouts';

/**
 * Jest lets a mock factory use outer variables only if their names begin with `mock`.
 */
const mockStore = {
  isAvailable: async () => true,
  requestReadAuthorization: async () => {},
  listWorkouts: jest.fn(async () => ({ workouts: [], hasMore: false })),
  readWorkout: jest.fn(async (id: string) => workout(id)),
  cancelQueries: async () => {},
  protectDatabaseDirectory: async () => {},
};
jest.mock('./healthStore', () => ({
  // A getter, because `jest.mock` is hoisted above the imports: a plain property would read
  // `mockStore` before it has its value.
  get healthImportNative() {
    return mockStore;
  },
}));

function workout(id: string): HealthWorkoutDetails {
  return {
    workout: {
      id,
      sourceBundleId: 'watch',
      sourceName: 'Часы',
      activityType: 37,
      startedAt: `2026-05-01T08:00:00.000Z`,
      endedAt: `2026-05-01T09:00:00.000Z`,
      durationSec: 3600,
      distanceM: 10_000,
      energyKcal: null,
    },
    averageHeartRate: 140,
    maxHeartRate: null,
    route: [{ latitude: 55, longitude: 37, altitude: null, timestamp: 1 }],
    routeState: 'available',
  };
}

let owner: string;
/**
 * Gives lines such as "a upsert 2". The empty guard never stops the read.
 */
const changes = async () =>
  (await readExplorationChanges(owner, () => {})).map(
    ({ workout_id, action, revision }) => `${workout_id} ${action} ${revision}`,
  );
const savedIds = async () => (await listImportedWorkouts()).map(({ workout: { id } }) => id);

beforeEach(async () => {
  owner = randomUuid();
  // Comes before connecting, since a change of identity drops the connection.
  setSocialAuthIdentity(owner);
  await connectHealthImport();
});

it('saves each workout once, notes every change, and goes on after one that fails', async () => {
  // The first two reads belong to 'long' and 'wrong'. The second answers with the workout
  // 'another', which fails the check against the id asked for. 'a' and 'b' get the default answer,
  // and the doubled 'a' is read once.
  mockStore.readWorkout
    .mockRejectedValueOnce(Object.assign(new Error(), { code: 'E_HEALTH_ROUTE_TOO_LARGE' }))
    .mockResolvedValueOnce(workout('another'));
  expect(await importHealthWorkouts(['long', 'wrong', 'a', 'a', 'b'])).toEqual([
    { id: 'long', status: 'failed', error: 'health_route_too_large' },
    { id: 'wrong', status: 'failed', error: 'health_import_failed' },
    { id: 'a', status: 'imported' },
    { id: 'b', status: 'imported' },
  ]);
  const first = await getImportedWorkout('a');
  await importHealthWorkouts(['a']);
  expect((await getImportedWorkout('a'))?.importedAt).toBe(first?.importedAt);
  expect((await listImportedWorkouts())[0]).not.toHaveProperty('route');
  await deleteImportedWorkout('b');
  expect(await savedIds()).toEqual(['a']);
  // 'a' was inserted and then updated, 'b' inserted and then deleted, so both stand at revision 2.
  // The row of 'b' outlives its workout.
  expect(await changes()).toEqual(['a upsert 2', 'b delete 2']);
});

it('brings nothing back that is deleted during an import', async () => {
  mockStore.readWorkout.mockImplementationOnce(async (id) => {
    // Raises the deletion count during the read, so the guard right after it throws before
    // anything is written. The guard in the `catch` throws again, which ends the import instead of
    // noting a failed workout.
    await clearImportedWorkouts();
    return workout(id);
  });
  await expect(importHealthWorkouts(['a'])).rejects.toThrow('health_operation_cancelled');
  expect(await savedIds()).toEqual([]);
});

it('ends an import when a ride begins, and keeps what it has saved', async () => {
  mockStore.readWorkout.mockResolvedValueOnce(workout('a')).mockImplementationOnce(async (id) => {
    useSessionStore.setState({ isRecording: true });
    return workout(id);
  });
  await expect(importHealthWorkouts(['a', 'b'])).rejects.toThrow('health_recording_active');
  // The session store is shared between tests: left recording, it would make `connectHealthImport`
  // fail in the next `beforeEach`.
  useSessionStore.setState({ isRecording: false });
  expect(await savedIds()).toEqual(['a']);
});

it('asks each account again, and never the store for a wrong period', async () => {
  const day = '2026-05-01T00:00:00Z';
  await expect(listHealthWorkouts(day, day)).rejects.toThrow('health_invalid_range');
  expect(mockStore.listWorkouts).not.toHaveBeenCalled();
  setSocialAuthIdentity(randomUuid());
  expect(isHealthImportConnected()).toBe(false);
  // The same empty period now gives another error, because the connection is checked before the
  // range.
  await expect(listHealthWorkouts(day, day)).rejects.toThrow('health_not_connected');
});

it('refuses workouts of an account that is deleted', async () => {
  await importHealthWorkouts(['a']);
  await purgeHealthImportOwner(owner);
  expect(await changes()).toEqual([]);
  // The insert trigger refuses the owner. A purge doesn't touch the deletion count, so the guard
  // passes and the refusal is noted as a failed workout.
  expect(await importHealthWorkouts(['a'])).toMatchObject([{ status: 'failed' }]);
  expect(await savedIds()).toEqual([]);
});

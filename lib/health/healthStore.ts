import type { HealthWorkout, HealthWorkoutDetails } from './workouts';

/** Reads the phone's health store. Everything it answers is checked before it is used. */
export interface HealthStore {
  isAvailable(): Promise<boolean>;
  requestReadAuthorization(): Promise<unknown>;
  /** ISO-8601 times; more workouts than the limit are left out. */
  listWorkouts(start: string, end: string, limit: number): Promise<HealthWorkoutPage>;
  /** Fails with the code "E_HEALTH_ROUTE_TOO_LARGE" above 100,000 points. */
  readWorkout(id: string): Promise<HealthWorkoutDetails>;
  /** Ends the reads that are under way. */
  cancelQueries(): Promise<unknown>;
  /** Keeps the folder of imported workouts out of backups and closed while the phone is locked. */
  protectDatabaseDirectory(path: string): Promise<unknown>;
}

export interface HealthWorkoutPage {
  workouts: HealthWorkout[];
  hasMore: boolean;
}

/** Only an iPhone has one: there is none on Android and in the browser. */
export function getHealthImportNative(): HealthStore | null {
  return null;
}

/** Found once, when the app starts. */
export const healthImportNative = getHealthImportNative();

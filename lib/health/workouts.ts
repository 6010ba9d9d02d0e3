/** One workout as the phone's health store lists it. */
export interface HealthWorkout {
  id: string;
  sourceBundleId: string;
  /** The app that recorded it; may be empty. */
  sourceName: string;
  /** The health store's number of the kind of sport. */
  activityType: number;
  /** ISO-8601. */
  startedAt: string;
  /** ISO-8601. */
  endedAt: string;
  durationSec: number;
  distanceM: number | null;
  energyKcal: number | null;
}

export interface HealthRoutePoint {
  latitude: number;
  longitude: number;
  altitude: number | null;
  timestamp: number;
}

export interface HealthWorkoutDetails {
  workout: HealthWorkout;
  averageHeartRate: number | null;
  maxHeartRate: number | null;
  route: HealthRoutePoint[];
  /** "available" with at least one point. */
  routeState: 'available' | 'unavailable';
}

/** The copy of an imported workout. */
export interface HealthWorkoutSnapshot extends HealthWorkoutDetails {
  ownerId: string;
  /** ISO-8601: the first import. */
  importedAt: string;
  /** ISO-8601: the latest import. */
  refreshedAt: string;
}

/** Lists never load routes. */
export type HealthWorkoutSummary = Omit<HealthWorkoutSnapshot, 'route'>;

const isCount = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0;
const isCountOrNull = (value: unknown) => value === null || isCount(value);
const isWithin = (value: unknown, most: number) =>
  typeof value === 'number' && Math.abs(value) <= most;
const fieldsOf = (value: unknown) =>
  (typeof value === 'object' && value !== null ? value : {}) as Record<string, unknown>;

function check(isValid: boolean): asserts isValid {
  if (!isValid) throw new Error('health_invalid_data');
}

export function validateWorkout(value: unknown): asserts value is HealthWorkout {
  const workout = fieldsOf(value);
  const { id, sourceBundleId, sourceName, activityType, startedAt, endedAt } = workout;
  check(typeof id === 'string' && id !== '');
  check(typeof sourceBundleId === 'string' && typeof sourceName === 'string');
  check(Number.isInteger(activityType) && isCount(activityType));
  check(typeof startedAt === 'string' && typeof endedAt === 'string');
  // Also false when one of them is no time.
  check(Date.parse(startedAt) <= Date.parse(endedAt));
  check(isCount(workout.durationSec));
  check(isCountOrNull(workout.distanceM) && isCountOrNull(workout.energyKcal));
}

function isRoutePoint(value: unknown): boolean {
  const { latitude, longitude, altitude, timestamp } = fieldsOf(value);
  return (
    isWithin(latitude, 90) &&
    isWithin(longitude, 180) &&
    Number.isFinite(timestamp) &&
    (altitude === null || Number.isFinite(altitude))
  );
}

export function validateDetails(value: unknown, id: string): asserts value is HealthWorkoutDetails {
  const { workout, averageHeartRate, maxHeartRate, route, routeState } = fieldsOf(value);
  validateWorkout(workout);
  check(workout.id === id);
  check(isCountOrNull(averageHeartRate) && isCountOrNull(maxHeartRate));
  check(Array.isArray(route) && route.every(isRoutePoint));
  check(routeState === (route.length ? 'available' : 'unavailable'));
}

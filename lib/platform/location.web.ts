import { fixOf, latestFix, listenToFixes } from './fixSource';
import type {
  BackgroundUpdateOptions,
  Fix,
  GeocodedAddress,
  LocationAccuracy,
  LocationPermission,
  WatchOptions,
} from './location.types';
import { isReplaying, replayedFix } from './locationReplay';
import { runLocationTask } from './locationTasks';

export type * from './location.types';

/** Browsers report once a second, but never on the dot. */
const TOLERANCE = 0.8;

const backgroundUpdates = new Map<string, () => void>();

export async function hasServicesEnabled(): Promise<boolean> {
  return 'geolocation' in navigator;
}

function permissionOf(state: PermissionState): LocationPermission {
  return {
    status: state === 'prompt' ? 'undetermined' : state,
    granted: state === 'granted',
    canAskAgain: state !== 'denied',
    precision: state === 'granted' ? 'fine' : 'none',
  };
}

export async function getForegroundPermission(): Promise<LocationPermission> {
  if (isReplaying()) return permissionOf('granted');
  return permissionOf((await navigator.permissions.query({ name: 'geolocation' })).state);
}

/** A browser asks when a position is first wanted. */
export async function requestForegroundPermission(): Promise<LocationPermission> {
  const permission = await getForegroundPermission();
  if (permission.status !== 'undetermined') return permission;
  await getCurrentPosition('low').catch(() => undefined);
  return getForegroundPermission();
}

/** A page has one permission for both: it hears of positions as long as it is open. */
export const getBackgroundPermission = getForegroundPermission;
export const requestBackgroundPermission = requestForegroundPermission;

/** Resolves to the function that ends the watch. */
export async function watchPosition(
  options: WatchOptions,
  onFix: (fix: Fix) => void,
  onError?: (message: string) => void,
): Promise<() => void> {
  let lastAtMs = -Infinity;
  return listenToFixes({
    onFix(fix) {
      // Fixes of a clock that was set back are older than those before, and new all the same.
      if (Math.abs(fix.timestamp - lastAtMs) < options.timeIntervalMs * TOLERANCE) return;
      lastAtMs = fix.timestamp;
      onFix(fix);
    },
    onError,
  });
}

function askBrowser(options: PositionOptions): Promise<Fix> {
  return new Promise((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(
      (position) => resolve(fixOf(position)),
      ({ message }) => reject(new Error(message)),
      options,
    ),
  );
}

export async function getCurrentPosition(accuracy: LocationAccuracy = 'balanced'): Promise<Fix> {
  const enableHighAccuracy = accuracy !== 'low' && accuracy !== 'balanced';
  if (!isReplaying()) return askBrowser({ enableHighAccuracy });
  const fix = replayedFix();
  if (!fix) throw new Error('The replayed GPS is silent');
  return fix;
}

export async function getLastKnownPosition(
  limits: { maxAgeMs?: number; requiredAccuracyM?: number } = {},
): Promise<Fix | null> {
  const { maxAgeMs = Infinity, requiredAccuracyM = Infinity } = limits;
  const { granted } = await getForegroundPermission();
  if (!granted) return null;
  const fix =
    replayedFix() ??
    latestFix() ??
    // Answers from the browser's memory or not at all.
    (await askBrowser({ maximumAge: maxAgeMs, timeout: 0 }).catch(() => null));
  const fits =
    fix !== null &&
    Date.now() - fix.timestamp <= maxAgeMs &&
    (fix.accuracy ?? Infinity) <= requiredAccuracyM;
  return fits ? fix : null;
}

/** The page hands its fixes to the task, as the system does on the phone. */
export async function startBackgroundUpdates(
  taskName: string,
  options: BackgroundUpdateOptions,
): Promise<void> {
  await stopBackgroundUpdates(taskName);
  const stop = await watchPosition(options, (fix) => runLocationTask(taskName, [fix]));
  backgroundUpdates.set(taskName, stop);
}

export async function stopBackgroundUpdates(taskName: string): Promise<void> {
  backgroundUpdates.get(taskName)?.();
  backgroundUpdates.delete(taskName);
}

export async function hasBackgroundUpdates(taskName: string): Promise<boolean> {
  return backgroundUpdates.has(taskName);
}

export function areBackgroundUpdatesRunning(): boolean {
  return backgroundUpdates.size > 0;
}

/** Browsers know no addresses. */
export function hasGeocoder(): boolean {
  return false;
}

export async function geocode(_text: string): Promise<{ latitude: number; longitude: number }[]> {
  return [];
}

export async function reverseGeocode(_point: {
  latitude: number;
  longitude: number;
}): Promise<GeocodedAddress[]> {
  return [];
}

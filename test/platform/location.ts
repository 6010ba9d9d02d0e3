/*
 * Plays the phone's location services: permissions, position fixes, background updates and
 * geocoding. `setLocation` prepares the answers, and `emitFix` stores a position and passes it to
 * the foreground watches. The stored position then answers the one-time queries. Background
 * updates are merely registered by task name; a fix isn't delivered to them here.
 */
import type {
  BackgroundUpdateOptions,
  Fix,
  GeocodedAddress,
  LocationPermission,
  WatchOptions,
} from '@/lib/platform/location.types';
import { inProcess, onDevice } from '@/test/device';
import { openPhoneQuestion } from '@/test/platform/appState';

/**
 * The options are kept with the watch but don't filter: a fix reaches it whatever interval or
 * distance was asked for.
 */
interface Watch {
  options: WatchOptions;
  onFix: (fix: Fix) => void;
  onError?: (message: string) => void;
}

const GRANTED: LocationPermission = {
  status: 'granted',
  granted: true,
  canAskAgain: true,
  precision: 'fine',
};

/**
 * All is granted at first, but there is no position: until a fix is emitted or set,
 * `getCurrentPosition` throws and `getLastKnownPosition` gives null.
 */
const device = onDevice('location', () => ({
  servicesEnabled: true,
  foreground: GRANTED,
  background: GRANTED,
  /** What the rider answers when asked. */
  answers: { foreground: GRANTED, background: GRANTED },
  position: null as Fix | null,
  hasGeocoder: true,
  addresses: [] as GeocodedAddress[],
  places: [] as { latitude: number; longitude: number }[],
  updates: new Map<string, BackgroundUpdateOptions>(),
}));
const watches = inProcess('locationWatches', () => new Set<Watch>());

export async function hasServicesEnabled(): Promise<boolean> {
  return device().servicesEnabled;
}

export async function getForegroundPermission(): Promise<LocationPermission> {
  return device().foreground;
}

async function askRider(which: 'foreground' | 'background'): Promise<LocationPermission> {
  const answer = device().answers[which];
  // The question is skipped only if the permission is granted and the answer grants it too. From
  // denied to granted, or from granted to denied, it opens, and the new permission is stored after
  // it has finished. The answer was read before, so changing `answers` meanwhile has no effect on
  // this request.
  if (!device()[which].granted || !answer.granted) await openPhoneQuestion();
  return (device()[which] = answer);
}

export function requestForegroundPermission(): Promise<LocationPermission> {
  return askRider('foreground');
}

export async function getBackgroundPermission(): Promise<LocationPermission> {
  return device().background;
}

export function requestBackgroundPermission(): Promise<LocationPermission> {
  return askRider('background');
}

export async function watchPosition(
  options: WatchOptions,
  onFix: (fix: Fix) => void,
  onError?: (message: string) => void,
): Promise<() => void> {
  const watch = { options, onFix, onError };
  // The watch is registered before the promise is returned. It isn't told the position already
  // known; it hears the next one.
  watches().add(watch);
  return () => void watches().delete(watch);
}

export async function getCurrentPosition(): Promise<Fix> {
  const { position } = device();
  if (!position) throw new Error('Current location is unavailable');
  return position;
}

export async function getLastKnownPosition(
  limits: { maxAgeMs?: number; requiredAccuracyM?: number } = {},
): Promise<Fix | null> {
  const { position } = device();
  if (!position) return null;
  // Without a limit the bound is Infinity, so age doesn't matter. With `maxAgeMs` 60000, a fix 61
  // seconds old gives null.
  const isRecent = Date.now() - position.timestamp <= (limits.maxAgeMs ?? Infinity);
  // An unknown accuracy counts as Infinity: it passes when no accuracy is required and fails any
  // finite limit.
  const isAccurate = (position.accuracy ?? Infinity) <= (limits.requiredAccuracyM ?? Infinity);
  return isRecent && isAccurate ? position : null;
}

export async function startBackgroundUpdates(
  taskName: string,
  options: BackgroundUpdateOptions,
): Promise<void> {
  // Starting a task name again replaces its options and keeps a single entry.
  device().updates.set(taskName, options);
}

export async function stopBackgroundUpdates(taskName: string): Promise<void> {
  device().updates.delete(taskName);
}

export async function hasBackgroundUpdates(taskName: string): Promise<boolean> {
  return device().updates.has(taskName);
}

export function hasGeocoder(): boolean {
  return device().hasGeocoder;
}

export async function geocode(): Promise<{ latitude: number; longitude: number }[]> {
  return device().places;
}

export async function reverseGeocode(): Promise<GeocodedAddress[]> {
  return device().addresses;
}

/** A good fix near Moscow, but for what is given. */
export function fixAt(fix: Partial<Fix> = {}): Fix {
  // The given fields come last and win: `fixAt({ accuracy: 80 })` is the same place with a poor
  // accuracy.
  return {
    latitude: 55.75,
    longitude: 37.62,
    altitude: 150,
    accuracy: 5,
    altitudeAccuracy: 5,
    heading: 0,
    speed: 0,
    timestamp: Date.now(),
    ...fix,
  };
}

/** The device measures a position: every foreground watch hears of it. */
export function emitFix(fix: Partial<Fix> = {}): Fix {
  const measured = fixAt(fix);
  // Stored before the watches are called, so a callback that asks for the current position gets
  // this fix. Permissions and `servicesEnabled` aren't consulted.
  device().position = measured;
  for (const watch of [...watches()]) watch.onFix(measured);
  return measured;
}

export function emitLocationError(message: string): void {
  // The watches stay registered and the last position is kept, so fixes can follow an error.
  for (const watch of [...watches()]) watch.onError?.(message);
}

export function watchCount(): number {
  return watches().size;
}

/** Changes what the device answers: permissions, services, addresses. */
export function setLocation(changes: Partial<ReturnType<typeof device>>): void {
  // Replaces whole fields, so `answers` must be given with both `foreground` and `background`.
  Object.assign(device(), changes);
}

/** The background updates that run, by the name of their task. */
export function backgroundUpdates(): ReadonlyMap<string, BackgroundUpdateOptions> {
  return device().updates;
}

export function locationPermission(status: LocationPermission['status']): LocationPermission {
  if (status === 'granted') return GRANTED;
  // Only an undetermined permission may be asked for again; a denied one comes with `canAskAgain`
  // false.
  return { status, granted: false, canAskAgain: status === 'undetermined', precision: 'none' };
}

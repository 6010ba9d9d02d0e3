import { every, wallTime } from './clock';
import { watchPosition } from './location';
import type { MapLocation } from './mapSdk.types';

export type * from './mapSdk.types';

/** The browser's map library takes the address of a style and needs no token of its own. */
export function setMapAccessToken(_token: string): void {}

const listeners = new Set<(location: MapLocation) => void>();
let last: MapLocation | null = null;
let stopWatch: Promise<() => void> | null = null;

/** A browser tells a position once until it changes; the phone's service goes on telling it. */
const REPEAT_MS = 10_000;
let stopRepeating = () => {};

function tell(location: MapLocation): void {
  last = location;
  for (const listen of [...listeners]) listen(location);
}

function startWatch(): Promise<() => void> {
  // Until the browser complains, the rider is still where it last said.
  let holds = false;
  stopRepeating = every(REPEAT_MS, () => {
    if (holds && last) tell({ ...last, timestamp: wallTime() });
  });
  return watchPosition(
    { accuracy: 'high', timeIntervalMs: 1000, distanceIntervalM: 0 },
    ({ latitude, longitude, accuracy, heading, timestamp }) => {
      holds = true;
      const [radius, course] = [accuracy ?? undefined, heading ?? undefined];
      tell({ coords: { latitude, longitude, accuracy: radius, course }, timestamp });
    },
    () => {
      holds = false;
    },
  );
}

/** The browser's map has no location service: one shared watch stands in for it. */
export function watchMapLocation(onLocation: (location: MapLocation) => void): () => void {
  const listener = (location: MapLocation) => onLocation(location);
  listeners.add(listener);
  if (last) listener(last);
  stopWatch ??= startWatch();
  return () => {
    listeners.delete(listener);
    if (listeners.size || !stopWatch) return;
    stopRepeating();
    void stopWatch.then(
      (stop) => stop(),
      () => {},
    );
    stopWatch = null;
  };
}

export async function getLastMapLocation(): Promise<MapLocation | null> {
  return last;
}

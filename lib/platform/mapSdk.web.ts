import { watchPosition } from './location';
import type { MapLocation } from './mapSdk.types';

export type * from './mapSdk.types';

/** The browser's map library takes the address of a style and needs no token of its own. */
export function setMapAccessToken(_token: string): void {}

const listeners = new Set<(location: MapLocation) => void>();
let last: MapLocation | null = null;
let stopWatch: Promise<() => void> | null = null;

/** The browser's map has no location service: one shared watch stands in for it. */
export function watchMapLocation(onLocation: (location: MapLocation) => void): () => void {
  const listener = (location: MapLocation) => onLocation(location);
  listeners.add(listener);
  if (last) listener(last);
  stopWatch ??= watchPosition(
    { accuracy: 'high', timeIntervalMs: 1000, distanceIntervalM: 0 },
    ({ latitude, longitude, accuracy, heading, timestamp }) => {
      last = {
        coords: {
          latitude,
          longitude,
          accuracy: accuracy ?? undefined,
          course: heading ?? undefined,
        },
        timestamp,
      };
      for (const listen of [...listeners]) listen(last);
    },
  );
  return () => {
    listeners.delete(listener);
    if (listeners.size || !stopWatch) return;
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

/*
 * Gives the map its locations from the same source as the rest of the app, turning each fix into
 * the map's own shape, where a missing accuracy or heading is undefined instead of null.
 */
import type { Fix } from '@/lib/platform/location.types';
import type { MapLocation } from '@/lib/platform/mapSdk.types';

import { getLastKnownPosition, watchPosition } from './location';

export const setMapAccessToken = jest.fn();

function locationOf({ latitude, longitude, accuracy, heading, timestamp }: Fix): MapLocation {
  return {
    coords: {
      latitude,
      longitude,
      accuracy: accuracy ?? undefined,
      course: heading ?? undefined,
    },
    timestamp,
  };
}

/** The map measures what the device measures: `emitFix` of the location double reaches it. */
export function watchMapLocation(onLocation: (location: MapLocation) => void): () => void {
  const stop = watchPosition(
    { accuracy: 'high', timeIntervalMs: 1000, distanceIntervalM: 0 },
    (fix) => onLocation(locationOf(fix)),
  );
  // `watchPosition` hands over its stop function in a promise, while the map wants one at once. So
  // the watch ends a moment after this call, not within it.
  return () => void stop.then((end) => end());
}

export async function getLastMapLocation(): Promise<MapLocation | null> {
  const fix = await getLastKnownPosition();
  return fix && locationOf(fix);
}

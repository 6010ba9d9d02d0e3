import Mapbox, { locationManager } from '@rnmapbox/maps';

import { watchPosition } from './location';
import type { MapLocation } from './mapSdk.types';

export type * from './mapSdk.types';

export function setMapAccessToken(token: string): void {
  void Mapbox.setAccessToken(token);
}

/*
 * The SDK's manager gets its positions from here. Its own source counts each start twice and each stop
 * once, so GPS would stay on for ever. And it never starts again in a process that has lost its screen,
 * as it does when the rider removes the app from the recent ones during a ride.
 */
let stopSource = () => {};

locationManager.start = () => {
  if (locationManager._isListening) return;
  locationManager._isListening = true;
  let isWanted = true;
  const watch = watchPosition(
    { accuracy: 'high', timeIntervalMs: 1000, distanceIntervalM: 0 },
    ({ latitude, longitude, accuracy, heading, timestamp }) => {
      const [radius, course] = [accuracy ?? undefined, heading ?? undefined];
      const coords = { latitude, longitude, accuracy: radius, course };
      if (isWanted) locationManager._onUpdate({ coords, timestamp });
    },
  );
  stopSource = () => {
    isWanted = false;
    void watch.then(
      (stop) => stop(),
      () => {},
    );
  };
  // Whoever listens next tries again.
  watch.catch(() => {
    if (isWanted) locationManager.stop();
  });
};

locationManager.stop = () => {
  locationManager._isListening = false;
  stopSource();
  stopSource = () => {};
};

/** Hears every position that the map's manager gets; returns the function that ends it. */
export function watchMapLocation(onLocation: (location: MapLocation) => void): () => void {
  // A listener of its own for every watch: the manager knows each function only once.
  const listener = (location: MapLocation) => onLocation(location);
  locationManager.addListener(listener);
  return () => locationManager.removeListener(listener);
}

export async function getLastMapLocation(): Promise<MapLocation | null> {
  return locationManager.getLastKnownLocation();
}

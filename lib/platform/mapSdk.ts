import Mapbox, { locationManager } from '@rnmapbox/maps';

import type { MapLocation } from './mapSdk.types';

export type * from './mapSdk.types';

export function setMapAccessToken(token: string): void {
  void Mapbox.setAccessToken(token);
}

/** Hears every position that the map itself gets; returns the function that ends it. */
export function watchMapLocation(onLocation: (location: MapLocation) => void): () => void {
  // A listener of its own for every watch: the manager knows each function only once.
  const listener = (location: MapLocation) => onLocation(location);
  locationManager.addListener(listener);
  return () => locationManager.removeListener(listener);
}

export async function getLastMapLocation(): Promise<MapLocation | null> {
  return locationManager.getLastKnownLocation();
}

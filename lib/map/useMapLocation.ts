import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';

import type { GeoPoint } from '@/lib/geo/coordinate';

import { createPositionFinder } from './positionFinder';
import { createPositionFollower } from './positionFollower';

/** Hands over to the callback of the latest render. */
function useLatest(callback: (position: GeoPoint) => void) {
  const latest = useRef(callback);
  useEffect(() => {
    latest.current = callback;
  });
  return latest;
}

/** The phone's position for pickers: one for each `locate`. */
export function useMapLocation(onFound: (position: GeoPoint) => void) {
  const latest = useLatest(onFound);
  const [finder] = useState(() => createPositionFinder((position) => latest.current(position)));
  useEffect(() => finder.cancel, [finder]);
  const { locate, cancel, clearError } = finder;
  return { ...useStore(finder.store), locate, cancel, clearError };
}

/** The phone's position for the map tab, which shows it all the time and flies to it on request. */
export function useNativeMapLocation(
  onPosition: (position: GeoPoint) => void,
  active: boolean,
  mapReady: boolean,
) {
  const latest = useLatest(onPosition);
  const [follower] = useState(() => createPositionFollower((position) => latest.current(position)));
  useEffect(() => follower.start(), [follower]);
  useEffect(() => follower.setActive(active), [follower, active]);
  useEffect(() => follower.setMapReady(mapReady), [follower, mapReady]);
  const { locate, cancel } = follower;
  return { ...useStore(follower.store), locate, cancel };
}

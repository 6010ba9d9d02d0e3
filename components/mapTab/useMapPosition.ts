import { useEffect, useEffectEvent } from 'react';

import type { GeoPoint } from '@/lib/geo/coordinate';
import { useNativeMapLocation } from '@/lib/map/useMapLocation';

interface MapPosition {
  focused: boolean;
  isMapLoaded: boolean;
  /** There is something to look at: coming to the tab doesn't lead away from it. */
  isBusy: boolean;
  onPosition: (position: GeoPoint) => void;
  /** The device doesn't say where it is. */
  onUnknown: () => void;
}

/** The rider's position: the map goes there when the tab comes to the front, and on request. */
export function useMapPosition({ focused, isMapLoaded, isBusy, ...on }: MapPosition) {
  const location = useNativeMapLocation(
    (position) => on.onPosition(position),
    focused,
    isMapLoaded,
  );

  const arrive = useEffectEvent(() => {
    if (!isBusy) location.locate();
  });
  useEffect(() => {
    if (focused) arrive();
  }, [focused]);

  const giveUp = useEffectEvent(() => on.onUnknown());
  const isUnknown = location.error !== null && isMapLoaded;
  useEffect(() => {
    if (isUnknown) giveUp();
  }, [isUnknown]);

  return location;
}

import { useIsFocused } from 'expo-router/react-navigation';
import { useEffect, useState } from 'react';

import { activeIntentFilters, mapContext, type MapIntent } from '@/lib/map/mapIntent';
import { subscribeToRiders, type VisibleRider } from '@/lib/recording/visibleRiders';

import type { MapSource } from './mapSource';

/** Riders who show themselves now. Whoever can't be confirmed is off the map; that is no failure. */
export function useRiderSource(intent: MapIntent): MapSource {
  const [riders, setRiders] = useState<VisibleRider[]>([]);
  const isFocused = useIsFocused();
  const isWanted =
    isFocused && mapContext(intent) === 'people' && activeIntentFilters(intent).people !== 'search';
  useEffect(() => (isWanted ? subscribeToRiders(setRiders) : undefined), [isWanted]);
  return { data: { riders }, loading: false, error: null, reload() {} };
}

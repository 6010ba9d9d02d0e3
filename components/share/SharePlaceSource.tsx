import { useEffect, useEffectEvent, useRef } from 'react';

import { after } from '@/lib/platform/clock';
import { openCityDatabase } from '@/lib/search/cityDatabase';
import { resolveSharePlace } from '@/lib/share/sharePlace';
import type { TrackPoint } from '@/lib/track/trackPoint';

const TIME_LIMIT_MS = 12_000;

interface SharePlaceSourceProps {
  points: readonly TrackPoint[];
  isCurrent: () => boolean;
  /** Called once: with the place, or with an empty text when there is none to propose. */
  onResult: (place: string) => void;
}

/** Looks up where the ride was, without a network, for as long as it is mounted. */
export function SharePlaceSource({ points, isCurrent, onResult }: SharePlaceSourceProps) {
  const isDelivered = useRef(false);
  const deliver = useEffectEvent((place: string) => {
    if (isDelivered.current || !isCurrent()) return;
    isDelivered.current = true;
    onResult(place);
  });
  const isAwaited = useEffectEvent(() => isCurrent());

  useEffect(() => after(TIME_LIMIT_MS, () => deliver('')), []);

  useEffect(() => {
    let isMounted = true;
    const isWanted = () => isMounted && isAwaited();
    void openCityDatabase()
      .then((database) => resolveSharePlace(database, points, isWanted))
      .catch(() => '')
      .then((place) => {
        if (isWanted()) deliver(place);
      });
    return () => {
      isMounted = false;
    };
  }, [points]);

  return null;
}

import { useRef, useState } from 'react';

import { useRetryOnline } from '@/lib/platform/networkReturn';

import type { MapViewProps } from './mapProps';

type MapEvents = Pick<
  MapViewProps,
  'onDidFinishLoadingStyle' | 'onDidFinishLoadingMap' | 'onMapLoadingError'
>;

export interface MapLoading {
  /** The map's key: each attempt is a map of its own. */
  attempt: number;
  /** From then on the map shows what the app draws on it, also without its own tiles. */
  hasStyle: boolean;
  hasFailed: boolean;
  retry: () => void;
  events: MapEvents;
}

/** Follows a map that loads. One that can't tries again by itself when the network is back. */
export function useMapLoading(styleURL: string): MapLoading {
  const [attempt, setAttempt] = useState(0);
  // Another style loads anew: what was said of the last one holds no more.
  const [shownStyle, setShownStyle] = useState<string | null>(null);
  const [failedStyle, setFailedStyle] = useState<string | null>(null);
  /** A tile that is missing later on is no map that can't load. */
  const completeStyle = useRef<string | null>(null);
  const hasFailed = failedStyle === styleURL;

  const retry = () => {
    completeStyle.current = null;
    setShownStyle(null);
    setFailedStyle(null);
    setAttempt(attempt + 1);
  };
  useRetryOnline(hasFailed, retry);

  return {
    attempt,
    hasStyle: shownStyle === styleURL,
    hasFailed,
    retry,
    events: {
      onDidFinishLoadingStyle() {
        setShownStyle(styleURL);
        // It may still come after it was given up.
        setFailedStyle(null);
      },
      onDidFinishLoadingMap() {
        completeStyle.current = styleURL;
      },
      onMapLoadingError() {
        if (completeStyle.current !== styleURL) setFailedStyle(styleURL);
      },
    },
  };
}

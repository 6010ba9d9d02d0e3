import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { subscribeNetworkState } from '@/lib/platform/network';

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

/** Tries a map that has failed again as soon as the network is back. */
export function useRetryOnline(hasFailed: boolean, retry: () => void): void {
  const retryOnline = useEffectEvent(retry);
  useEffect(
    () =>
      hasFailed
        ? subscribeNetworkState(({ isConnected }) => {
            if (isConnected) retryOnline();
          })
        : undefined,
    [hasFailed],
  );
}

/** Follows a map that loads. One that can't tries again by itself when the network is back. */
export function useMapLoading(): MapLoading {
  const [attempt, setAttempt] = useState(0);
  const [hasStyle, setHasStyle] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  /** A tile that is missing later on is no map that can't load. */
  const isComplete = useRef(false);

  const retry = () => {
    isComplete.current = false;
    setHasStyle(false);
    setFailed(false);
    setAttempt(attempt + 1);
  };
  useRetryOnline(hasFailed, retry);

  return {
    attempt,
    hasStyle,
    hasFailed,
    retry,
    events: {
      onDidFinishLoadingStyle: () => setHasStyle(true),
      onDidFinishLoadingMap: () => {
        isComplete.current = true;
      },
      onMapLoadingError: () => {
        if (!isComplete.current) setFailed(true);
      },
    },
  };
}

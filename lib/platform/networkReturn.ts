import { useEffect, useEffectEvent, useRef } from 'react';

import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { getNetworkState, subscribeNetworkState, type NetworkState } from '@/lib/platform/network';

/** A phone may be connected to a mast and still reach nobody. */
function qualityOf({ isConnected, isInternetReachable }: NetworkState): number {
  if (isConnected === false) return 0;
  return isInternetReachable === false ? 1 : 2;
}

/**
 * Acts each time the network has come back; phones also report it every few seconds while it stays
 * as it is. A request from before may hang for long, so whoever waits for one begins anew. In a
 * pocket nobody waits, and the line may come and go for hours: that counts once, at the return to the app.
 */
export function subscribeNetworkReturn(act: () => void): () => void {
  let known: number | undefined;
  let isBack = false;
  getNetworkState().then(
    (state) => (known ??= qualityOf(state)),
    () => {},
  );
  const actInFront = () => {
    if (!isBack || getAppActivity() !== 'active') return;
    isBack = false;
    act();
  };
  const stops = [
    subscribeNetworkState((state) => {
      const quality = qualityOf(state);
      if (quality !== known) isBack = quality > (known ?? 0);
      known = quality;
      actInFront();
    }),
    subscribeAppActivity(actInFront),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/**
 * Tries again what has failed as soon as the network is back. What hung since before and fails only
 * then is tried again at once.
 */
export function useRetryOnline(hasFailed: boolean, retry: () => void): void {
  const retryOnline = useEffectEvent(retry);
  const isBack = useRef(false);
  useEffect(() => {
    if (hasFailed && isBack.current) retryOnline();
    isBack.current = false;
    return subscribeNetworkReturn(() => {
      if (hasFailed) retryOnline();
      else isBack.current = true;
    });
  }, [hasFailed]);
}

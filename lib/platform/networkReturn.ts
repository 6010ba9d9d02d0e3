import { useEffect, useEffectEvent } from 'react';

import { getNetworkState, subscribeNetworkState, type NetworkState } from '@/lib/platform/network';

/** A phone may be connected to a mast and still reach nobody. */
function qualityOf({ isConnected, isInternetReachable }: NetworkState): number {
  if (isConnected === false) return 0;
  return isInternetReachable === false ? 1 : 2;
}

/**
 * Acts each time the network has come back; phones also report it every few seconds while it stays
 * as it is. A request from before may hang for long, so whoever waits for one begins anew.
 */
export function subscribeNetworkReturn(act: () => void): () => void {
  let known: number | undefined;
  getNetworkState().then(
    (state) => (known ??= qualityOf(state)),
    () => {},
  );
  return subscribeNetworkState((state) => {
    const quality = qualityOf(state);
    const isBack = quality > (known ?? 0);
    known = quality;
    if (isBack) act();
  });
}

/** Tries again what has failed as soon as the network is back. */
export function useRetryOnline(hasFailed: boolean, retry: () => void): void {
  const retryOnline = useEffectEvent(retry);
  useEffect(
    () => (hasFailed ? subscribeNetworkReturn(() => retryOnline()) : undefined),
    [hasFailed],
  );
}

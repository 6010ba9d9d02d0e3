import { useEffect, useEffectEvent, useRef } from 'react';

import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { after } from '@/lib/platform/clock';
import { getNetworkState, subscribeNetworkState, type NetworkState } from '@/lib/platform/network';

/** A phone may be connected to a mast and still reach nobody. */
function qualityOf({ isConnected, isInternetReachable }: NetworkState): number {
  if (isConnected === false) return 0;
  return isInternetReachable === false ? 1 : 2;
}

/** In a forest the line may come and go every few seconds. */
const REST_MS = 10_000;

/**
 * Acts each time the network has come back, but not again within ten seconds; phones also report it
 * every few seconds while it stays as it is. A request from before may hang for long, so whoever waits
 * for one begins anew. In a pocket nobody waits: all that happens there counts once, at the return to
 * the app.
 */
export function subscribeNetworkReturn(act: () => void): () => void {
  let known: number | undefined;
  let isBack = false;
  let stopRest: (() => void) | undefined;
  getNetworkState().then(
    (state) => (known ??= qualityOf(state)),
    () => {},
  );
  const actInFront = () => {
    if (!isBack || stopRest || getAppActivity() !== 'active') return;
    isBack = false;
    stopRest = after(REST_MS, () => {
      stopRest = undefined;
      actInFront();
    });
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
    () => stopRest?.(),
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
  const isBack = useRef(false);
  const retryOnline = useEffectEvent(() => {
    isBack.current = !hasFailed;
    if (hasFailed) retry();
  });
  useEffect(() => subscribeNetworkReturn(() => retryOnline()), []);
  useEffect(() => {
    if (hasFailed && isBack.current) retryOnline();
    isBack.current = false;
  }, [hasFailed]);
}

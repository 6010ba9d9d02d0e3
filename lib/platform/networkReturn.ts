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
 * The first seconds on a line that is back are often bad: what has failed after a pause is tried again.
 * Nobody gives up so soon on what only takes long, so that goes on.
 */
const PAUSES_MS = [2000, 3000, 5000];
const tries = new Set<() => void>();
let stopTrying = () => {};

function tryAgain([pause, ...later] = PAUSES_MS): void {
  stopTrying();
  if (pause === undefined) return;
  stopTrying = after(pause, () => {
    tryAgain(later);
    for (const act of [...tries]) act();
  });
}

/**
 * Acts each time the network has come back, but not again within ten seconds; phones also report it
 * every few seconds while it stays as it is. A request from before may hang for long, so whoever waits
 * for one begins anew. Whoever tells whether that `hasFailed` gets a few more tries. In a pocket nobody
 * waits: all that happens there counts once, at the return to the app.
 */
export function subscribeNetworkReturn(act: () => void, hasFailed = () => false): () => void {
  let known: number | undefined;
  let isBack = false;
  let stopRest: (() => void) | undefined;
  getNetworkState().then(
    (state) => (known ??= qualityOf(state)),
    () => {},
  );
  const actAgain = () => {
    if (hasFailed() && getAppActivity() === 'active') act();
  };
  tries.add(actAgain);
  const actInFront = () => {
    if (!isBack || stopRest || getAppActivity() !== 'active') return;
    isBack = false;
    stopRest = after(REST_MS, () => {
      stopRest = undefined;
      actInFront();
    });
    tryAgain();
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
    () => tries.delete(actAgain),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/**
 * Tries again what has failed as soon as the network is back, and a few times more if it fails then.
 * What hung since before and fails only then is tried again at once.
 */
export function useRetryOnline(hasFailed: boolean, retry: () => void): void {
  const isBack = useRef(false);
  const retryOnline = useEffectEvent(() => {
    isBack.current = !hasFailed;
    if (hasFailed) retry();
  });
  const isMissing = useEffectEvent(() => hasFailed);
  useEffect(
    () =>
      subscribeNetworkReturn(
        () => retryOnline(),
        () => isMissing(),
      ),
    [],
  );
  useEffect(() => {
    if (hasFailed && isBack.current) retryOnline();
    isBack.current = false;
  }, [hasFailed]);
}

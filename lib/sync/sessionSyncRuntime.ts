import { useAccountState } from '@/lib/account/accountState';
import { subscribeSocialAuthIdentity } from '@/lib/account/identity';
import { hasRideAccess } from '@/lib/account/rideAccess';
import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';
import { every } from '@/lib/platform/clock';
import { getNetworkState, subscribeNetworkState, type NetworkState } from '@/lib/platform/network';

import { cancelSessionSync, syncPendingSessions } from './sessionSync';

const INTERVAL_MS = 30_000;

/** Null where the system can't tell; uploads are then tried. */
function reachabilityOf({ isConnected, isInternetReachable }: NetworkState): boolean | null {
  if (isConnected === false || isInternetReachable === false) return false;
  return isConnected || isInternetReachable ? true : null;
}

/**
 * Keeps the account's rides flowing to the server while the app is in front. At start, when the
 * network comes back and when the rider opens the app, retry delays don't count; every 30 s they
 * do. Returns the function that ends it.
 */
export function startSessionSyncRuntime(accountId: string): () => void {
  let running = true;
  let reachable: boolean | null = null;
  let networkEvents = 0;
  /** Only the latest one-off read of the network may act. */
  let latestRead = 0;

  const mayAct = () =>
    running && useAccountState.getState().userId === accountId && hasRideAccess(accountId);

  function sync(force = false): void {
    if (!mayAct() || getAppActivity() !== 'active' || reachable === false) return;
    syncPendingSessions(accountId, { force }).catch(() => undefined);
  }

  async function readNetwork(): Promise<void> {
    const eventsBefore = networkEvents;
    latestRead += 1;
    const thisRead = latestRead;
    const state = await getNetworkState().catch(() => null);
    if (!mayAct() || thisRead !== latestRead) return;
    // An event that came meanwhile is newer than this answer.
    if (state && networkEvents === eventsBefore) reachable = reachabilityOf(state);
    sync(true);
  }

  const stops = [
    subscribeNetworkState((state) => {
      if (!mayAct()) return;
      networkEvents += 1;
      const wasDown = reachable === false;
      reachable = reachabilityOf(state);
      if (wasDown && reachable) sync(true);
    }),
    subscribeSocialAuthIdentity(() => {
      cancelSessionSync(accountId);
      latestRead += 1;
      reachable = null;
      if (mayAct()) void readNetwork();
    }),
    subscribeAppActivity((activity) => {
      if (activity === 'active' && mayAct()) void readNetwork();
    }),
    every(INTERVAL_MS, () => sync()),
  ];
  void readNetwork();

  return () => {
    running = false;
    for (const stop of stops) stop();
    cancelSessionSync(accountId);
  };
}

/*
 * Holds the reported network state and tells subscribers when a test sets another. Subscribing
 * doesn't report the present state; that takes `getNetworkState`.
 */
import type { NetworkState } from '@/lib/platform/network';
import { inProcess } from '@/test/device';

const state = inProcess('network', () => ({
  now: { isConnected: true, isInternetReachable: true } as NetworkState,
  listeners: new Set<(state: NetworkState) => void>(),
}));

export async function getNetworkState(): Promise<NetworkState> {
  return state().now;
}

export function subscribeNetworkState(listener: (state: NetworkState) => void): () => void {
  const { listeners } = state();
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** What the system reports; requests of the test aren't held back by it. */
export function setNetwork(now: NetworkState | 'online' | 'offline'): void {
  const current = state();
  // The words set both flags alike; a state such as connected without internet must be given as an
  // object. It is stored first, so listeners that ask again get the new one.
  current.now =
    typeof now === 'string'
      ? { isConnected: now === 'online', isInternetReachable: now === 'online' }
      : now;
  for (const listener of [...current.listeners]) listener(current.now);
}

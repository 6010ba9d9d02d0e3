/*
 * Wraps the system's network state so that a missing answer reads as `null`, both when asked once
 * and when listened to.
 */
import * as Network from 'expo-network';

/** `null` where the system can't tell. */
export interface NetworkState {
  isConnected: boolean | null;
  isInternetReachable: boolean | null;
}

/**
 * `??` replaces only `undefined` and `null`, so a definite `false` stays `false`.
 */
function stateOf(state: Network.NetworkState): NetworkState {
  return {
    isConnected: state.isConnected ?? null,
    isInternetReachable: state.isInternetReachable ?? null,
  };
}

export async function getNetworkState(): Promise<NetworkState> {
  return stateOf(await Network.getNetworkStateAsync());
}

export function subscribeNetworkState(listener: (state: NetworkState) => void): () => void {
  const subscription = Network.addNetworkStateListener((state) => listener(stateOf(state)));
  return () => subscription.remove();
}

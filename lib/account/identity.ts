import { useSyncExternalStore } from 'react';

/** An account's UUID, `null` while signed out, `undefined` until the first answer. */
export type AccountIdentity = string | null | undefined;

let identity: AccountIdentity;
let epoch = 0;
const listeners = new Set<() => void>();

/**
 * Publishes the account that the app works for. Only the root layout, when the signed-in user
 * changes, and the purge of a deleted account may call it.
 */
export function setSocialAuthIdentity(next: string | null): void {
  if (next === identity) return;
  identity = next;
  epoch += 1;
  for (const listener of [...listeners]) listener();
}

export function getSocialAuthIdentity(): AccountIdentity {
  return identity;
}

/** Grows with every change, so that a return to the same account is seen as well. */
export function getSocialAuthEpoch(): number {
  return epoch;
}

export function subscribeSocialAuthIdentity(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export function useSocialAuthEpoch(): number {
  return useSyncExternalStore(subscribeSocialAuthIdentity, getSocialAuthEpoch, getSocialAuthEpoch);
}

export function useSocialAuthIdentity(): AccountIdentity {
  return useSyncExternalStore(
    subscribeSocialAuthIdentity,
    getSocialAuthIdentity,
    getSocialAuthIdentity,
  );
}

import { keyValue } from '@/lib/platform/keyValue';
import { takeTurnsByKey } from '@/lib/platform/turns';

/*
 * This device's copy of an account's push switch. Whatever shows notifications follows it, also
 * without a network.
 */

type Listener = (accountId: string, enabled: boolean) => void | Promise<void>;

/** `null`: never stored on this device. */
const known = new Map<string, boolean | null>();
/** Grows with every store, so that a slower read doesn't bring an older value back. */
const stores = new Map<string, number>();
const listeners = new Set<Listener>();
const writeInTurn = takeTurnsByKey();

// The purge of a deleted account finds the key by the account's id.
const keyOf = (accountId: string) => `velq.push-enabled.v1.${accountId}`;

export async function getLocalPushEnabled(accountId: string): Promise<boolean | null> {
  const cached = known.get(accountId);
  if (cached !== undefined) return cached;
  const before = stores.get(accountId);
  const text = await keyValue.getItem(keyOf(accountId));
  if (stores.get(accountId) !== before) return known.get(accountId) ?? null;
  const enabled = text === 'true' ? true : text === 'false' ? false : null;
  known.set(accountId, enabled);
  return enabled;
}

/**
 * Settles after the listeners have done their part, and fails with the first failure among them or
 * of the write. "Off" is always announced: better to silence twice than not at all.
 */
export async function storeLocalPushEnabled(accountId: string, enabled: boolean): Promise<void> {
  const isNews = !enabled || known.get(accountId) !== enabled;
  stores.set(accountId, (stores.get(accountId) ?? 0) + 1);
  known.set(accountId, enabled);
  const work = [
    writeInTurn(accountId, () => keyValue.setItem(keyOf(accountId), String(enabled))),
    ...(isNews ? [...listeners] : []).map(async (listener) => {
      await null;
      await listener(accountId, enabled);
    }),
  ];
  const failed = (await Promise.allSettled(work)).find(({ status }) => status === 'rejected');
  if (failed?.status === 'rejected') throw failed.reason;
}

export function subscribeLocalPushEnabled(listener: Listener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

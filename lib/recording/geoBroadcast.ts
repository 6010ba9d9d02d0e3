import { create } from 'zustand';

import { whileAccount } from '@/lib/account/accountGuard';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { every } from '@/lib/platform/clock';
import { rideRPC } from '@/lib/account/rideRpc';

interface GeoBroadcastState {
  audience: 'off' | 'friends' | 'everyone';
  /** When the backend ends the broadcast by itself, as ISO-8601 text. */
  expiresAt: string | null;
  status: string;
  /** The backend hasn't confirmed yet that the position is hidden. */
  pendingOff: boolean;
}

const HIDDEN: GeoBroadcastState = {
  audience: 'off',
  expiresAt: null,
  status: 'Геопозиция скрыта',
  pendingOff: false,
};
const HIDING: GeoBroadcastState = {
  ...HIDDEN,
  status: 'Отключаю: ждём подтверждения сервера',
  pendingOff: true,
};
const RETRY_MS = 10_000;

/** Who sees the rider on the map. Nobody can be chosen yet; what an earlier run opened is closed. */
export const useGeoBroadcast = create<GeoBroadcastState>()(() => HIDDEN);

let pendingAccount: string | null = null;
/** Grows with every stop, so that a late answer doesn't touch what came after it. */
let generation = 0;
let stopRetrying = () => {};

function stopLocally(): number {
  stopRetrying();
  generation += 1;
  return generation;
}

async function hideOnServer(accountId: string): Promise<void> {
  const isSameAccount = whileAccount(accountId);
  if (!isSameAccount()) return;
  const started = generation;
  try {
    await rideRPC('geo_set_audience', { p_audience: 'off' });
  } catch (error) {
    if (generation === started && isSameAccount()) throw error;
    return;
  }
  if (generation !== started) return;
  pendingAccount = null;
  stopRetrying();
  useGeoBroadcast.setState(HIDDEN);
}

/** Ends the broadcast here at once and has the backend hide the position. Never fails. */
export async function stopBroadcasting(): Promise<void> {
  const stopped = stopLocally();
  const accountId = pendingAccount;
  useGeoBroadcast.setState(accountId ? HIDING : HIDDEN);
  if (!accountId) return;
  const isSameAccount = whileAccount(accountId);
  try {
    await hideOnServer(accountId);
  } catch {
    if (generation !== stopped || !isSameAccount()) return;
    stopRetrying = every(RETRY_MS, () => void hideOnServer(accountId).catch(() => {}));
  }
}

/** For a change of the account: forgets everything here without asking the backend. */
export function clearGeoAccount(): void {
  stopLocally();
  pendingAccount = null;
  useGeoBroadcast.setState(HIDDEN);
}

/** Closes what an earlier run of the app may have left open for this account. */
export function ensureGeoHidden(accountId: string): void {
  pendingAccount = accountId;
  void stopBroadcasting();
}

subscribeAppActivity((activity) => {
  if (activity === 'active' && pendingAccount && useGeoBroadcast.getState().pendingOff) {
    void hideOnServer(pendingAccount).catch(() => {});
  }
});

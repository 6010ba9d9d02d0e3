import { create } from 'zustand';

import { whileAccount } from '@/lib/account/accountGuard';
import { useAccountState } from '@/lib/account/accountState';
import { getSocialAuthIdentity } from '@/lib/account/identity';
import { hasRideAccess } from '@/lib/account/rideAccess';
import { rideRPC } from '@/lib/account/rideRpc';
import { subscribeAppActivity } from '@/lib/platform/appState';
import { after, every } from '@/lib/platform/clock';
import { requestForegroundPermission } from '@/lib/platform/location';
import { serverTime } from '@/lib/time/serverTime';

import type { GeoSession } from './geoPublishing';

export type GeoAudience = 'off' | 'friends' | 'everyone';

interface GeoBroadcastState {
  audience: GeoAudience;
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

/** Who sees the rider on the map. What an earlier run of the app opened is closed at the start. */
export const useGeoBroadcast = create<GeoBroadcastState>()(() => HIDDEN);

/** The account that the server may show: it has to be hidden before anything new begins. */
let pendingAccount: string | null = null;
/** Grows with every stop, so that a late answer doesn't touch what came after it. */
let generation = 0;
let stopRetrying = () => {};
/** Ends all that belongs to the open broadcast. */
let endings: (() => void)[] = [];

function stopLocal(): number {
  stopRetrying();
  for (const end of endings.splice(0)) end();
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
  const stopped = stopLocal();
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

/** The server has ended it by itself. */
function endBroadcast(): void {
  stopLocal();
  pendingAccount = null;
  useGeoBroadcast.setState({
    ...HIDDEN,
    status: 'Трансляция завершена; включите геопозицию снова',
  });
}

/**
 * Shows the rider to others, or to nobody. Also choosing the same audience again begins anew, with
 * a new end. Whether it worked out, the store tells: without a permission the rider stays hidden.
 */
export async function setGeoAudience(audience: GeoAudience): Promise<void> {
  await stopBroadcasting();
  if (audience === 'off') return;
  if (useGeoBroadcast.getState().pendingOff) {
    throw new Error('Сначала подтвердите отключение предыдущей трансляции');
  }
  const accountId = getSocialAuthIdentity();
  if (!accountId) throw new Error('Войдите в аккаунт');
  if (!hasRideAccess(accountId)) throw new Error('Подтвердите номер телефона');

  const started = generation;
  const isSameAccount = whileAccount(accountId);
  const isCurrent = () => generation === started && isSameAccount();
  endings.push(
    useAccountState.subscribe(() => {
      if (isCurrent() && !hasRideAccess(accountId)) void stopBroadcasting();
    }),
  );
  const { granted } = await requestForegroundPermission();
  if (!isCurrent()) return;
  if (!granted) {
    useGeoBroadcast.setState({ status: 'Нет разрешения GPS; геопозиция скрыта' });
    return;
  }

  // From here on the server may know of it, whatever becomes of the answer.
  pendingAccount = accountId;
  const answer = await rideRPC('geo_set_audience', { p_audience: audience });
  if (!isCurrent()) return;
  const session = answer as GeoSession;
  const expiresAt = session.expires_at;
  useGeoBroadcast.setState({
    audience,
    expiresAt,
    pendingOff: false,
    status: 'Ожидаем точный GPS',
  });
  endings.push(
    after(Math.max(0, Date.parse(expiresAt) - serverTime()), () => void stopBroadcasting()),
  );
  try {
    const { startGeoPublishing } = await import('./geoPublishing');
    await startGeoPublishing(session, {
      isCurrent,
      onEnd: (end) => endings.push(end),
      onStatus: (status) => useGeoBroadcast.setState({ status }),
      onExpired: () => void stopBroadcasting(),
      onClosed: endBroadcast,
    });
  } catch {
    if (!isCurrent()) return;
    await stopBroadcasting();
    if (isSameAccount() && generation === started + 1) {
      useGeoBroadcast.setState({ status: 'Не удалось запустить GPS; геопозиция скрыта' });
    }
  }
}

/** For a change of the account: forgets everything here without asking the backend. */
export function clearGeoAccount(): void {
  stopLocal();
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

import type { AuthState } from '@/lib/account/accountState';
import { fieldsOf } from '@/lib/backend/record';
import { PHONE_AUTH_REQUIRED } from '@/lib/config/settings';
import type { Motorcycle } from '@/lib/motorcycles/motorcycle';
import { secureStore } from '@/lib/platform/secureStore';
import { hasAccountDeletion } from '@/lib/account/accountDeletion';
import { parseMotorcycles, parseProfile, type Profile } from '@/lib/account/profile';

import { authRuns, mutateCache } from './authRuns';

/*
 * The account as the app last knew it, for a start without a network. The owner marker says
 * whether the backend vouched for its session; without it the cache opens nothing.
 */

const CACHE_KEY = 'verified_auth_v1';
const OWNER_KEY = 'auth_owner_v1';
/** What earlier versions kept in addition. */
const OLD_KEYS = ['cached_profile', 'cached_motorcycles'];

export interface VerifiedAccount {
  userId: string;
  phone: string | null;
  profile: Profile;
  motorcycles: Motorcycle[];
}

/** What the store shows of an account that nobody could check just now. */
export function offlineState(account: VerifiedAccount): Partial<AuthState> {
  return {
    userId: account.userId,
    phoneVerified: account.phone !== null,
    verifiedPhone: account.phone,
    profile: account.profile,
    motorcycles: account.motorcycles,
    loading: false,
    authError: null,
  };
}

/** The account as the store holds it, which is never older than the cache. */
export function heldAccount(state: AuthState, accountId: string): VerifiedAccount | null {
  const { userId, phoneVerified, verifiedPhone: phone, profile, motorcycles } = state;
  const isHeld = userId === accountId && phoneVerified && profile?.id === accountId;
  return isHeld ? { userId, phone, profile, motorcycles } : null;
}

/** "verified:<account>", "authenticated:<account>" or "blocked:<account>". */
export async function readOwnerMarker(): Promise<string | null> {
  try {
    return await secureStore.getItem(OWNER_KEY);
  } catch {
    return null;
  }
}

/** The account whose cache may be used without the backend's word. */
export function trustedOwner(marker: string | null): string | null {
  const [state, accountId] = marker?.split(':') ?? [];
  const trusted = state === 'verified' || (state === 'authenticated' && !PHONE_AUTH_REQUIRED);
  return trusted && accountId ? accountId : null;
}

export async function loadVerifiedCache(accountId: string): Promise<VerifiedAccount | null> {
  try {
    if (await hasAccountDeletion(accountId)) return null;
    const raw = await secureStore.getItem(CACHE_KEY);
    const value = fieldsOf(JSON.parse(raw ?? 'null'));
    const profile = parseProfile(value.profile);
    if (value.userId !== accountId || profile?.id !== accountId) return null;
    const phone = typeof value.phone === 'string' && value.phone ? value.phone : null;
    if ((PHONE_AUTH_REQUIRED && !phone) || !Array.isArray(value.motorcycles)) return null;
    return { userId: accountId, phone, profile, motorcycles: parseMotorcycles(value.motorcycles) };
  } catch {
    return null;
  }
}

/** Keeps the account for the next start, unless `read` shows by then that it has changed. */
export async function saveProfileCache(
  read: () => AuthState,
  profile: Profile,
  motorcycles: Motorcycle[],
): Promise<void> {
  const { userId, verifiedPhone: phone } = read();
  const generation = authRuns.reconcile;
  const isCurrent = () => {
    const state = read();
    return (
      state.userId === userId &&
      userId === profile.id &&
      authRuns.reconcile === generation &&
      (state.phoneVerified || !PHONE_AUTH_REQUIRED) &&
      !authRuns.signingOut
    );
  };
  if (!isCurrent()) return;
  await changeCache(async () => {
    if (!isCurrent()) return;
    await secureStore.setItem(CACHE_KEY, JSON.stringify({ userId, phone, profile, motorcycles }));
  });
}

/** `verdict` is the backend's word on the session that is being reconciled. */
export async function markCacheOwner(
  accountId: string,
  verdict: 'verified' | 'unverified' | 'refused',
  generation: number,
): Promise<void> {
  const trusted = verdict === 'verified' ? 'verified' : 'authenticated';
  const blocked = verdict === 'refused' || (verdict === 'unverified' && PHONE_AUTH_REQUIRED);
  await changeCache(async () => {
    if (authRuns.reconcile !== generation) return;
    await secureStore.setItem(OWNER_KEY, `${blocked ? 'blocked' : trusted}:${accountId}`);
  });
}

export async function dropVerifiedCache(): Promise<void> {
  await changeCache(() => secureStore.removeItem(CACHE_KEY));
}

export async function clearProfileCache(): Promise<void> {
  await mutateCache(() =>
    Promise.allSettled([CACHE_KEY, OWNER_KEY, ...OLD_KEYS].map(secureStore.removeItem)),
  );
}

/** The cache is a convenience: when the storage fails, the app goes on without it. */
async function changeCache(change: () => Promise<void>): Promise<void> {
  await mutateCache(change).catch(() => undefined);
}

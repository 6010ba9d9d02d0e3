import { useAccountState } from '@/lib/account/accountState';
import { getSocialAuthIdentity } from '@/lib/account/identity';

export function signedInRider(): string | null {
  return useAccountState.getState().profile?.id ?? null;
}

/** The identity is unknown while the app starts; until then the signed-in profile decides. */
export function isIdentityOpenTo(accountId: string | null): boolean {
  const identity = getSocialAuthIdentity();
  return identity === undefined || identity === accountId;
}

/** Whether the app still works for this account: ask after every wait. */
export function isSignedIn(accountId: string): boolean {
  return signedInRider() === accountId && isIdentityOpenTo(accountId);
}

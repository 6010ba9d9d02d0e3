import { PHONE_AUTH_REQUIRED } from '@/lib/config/settings';

import { whileAccount } from './accountGuard';
import { useAccountState } from './accountState';
import { getSocialAuthIdentity } from './identity';

/** Whether the app may work on this account's rides right now. */
export function hasRideAccess(accountId: string): boolean {
  if (getSocialAuthIdentity() !== accountId) return false;
  const { userId, phoneVerified } = useAccountState.getState();
  return !PHONE_AUTH_REQUIRED || (userId === accountId && phoneVerified);
}

/** Like `whileAccount`, for work on the account's rides. */
export function whileRideAccess(accountId: string): () => boolean {
  const isSameAccount = whileAccount(accountId);
  return () => isSameAccount() && hasRideAccess(accountId);
}

/**
 * Answers a check for after each wait. It fails with `refusal` when the account's rides may not be
 * worked on, now or at any later call.
 */
export function captureRideAccess(accountId: string, refusal: string): () => void {
  const isAllowed = whileRideAccess(accountId);
  const assertAccess = () => {
    if (!isAllowed()) throw new Error(refusal);
  };
  assertAccess();
  return assertAccess;
}

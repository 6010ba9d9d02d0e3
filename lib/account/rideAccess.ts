import { getSocialAuthIdentity } from '@/lib/account/identity';
import { PHONE_AUTH_REQUIRED } from '@/lib/config/settings';

import { useAccountState } from './accountState';

/** Whether the app may work on this account's rides right now. */
export function hasRideAccess(accountId: string): boolean {
  if (getSocialAuthIdentity() !== accountId) return false;
  const { userId, phoneVerified } = useAccountState.getState();
  return !PHONE_AUTH_REQUIRED || (userId === accountId && phoneVerified);
}

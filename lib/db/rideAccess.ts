import { getSocialAuthIdentity } from '@/lib/account/identity';
import { useAuthStore } from '@/lib/account/authStore';
import { PHONE_AUTH_REQUIRED } from '@/lib/config/settings';

/** Whether the app may work on this account's rides right now. */
export function hasRideAccess(accountId: string): boolean {
  if (getSocialAuthIdentity() !== accountId) return false;
  const { userId, phoneVerified } = useAuthStore.getState();
  return !PHONE_AUTH_REQUIRED || (userId === accountId && phoneVerified);
}

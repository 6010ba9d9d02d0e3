import { captureAccount, UNAUTHORIZED } from '@/lib/account/accountGuard';
import { readToken } from '@/lib/account/asAccount';

/**
 * Confirms that the backend's session belongs to the current account, or to this one. The only
 * failure is "unauthorized". `callBackend` does the same, and leaves no gap before the call.
 */
export async function requireAccount(accountId?: string | null): Promise<string> {
  if (accountId === null) throw new Error(UNAUTHORIZED);
  const account = captureAccount(accountId, UNAUTHORIZED);
  await readToken(account).catch(() => {
    throw account.refused();
  });
  return account.accountId;
}

import { getSocialAuthEpoch, getSocialAuthIdentity } from '@/lib/account/identity';
import { supabase } from '@/lib/backend/client';

/**
 * Confirms that the backend's session belongs to the current account; social calls run it before
 * they read or write. The only failure is "unauthorized".
 */
export async function requireAccount(
  accountId: string | null | undefined = getSocialAuthIdentity(),
): Promise<string> {
  const epoch = getSocialAuthEpoch();
  if (!accountId || getSocialAuthIdentity() !== accountId) throw new Error('unauthorized');
  const { data } = await supabase.auth.getSession().catch(() => ({ data: { session: null } }));
  const unchanged = getSocialAuthIdentity() === accountId && getSocialAuthEpoch() === epoch;
  if (!unchanged || data.session?.user.id !== accountId) throw new Error('unauthorized');
  return accountId;
}

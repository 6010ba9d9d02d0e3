import { captureAccount } from '@/lib/account/accountGuard';
import { supabase } from '@/lib/backend/client';

/** Calls a procedure of the ride features for the current account, and for no other. */
export async function rideRPC<Result = unknown>(
  procedure: string,
  parameters: Record<string, unknown> = {},
): Promise<Result> {
  const account = captureAccount();
  const { data, error } = await supabase.rpc(procedure, {
    ...parameters,
    p_expected_owner: account.accountId,
  });
  account.assertCurrent();
  if (error) throw error;
  return data as Result;
}

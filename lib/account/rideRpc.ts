import { captureAccount } from './accountGuard';
import { callBackend } from './callBackend';

/** Calls a procedure of the ride features for the current account, and for no other. */
export async function rideRPC(
  procedure: string,
  parameters: Record<string, unknown> = {},
): Promise<unknown> {
  const { accountId: owner } = captureAccount();
  const args = { ...parameters, p_expected_owner: owner };
  return callBackend(procedure, args, (data) => data, { owner });
}

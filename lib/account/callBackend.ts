import { supabase } from '@/lib/backend/client';

import { asAccount, type RequestOptions } from './asAccount';

/**
 * Calls a function of the backend for one account: see `asAccount`, which does the same for tables.
 * A function with `p_expected_owner` wants it among its arguments.
 */
export function callBackend<Result>(
  name: string,
  args: Record<string, unknown>,
  parse: (data: unknown) => Result,
  options?: RequestOptions,
): Promise<Result> {
  return asAccount(supabase.rpc(name, args), parse, options);
}

import { captureAccount } from '@/lib/account/accountGuard';
import { readToken } from '@/lib/account/asAccount';
import { fetchWithTimeout } from '@/lib/backend/fetchWithTimeout';
import { SUPABASE_ANON_KEY, SUPABASE_URL } from '@/lib/config/settings';
import { interfacePauses } from '@/lib/track/slices';

import { explorationRequest } from './explorationRequest';
import { parseJsonInPieces } from './parseJsonInPieces';

/**
 * What a function of the server answers. The backend's client would read the land of many rides, or the
 * places of a country, in one go, and the interface would wait.
 */
export async function askServer(
  owner: string,
  name: string,
  args: Record<string, unknown> = {},
  timeoutMs?: number,
): Promise<unknown> {
  const account = captureAccount(owner);
  const text = await explorationRequest(async (signal) => {
    const token = await readToken(account);
    const response = await fetchWithTimeout(`${SUPABASE_URL}/rest/v1/rpc/${name}`, {
      method: 'POST',
      headers: {
        apikey: SUPABASE_ANON_KEY,
        authorization: `Bearer ${token}`,
        'content-type': 'application/json',
      },
      body: JSON.stringify(args),
      signal,
    });
    const answer = await response.text();
    if (!response.ok) throw new Error(answer);
    return answer;
  }, timeoutMs);
  account.assertCurrent();
  // Functions without a result answer nothing.
  return text && parseJsonInPieces([text], interfacePauses());
}

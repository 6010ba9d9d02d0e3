/*
 * Looks up riders by id in batches, one request after another, and gathers them in one map.
 */
import { captureAccount, UNAUTHORIZED } from '@/lib/account/accountGuard';
import type { RequestOptions } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';

/** What a list shows of a rider. */
export interface RiderName {
  id: string;
  name: string;
  avatar_url: string | null;
  city: string | null;
  start_number: string | null;
}

const IDS_AT_ONCE = 100;

/** The riders with these ids, by id. Whoever has left is missing. */
export async function getRiderNames(
  ids: readonly string[],
  options?: RequestOptions,
): Promise<Map<string, RiderName>> {
  // Taken before the first request and checked after each, so that one map doesn't mix the answers
  // given to two accounts.
  const account = captureAccount(options?.owner, UNAUTHORIZED);
  const riders = new Map<string, RiderName>();
  // 250 ids make batches of 100, 100 and 50; no ids make no request and an empty map.
  for (let start = 0; start < ids.length; start += IDS_AT_ONCE) {
    const rows = await callBackend(
      'rider_names',
      { p_ids: ids.slice(start, start + IDS_AT_ONCE) },
      (data) => data as RiderName[],
      { refusal: UNAUTHORIZED, ...options },
    );
    account.assertCurrent();
    for (const rider of rows) riders.set(rider.id, rider);
  }
  return riders;
}

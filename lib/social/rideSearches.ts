import { captureAccount, UNAUTHORIZED } from '@/lib/account/accountGuard';
import { asAccount, type RequestOptions } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { supabase } from '@/lib/backend/client';
import { RiderError } from '@/lib/backend/failureText';
import { isOnEarth } from '@/lib/geo/coordinate';
import { serverTime } from '@/lib/time/serverTime';

/*
 * "I want to ride here, who joins?" Each rider has one search at most. The server says how long it
 * lives and who sees it.
 */

export interface RideSearchInput {
  latitude: number;
  longitude: number;
  audience: 'everyone' | 'friends';
  comment: string;
}

export interface RideSearch extends RideSearchInput {
  owner_id: string;
  /** Goes back to the server with every change, so that none is made to something else. */
  revision: number;
  expires_at: string;
  /** When the rider has stopped it before its time. */
  ended_at: string | null;
}

export interface ListedRideSearch extends RideSearch {
  name: string;
  avatar_url: string | null;
}

export type RideSearchAction = 'start' | 'edit' | 'extend' | 'stop';

const PAGE = 500;
const MAX_COMMENT = 500;
const FIELDS = 'owner_id, latitude, longitude, audience, comment, revision, expires_at, ended_at';

export function activeRideSearch(
  search: Pick<RideSearch, 'expires_at' | 'ended_at'> | null | undefined,
  now = serverTime(),
): boolean {
  return !!search && search.ended_at === null && Date.parse(search.expires_at) > now;
}

export function validateRideSearch(input: RideSearchInput): void {
  const refuse = (text: string) => {
    throw new RiderError('invalid_ride_search', text);
  };
  if (!isOnEarth(input)) refuse('Выберите точку на карте.');
  if (!['everyone', 'friends'].includes(input.audience)) refuse('Выберите, кому виден поиск.');
  if (input.comment.trim().length > MAX_COMMENT) refuse('Сократите комментарий до 500 символов.');
}

/** Also one that is over: the next one begins with its place. */
export async function getOwnRideSearch(): Promise<RideSearch | null> {
  const { accountId } = captureAccount(undefined, UNAUTHORIZED);
  const request = supabase
    .from('ride_searches')
    .select(FIELDS)
    .eq('owner_id', accountId)
    .maybeSingle();
  return asAccount(request, (row) => row as RideSearch | null, { owner: accountId });
}

/** Who looks for company now, as far as the account may know; the own search may be among them. */
export async function listRideSearches(
  options: Pick<RequestOptions, 'signal'> = {},
): Promise<ListedRideSearch[]> {
  const account = captureAccount(undefined, UNAUTHORIZED);
  const found: ListedRideSearch[] = [];
  for (let offset = 0; ; offset += PAGE) {
    account.assertCurrent();
    const page = await callBackend(
      'ride_search_list',
      { p_offset: offset },
      (rows) => (rows as ListedRideSearch[] | null) ?? [],
      options,
    );
    found.push(...page);
    if (page.length < PAGE) return found.filter((search) => activeRideSearch(search, serverTime()));
  }
}

/** Acts once for each command id: what is sent again answers as the first time. */
export async function mutateRideSearch(
  commandId: string,
  action: RideSearchAction,
  input: RideSearchInput,
  revision: number | null,
): Promise<RideSearch> {
  if (action === 'start' || action === 'edit') validateRideSearch(input);
  const { accountId } = captureAccount(undefined, UNAUTHORIZED);
  const { latitude, longitude, audience, comment } = input;
  return callBackend(
    'ride_search_mutate',
    {
      p_command: commandId,
      p_action: action,
      p_input: { latitude, longitude, audience, comment },
      p_revision: revision,
      p_expected_owner: accountId,
    },
    (row) => row as RideSearch,
    { owner: accountId },
  );
}

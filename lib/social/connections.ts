import { captureAccount, UNAUTHORIZED, type AccountGuard } from '@/lib/account/accountGuard';
import { asAccount, type BackendRequest, type RequestOptions } from '@/lib/account/asAccount';
import { callBackend } from '@/lib/account/callBackend';
import { supabase } from '@/lib/backend/client';
import {
  failureText,
  hasCode,
  WHILE_SUSPENDED,
  type FailureTexts,
} from '@/lib/backend/failureText';
import { isRefusedForGood } from '@/lib/backend/refusals';

import { getRiderNames } from './riderNames';

/*
 * Friends, friend requests and blocks. The server decides; nothing of it is kept on the phone.
 */

/** A rider to whom the account is connected. */
export interface ConnectionRow {
  peer: string;
  name: string;
  status: 'pending' | 'accepted' | 'blocked';
  /** The other rider has asked. */
  incoming: boolean;
  avatar_url: string | null;
  city: string | null;
  start_number: string | null;
}

export type ConnectionAction =
  'request' | 'accept' | 'remove' | 'block' | 'unblock' | 'follow' | 'unfollow';

/** How the account and one rider stand. */
export interface ConnectionState {
  friendship: 'none' | 'pending' | 'accepted';
  requester_id: string | null;
  following: boolean;
  /** One of the two blocks the other. */
  blocked: boolean;
  blocked_by_me: boolean;
}

interface Friendship {
  user_low: string;
  user_high: string;
  requester_id: string;
  status: 'pending' | 'accepted';
}

const PAGE = 200;

async function readAll<Row>(
  account: AccountGuard,
  readPage: (from: number, to: number) => BackendRequest,
  signal?: AbortSignal,
): Promise<Row[]> {
  const rows: Row[] = [];
  for (;;) {
    account.assertCurrent();
    const [page, total] = await asAccount(
      readPage(rows.length, rows.length + PAGE - 1),
      (data, count) => [data as Row[], count] as const,
      { refusal: UNAUTHORIZED, signal },
    );
    rows.push(...page);
    if (total == null ? page.length < PAGE : rows.length >= total) return rows;
    if (page.length === 0) throw new Error('incomplete_connections');
  }
}

/** Friends, open requests of both sides and blocked riders, the newest friendships first. */
export async function listConnections({ signal }: Pick<RequestOptions, 'signal'> = {}): Promise<
  ConnectionRow[]
> {
  const account = captureAccount(undefined, UNAUTHORIZED);
  const { accountId } = account;
  const readFriendships = (from: number, to: number) =>
    supabase
      .from('friendships')
      .select('user_low, user_high, requester_id, status', { count: 'exact' })
      .order('created_at', { ascending: false })
      .order('user_low')
      .order('user_high')
      .range(from, to)
      // Whoever waits for the list can repeat it, and it is read again soon anyway.
      .retry(false);
  const readBlocks = (from: number, to: number) =>
    supabase
      .from('rider_blocks')
      .select('blocked_id', { count: 'exact' })
      .eq('blocker_id', accountId)
      .order('blocked_id')
      .range(from, to)
      .retry(false);
  const [friendships, blocks] = await Promise.all([
    readAll<Friendship>(account, readFriendships, signal),
    readAll<{ blocked_id: string }>(account, readBlocks, signal),
  ]);

  const known = new Map<string, Pick<ConnectionRow, 'status' | 'incoming'>>();
  for (const { user_low: low, user_high: high, requester_id: requester, status } of friendships) {
    known.set(low === accountId ? high : low, { status, incoming: requester !== accountId });
  }
  // A block counts for more than a friendship that ended between the two reads.
  for (const { blocked_id: id } of blocks) known.set(id, { status: 'blocked', incoming: false });

  const riders = await getRiderNames([...known.keys()], { signal });
  account.assertCurrent();
  return [...known].map(([peer, connection]) => {
    const rider = riders.get(peer);
    return {
      peer,
      ...connection,
      name: rider?.name ?? 'Райдер',
      avatar_url: rider?.avatar_url ?? null,
      city: rider?.city ?? null,
      start_number: rider?.start_number ?? null,
    };
  });
}

/** Carries out an action and answers how the two stand after it. */
export async function changeConnection(
  peer: string,
  action: ConnectionAction | 'status',
  { signal }: Pick<RequestOptions, 'signal'> = {},
): Promise<ConnectionState> {
  const account = captureAccount(undefined, UNAUTHORIZED);
  const changed = await callBackend(
    'rider_connection',
    { p_peer: peer, p_action: action, p_expected_owner: account.accountId },
    (state) => state as ConnectionState,
    { refusal: UNAUTHORIZED, signal, evenLate: true },
  );
  account.assertCurrent();
  return changed;
}

export async function getConnection(
  peer: string,
  options?: Pick<RequestOptions, 'signal'>,
): Promise<ConnectionState> {
  return changeConnection(peer, 'status', options);
}

/**
 * The same from a page, which may be out of date: whoever takes back or declines a request doesn't
 * end the friendship that has come of it meanwhile.
 */
export async function changeShownConnection(
  peer: string,
  action: ConnectionAction,
  isShownAsFriend: boolean,
): Promise<ConnectionState> {
  if (action === 'remove' && !isShownAsFriend) {
    const state = await getConnection(peer);
    if (state.friendship === 'accepted') return state;
  }
  return changeConnection(peer, action);
}

const CONNECTION_FAILURES: FailureTexts = [
  [['blocked'], 'Связь недоступна из-за блокировки.'],
  WHILE_SUSPENDED,
  [['unauthorized', 'account_changed', 'forbidden'], 'Войдите в свой аккаунт и обновите экран.'],
  [['invalid_peer'], 'Этот райдер недоступен.'],
  [['limit_exceeded'], 'Слишком много ваших заявок ждут ответа. Отзовите ненужные и повторите.'],
];

export function connectionError(error: unknown): string {
  return failureText(
    error,
    CONNECTION_FAILURES,
    'Не удалось обновить связь. Проверьте сеть и повторите.',
  );
}

/** Another try can't help, only a look at how the two stand. Too many requests can be withdrawn. */
export function isChangeRefused(error: unknown): boolean {
  return isRefusedForGood(error) && !hasCode(error, 'limit_exceeded');
}

import { supabase } from '@/lib/backend/client';
import { abortError } from '@/lib/backend/fetchWithTimeout';
import { isRefreshRefused } from '@/lib/backend/refusals';
import { startLimited } from '@/lib/platform/timeLimit';

import { captureAccount, type AccountGuard } from './accountGuard';

const REQUEST_TIMEOUT_MS = 20_000;

const cancelled = () => abortError('Загрузка отменена.');

export interface RequestOptions {
  /** The account that this is for; otherwise the current one. */
  owner?: string;
  /** Ends the request and the wait for it. */
  signal?: AbortSignal;
  /** 20 s by default. A request whose answer hasn't begun after 10 s ends by itself. */
  timeoutMs?: number;
  /** The message after an account change: `ACCOUNT_CHANGED`, or `UNAUTHORIZED` in social areas. */
  refusal?: string;
  /** The answer counts also when the account has changed by then: the caller looks for itself. */
  evenLate?: boolean;
}

/** A request to a table or function of `supabase` that hasn't been sent. */
export interface BackendRequest extends PromiseLike<{
  data: unknown;
  error: unknown;
  count?: number | null;
  status?: number;
}> {
  setHeader(name: string, value: string): unknown;
}

/**
 * Sends a request for one account, with that account's own token, and answers what `parse` makes of
 * the data; it throws for data that it doesn't accept. A request that asks for the count of all rows
 * has it as the second argument. Once the account has changed, the request fails whatever came back,
 * unless it counts `evenLate`. Failures of the backend keep their `code`, `message` and `details`, and
 * have the `status` of the answer.
 */
export async function asAccount<Result>(
  request: BackendRequest,
  parse: (data: unknown, count?: number | null) => Result,
  { owner, signal, timeoutMs = REQUEST_TIMEOUT_MS, refusal, evenLate }: RequestOptions = {},
): Promise<Result> {
  const account = captureAccount(owner, refusal);
  if (signal?.aborted) throw cancelled();

  const late = () => new Error('request_timeout');
  const run = startLimited(timeoutMs, late, async (ended) => {
    const token = await readToken(account);
    request.setHeader('Authorization', `Bearer ${token}`);
    // Each request can be aborted; only its type forgets so when a single row is asked for.
    (request as unknown as { abortSignal(by: AbortSignal): void }).abortSignal(ended);
    return request;
  });
  const abort = () => run.stop(cancelled());
  signal?.addEventListener('abort', abort);
  const { data, error, count, status } = await run.promise
    .catch((failure: unknown) => ({ data: null, error: failure, count: null, status: undefined }))
    .finally(() => signal?.removeEventListener('abort', abort));
  if (!evenLate) account.assertCurrent();
  if (error) throw status ? Object.assign(error, { status }) : error;
  return parse(data, count);
}

/**
 * The account's own token. By itself the client sends that of whoever is signed in by then, and the
 * app learns of another rider a moment later than the client.
 */
export async function readToken(account: AccountGuard): Promise<string> {
  const { data, error } = await supabase.auth.getSession();
  account.assertCurrent();
  // An expired session can't be renewed without a network, which says nothing about its owner.
  if (error && !isRefreshRefused(error)) throw new Error('network', { cause: error });
  if (data.session?.user.id !== account.accountId) throw account.refused();
  return data.session.access_token;
}

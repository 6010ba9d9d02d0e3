import { getSocialAuthEpoch, getSocialAuthIdentity } from './identity';

/** The internal code of work that an account change has overtaken; riders never see it. */
export const ACCOUNT_CHANGED = 'account_changed';

/** What social areas answer in its place. */
export const UNAUTHORIZED = 'unauthorized';

export interface AccountGuard {
  readonly accountId: string;
  /** False from the first account change on, also when the same account comes back. */
  isCurrent(): boolean;
  /** Call after every wait: fails once the account has changed. */
  assertCurrent(): void;
  /** The failure of work that may not go on for this account. */
  refused(): Error;
}

/**
 * For work that ends without a word: answers a test for whether the app has worked for this account
 * ever since, without another one in between. Work that began earlier names the epoch of then.
 */
export function whileAccount(accountId: string, epoch = getSocialAuthEpoch()): () => boolean {
  return () => getSocialAuthIdentity() === accountId && getSocialAuthEpoch() === epoch;
}

/**
 * Remembers for whom a piece of work begins; take it before the first wait. Fails when nobody is
 * signed in, or when the work is meant for an account other than the current one. `refusal` is the
 * message of all its failures.
 */
export function captureAccount(expected?: string, refusal: string = ACCOUNT_CHANGED): AccountGuard {
  const accountId = getSocialAuthIdentity();
  const refused = () => new Error(refusal);
  if (!accountId || (expected !== undefined && expected !== accountId)) throw refused();
  const isCurrent = whileAccount(accountId);
  return {
    accountId,
    isCurrent,
    assertCurrent() {
      if (!isCurrent()) throw refused();
    },
    refused,
  };
}

import { getSocialAuthEpoch, getSocialAuthIdentity } from './identity';

/** The internal code of work that an account change has overtaken; riders never see it. */
export const ACCOUNT_CHANGED = 'account_changed';

export interface AccountGuard {
  readonly accountId: string;
  /** False from the first account change on, also when the same account comes back. */
  isCurrent(): boolean;
  /** Call after every wait: fails once the account has changed. */
  assertCurrent(): void;
}

/**
 * Remembers for whom a piece of work begins; take it before the first wait. Fails when nobody is
 * signed in, or when the work is meant for an account other than the current one.
 */
export function captureAccount(expected?: string): AccountGuard {
  const accountId = getSocialAuthIdentity();
  const epoch = getSocialAuthEpoch();
  if (!accountId || (expected !== undefined && expected !== accountId)) {
    throw new Error(ACCOUNT_CHANGED);
  }
  const isCurrent = () => getSocialAuthIdentity() === accountId && getSocialAuthEpoch() === epoch;
  return {
    accountId,
    isCurrent,
    assertCurrent() {
      if (!isCurrent()) throw new Error(ACCOUNT_CHANGED);
    },
  };
}

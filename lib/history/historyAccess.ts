import { withinTime } from '@/lib/platform/timeLimit';

/** What a read of rides fails with once the account has changed or may no longer read them. */
export const HISTORY_ACCESS_REVOKED = 'session_history_access_revoked';

/** For a step that the read does without when it fails. */
export function optional(step: Promise<unknown>): Promise<void> {
  return step.then(
    () => undefined,
    () => undefined,
  );
}

/**
 * Stops waiting for a silent server. A request may take longer than its own limit: with an expired
 * session and no network the client tries for half a minute to renew it first.
 */
export function waitAtMost<Result>(ms: number, answer: PromiseLike<Result>): Promise<Result> {
  return withinTime(ms, Promise.resolve(answer), (): never => {
    throw new Error('server_silent');
  });
}

import { startLimited } from '@/lib/platform/timeLimit';

/** Runs a call with a time limit; its signal is aborted once that is over. */
export function explorationRequest<Answer>(
  call: (signal: AbortSignal) => PromiseLike<Answer>,
  timeoutMs = 20_000,
): Promise<Answer> {
  return startLimited(timeoutMs, () => new Error('exploration_request_timeout'), call).promise;
}

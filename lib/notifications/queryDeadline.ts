import { startLimited } from '@/lib/platform/timeLimit';

export const SOCIAL_QUERY_TIMEOUT_MS = 20_000;

export interface DeadlineQuery<Result> {
  promise: Promise<Result>;
  cancel(): void;
}

/**
 * A read that a screen waits for: it fails after 20 seconds or when it is cancelled. The work goes
 * on unless it hands the signal to its requests.
 */
export function queryWithDeadline<Result>(
  work: (signal: AbortSignal) => PromiseLike<Result>,
): DeadlineQuery<Result> {
  const late = () => new Error('Сервер не ответил вовремя. Повторите загрузку.');
  const { promise, stop } = startLimited(SOCIAL_QUERY_TIMEOUT_MS, late, work);
  return { promise, cancel: () => stop(new Error('Загрузка отменена.')) };
}

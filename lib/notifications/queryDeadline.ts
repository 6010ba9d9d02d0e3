import { after } from '@/lib/platform/clock';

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
  const controller = new AbortController();
  const { signal } = controller;
  let fail: (error: Error) => void = () => {};
  const stopped = new Promise<never>((_resolve, reject) => (fail = reject));
  const stop = (text: string) => {
    fail(new Error(text));
    controller.abort();
  };
  const stopTimer = after(SOCIAL_QUERY_TIMEOUT_MS, () =>
    stop('Сервер не ответил вовремя. Повторите загрузку.'),
  );
  const started = Promise.resolve().then(() => {
    if (signal.aborted) throw new Error('Загрузка отменена.');
    return work(signal);
  });
  return {
    promise: Promise.race([started, stopped]).finally(stopTimer),
    cancel() {
      stopTimer();
      stop('Загрузка отменена.');
    },
  };
}

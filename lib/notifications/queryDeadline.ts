import { startLimited } from '@/lib/platform/timeLimit';

export const SOCIAL_QUERY_TIMEOUT_MS = 20_000;
/** A connection that looks open may have died. */
const GIVEN_UP_MS = 120_000;

export interface DeadlineQuery<Result> {
  promise: Promise<Result>;
  cancel(): void;
}

export interface PatientQuery<Result> extends DeadlineQuery<Result> {
  /** What the work gives in the end, also after the deadline. */
  answer: Promise<Result>;
}

const late = () => new Error('Сервер не ответил вовремя. Повторите загрузку.');
const cancelled = () => new Error('Загрузка отменена.');

/**
 * A read that a screen waits for: it fails after 20 seconds or when it is cancelled. The work goes
 * on unless it hands the signal to its requests.
 */
export function queryWithDeadline<Result>(
  work: (signal: AbortSignal) => PromiseLike<Result>,
): DeadlineQuery<Result> {
  const { promise, stop } = startLimited(SOCIAL_QUERY_TIMEOUT_MS, late, work);
  return { promise, cancel: () => stop(cancelled()) };
}

const shownSoon = new Set<Promise<unknown>>();

/**
 * The same for an answer that counts also when it comes late: on a slow network it would never come
 * if each attempt began anew. Only when nobody wants it any more does the signal end the work.
 */
export function patientQuery<Result>(
  work: (signal: AbortSignal) => PromiseLike<Result>,
): PatientQuery<Result> {
  const { promise: answer, stop } = startLimited(GIVEN_UP_MS, late, work);
  answer.catch(() => {});
  const { promise, cancel } = queryWithDeadline(() => answer);
  shownSoon.add(promise);
  const end = () => void shownSoon.delete(promise);
  promise.then(end, end);
  return {
    promise,
    answer,
    cancel() {
      cancel();
      stop(cancelled());
    },
  };
}

/**
 * Ends when screens have what they wait for at this moment, or have told the rider that it doesn't
 * come. Large reads that nobody looks at begin after it: a slow network would bring all at once, and
 * each of them late.
 */
export async function screensFirst(): Promise<void> {
  await Promise.allSettled([...shownSoon]);
}

import { after } from '@/lib/platform/clock';

/** What the work gives, or what `late` does if that takes longer. The work itself goes on. */
export async function withinTime<Result, Late>(
  ms: number,
  work: Promise<Result>,
  late: () => Late,
): Promise<Result | Late> {
  let stopTimer = () => {};
  const end = new Promise<void>((resolve) => {
    stopTimer = after(ms, resolve);
  });
  try {
    return await Promise.race([work, end.then(late)]);
  } finally {
    stopTimer();
  }
}

export interface LimitedWork<Result> {
  promise: Promise<Result>;
  /** Fails the promise with this reason, unless it has settled, and aborts the work's signal. */
  stop(reason: Error): void;
}

/**
 * Starts work in the next turn that ends after `ms` at the latest, then with the failure `late`.
 * It goes on unseen unless it hands the signal to its requests.
 */
export function startLimited<Result>(
  ms: number,
  late: () => Error,
  work: (signal: AbortSignal) => PromiseLike<Result>,
): LimitedWork<Result> {
  const controller = new AbortController();
  const { signal } = controller;
  let fail: (reason: Error) => void = () => {};
  const stopped = new Promise<never>((_resolve, reject) => (fail = reject));
  const stop = (reason: Error) => {
    stopTimer();
    fail(reason);
    controller.abort();
  };
  const stopTimer = after(ms, () => stop(late()));
  const started = Promise.resolve().then(() => (signal.aborted ? stopped : work(signal)));
  return { promise: Promise.race([started, stopped]).finally(stopTimer), stop };
}

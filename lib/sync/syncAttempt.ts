import { after, wallTime } from '@/lib/platform/clock';

export const SYNC_STEP_TIMEOUT_MS = 30_000;

const TIMEOUT = 'session_sync_timeout';
const CANCELLED = 'session_sync_cancelled';

/**
 * One unit of sync work. Each of its steps has 30 s; the whole attempt ends, for good, as soon as a
 * step overruns, the run is cancelled or the work is no longer allowed. Requests get the signal of
 * `controller`, so that they end with it.
 */
export class SyncAttempt {
  readonly controller = new AbortController();
  /** Epoch ms at which the step under way overruns; null between steps. */
  deadline: number | null = null;
  private readonly detach: () => void;

  constructor(
    readonly allowed: () => boolean,
    parent?: AbortSignal,
  ) {
    const abort = () => this.controller.abort();
    if (parent?.aborted) abort();
    parent?.addEventListener('abort', abort);
    this.detach = () => parent?.removeEventListener('abort', abort);
  }

  /** Fails once the work may not go on. Also called between the statements of a step. */
  check(): void {
    if (this.hasOverrun()) {
      this.controller.abort();
      throw new Error(TIMEOUT);
    }
    if (this.controller.signal.aborted || !this.allowed()) {
      this.controller.abort();
      throw new Error(CANCELLED);
    }
  }

  async wait<Result>(step: () => Result | PromiseLike<Result>): Promise<Result> {
    this.check();
    this.deadline = wallTime() + SYNC_STEP_TIMEOUT_MS;
    const { signal } = this.controller;
    let stopTimer = () => {};
    let onAbort = () => {};
    const interruption = new Promise<never>((_resolve, reject) => {
      onAbort = () => reject(new Error(this.hasOverrun() ? TIMEOUT : CANCELLED));
      stopTimer = after(SYNC_STEP_TIMEOUT_MS, () => {
        reject(new Error(TIMEOUT));
        this.controller.abort();
      });
      signal.addEventListener('abort', onAbort);
    });
    const outcome = Promise.resolve().then(() => {
      this.check();
      return step();
    });
    try {
      const result = await Promise.race([outcome, interruption]);
      // A step may end well and yet too late, or after the account changed.
      this.check();
      return result;
    } finally {
      this.deadline = null;
      stopTimer();
      signal.removeEventListener('abort', onAbort);
    }
  }

  dispose(): void {
    this.controller.abort();
    this.detach();
  }

  private hasOverrun(): boolean {
    return this.deadline !== null && wallTime() >= this.deadline;
  }
}

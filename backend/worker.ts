export interface Worker {
  /** There is something new: the next round begins at once. */
  wake(): void;
  /** Resolves when the round that runs has ended. */
  stop(): Promise<void>;
}

/**
 * Does round after round until it is stopped. After one that answers that nothing is left, or fails,
 * it rests. A round asks `guard` between its steps, which ends it once the worker is stopped.
 */
export function startWorker(
  name: string,
  restMs: number,
  round: (guard: () => void) => Promise<boolean>,
): Worker {
  let isStopped = false;
  let isWanted = false;
  let endRest = () => {};

  const rest = () =>
    new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, restMs);
      endRest = () => {
        clearTimeout(timer);
        resolve();
      };
    });

  const guard = () => {
    if (isStopped) throw new Error('The worker has been stopped');
  };

  async function run(): Promise<void> {
    while (!isStopped) {
      isWanted = false;
      const isMoreLeft = await round(guard).catch((error: Error) => {
        if (!isStopped) console.error(`[${name}]`, error.message);
        return false;
      });
      if (!isStopped && !isMoreLeft && !isWanted) await rest();
    }
  }
  const running = run();

  return {
    wake() {
      isWanted = true;
      endRest();
    },
    stop() {
      isStopped = true;
      endRest();
      return running;
    },
  };
}

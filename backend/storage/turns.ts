interface Turn {
  readonly ended: Promise<unknown>;
  readonly stop: () => void;
}

export interface Turns {
  /** Runs `work` when all earlier work on `id` has ended; whoever comes later calls `stop`. */
  take<Result>(id: string, work: () => Promise<Result>, stop?: () => void): Promise<Result>;
}

/**
 * Lets requests for one thing follow each other. A newer one asks the one before to stop: a phone
 * comes back because its connection broke, and the old request would wait for it for minutes.
 */
export function createTurns(): Turns {
  const latest = new Map<string, Turn>();
  return {
    async take(id, work, stop = () => {}) {
      const before = latest.get(id);
      before?.stop();
      const result = (before?.ended ?? Promise.resolve()).then(work);
      const turn: Turn = { stop, ended: result.catch(() => {}) };
      latest.set(id, turn);
      try {
        return await result;
      } finally {
        if (latest.get(id) === turn) latest.delete(id);
      }
    },
  };
}

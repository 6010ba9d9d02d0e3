/** Awaits a step, then makes sure that the work may go on, also after a failure. */
export type Checked = <Result>(step: PromiseLike<Result>) => Promise<Result>;

/** Each of the checks throws to stop the work; that is then its failure. */
export function checkedBy(...checks: (() => void)[]): Checked {
  return async (step) => {
    try {
      return await step;
    } finally {
      for (const check of checks) check();
    }
  };
}

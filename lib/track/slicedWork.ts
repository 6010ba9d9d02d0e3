/** Long work that yields wherever it may be interrupted. */
export type SlicedWork<Result> = Generator<void, Result, void>;

export function runAtOnce<Result>(work: SlicedWork<Result>): Result {
  let step = work.next();
  while (!step.done) step = work.next();
  return step.value;
}

/** Call it between the steps of long work: it throws once the work isn't wanted any more. */
export type Rest = () => Promise<void>;

/**
 * Without a pause nothing else gets a turn in the runtime that computes, not even the news that
 * nobody waits for the result any more.
 */
export function createRest(guard: () => void, workMs: number): Rest {
  let end = Date.now() + workMs;
  return async () => {
    guard();
    if (Date.now() < end) return;
    await new Promise<void>((resolve) => setTimeout(resolve, 0));
    guard();
    end = Date.now() + workMs;
  };
}

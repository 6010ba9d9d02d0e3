type InTurn = <Result>(step: () => Result | Promise<Result>) => Promise<Result>;

/** Runs steps one after another, in the order of the calls; a failing one stops none behind it. */
export function takeTurns(): InTurn {
  let tail: Promise<unknown> = Promise.resolve();
  return (step) => {
    const turn = tail.then(step);
    tail = turn.catch(() => undefined);
    return turn;
  };
}

/** The same for steps of one key; those of different keys don't wait for each other. */
export function takeTurnsByKey(): <Result>(
  key: string,
  step: () => Promise<Result>,
) => Promise<Result> {
  const tails = new Map<string, Promise<unknown>>();
  return (key, step) => {
    const turn = (tails.get(key) ?? Promise.resolve()).then(step);
    const settled = turn
      .catch(() => undefined)
      .then(() => {
        if (tails.get(key) === settled) tails.delete(key);
      });
    tails.set(key, settled);
    return turn;
  };
}

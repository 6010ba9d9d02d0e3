/**
 * Who overtakes whom. Sign-in work remembers `signIn`, checks of the session and of the profile
 * remember `reconcile`. Work that finds its number changed after a wait writes nothing more.
 */
export const authRuns = { signIn: 0, reconcile: 0, signingOut: false };

type Step<Result> = () => Promise<Result>;

/** Runs steps one after another; a failed one concerns only its own caller. */
function createChain(): <Result>(step: Step<Result>) => Promise<Result> {
  let last: Promise<unknown> = Promise.resolve();
  return (step) => {
    const result = last.then(step);
    last = result.catch(() => undefined);
    return result;
  };
}

/** Session switches and sign-outs never mix. */
export const mutateAuth = createChain();
/** A deletion that was asked for after a save also lands after it. */
export const mutateCache = createChain();

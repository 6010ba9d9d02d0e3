import { useEffect, useState } from 'react';

import type { SlicedWork } from '@/lib/track/slicedWork';
import { runInSlices } from '@/lib/track/slices';

/**
 * What long work finds out about `input`; `undefined` until then. The screen stays alive meanwhile.
 * `work` must be the same function in every render.
 */
export function useSliced<Input, Result>(
  work: (input: Input) => SlicedWork<Result>,
  input: Input,
): Result | undefined {
  const [done, setDone] = useState<{ input: Input; result: Result }>();
  useEffect(() => {
    let isWanted = true;
    void runInSlices(work(input)).then((result) => {
      if (isWanted) setDone({ input, result });
    });
    return () => {
      isWanted = false;
    };
  }, [work, input]);
  return done?.input === input ? done.result : undefined;
}

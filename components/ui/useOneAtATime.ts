import { useRef, useState } from 'react';

import { steadyTime } from '@/lib/platform/clock';

/** For a button that then says the opposite: a glove or a bump presses twice. */
export const BOUNCE_MS = 700;

/**
 * Runs one piece of work at a time: what is asked for meanwhile, or within `restMs` after it, isn't
 * done.
 */
export function useOneAtATime({ restMs = 0 } = {}) {
  /** Known at once, unlike the state: two presses may come in one moment. */
  const isRunning = useRef(false);
  const endedAt = useRef(-Infinity);
  const [busy, setBusy] = useState(false);

  const run = async (work: () => Promise<void>): Promise<void> => {
    if (isRunning.current || steadyTime() - endedAt.current < restMs) return;
    isRunning.current = true;
    setBusy(true);
    await work().finally(() => {
      isRunning.current = false;
      endedAt.current = steadyTime();
      setBusy(false);
    });
  };
  return { busy, run };
}

export type OneAtATime = ReturnType<typeof useOneAtATime>;

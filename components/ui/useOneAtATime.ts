import { useRef, useState } from 'react';

import { prolongTap } from '@/lib/platform/taps';

/** Runs one piece of work at a time: what is asked for meanwhile isn't done. */
export function useOneAtATime() {
  /** Known at once, unlike the state: two presses may come in one moment. */
  const isRunning = useRef(false);
  const [busy, setBusy] = useState(false);

  const run = async (work: () => Promise<void>): Promise<void> => {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    const endTap = prolongTap();
    await work().finally(() => {
      isRunning.current = false;
      endTap();
      setBusy(false);
    });
  };
  return { busy, run };
}

export type OneAtATime = ReturnType<typeof useOneAtATime>;

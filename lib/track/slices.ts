import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';

import type { SlicedWork } from './slicedWork';

/** Half a frame at 60 Hz: the other half belongs to the interface. */
const SLICE_MS = 8;

/**
 * Lets the interface have its turn. Timers stand still on a phone whose screen is off, where no
 * interface waits either, so leaving the foreground ends the pause as well.
 */
function pauseForInterface(): Promise<void> {
  if (getAppActivity() !== 'active') return Promise.resolve();
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      unsubscribe();
      resolve();
    };
    const timer = setTimeout(end, 0);
    const unsubscribe = subscribeAppActivity(end);
  });
}

export async function runInSlices<Result>(
  work: SlicedWork<Result>,
  pause: () => Promise<void> = pauseForInterface,
): Promise<Result> {
  for (;;) {
    const end = performance.now() + SLICE_MS;
    do {
      const step = work.next();
      if (step.done) return step.value;
    } while (performance.now() < end);
    await pause();
  }
}

/** For a loop that waits for other things as well: call it in each round, it pauses when due. */
export function interfacePauses(
  pause: () => Promise<void> = pauseForInterface,
): () => Promise<void> {
  let end = performance.now() + SLICE_MS;
  return async () => {
    if (performance.now() < end) return;
    await pause();
    end = performance.now() + SLICE_MS;
  };
}

import { getAppActivity, subscribeAppActivity } from '@/lib/platform/appState';

/**
 * Asks at once and then again and again, but only while the app is in front: leaving it aborts the
 * request that runs, coming back asks at once. `ask` answers whether to go on; a failure does.
 */
export function pollInForeground(
  ask: (signal: AbortSignal) => Promise<boolean>,
  intervalMs = 2500,
): () => void {
  let stopped = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running: AbortController | null = null;

  const next = async () => {
    clearTimeout(timer);
    if (stopped || running || getAppActivity() !== 'active') return;
    running = new AbortController();
    const goesOn = await ask(running.signal).catch(() => true);
    running = null;
    if (!goesOn) stop();
    else if (!stopped && getAppActivity() === 'active') timer = setTimeout(next, intervalMs);
  };
  const unsubscribe = subscribeAppActivity((activity) => {
    if (activity === 'active') {
      void next();
    } else {
      clearTimeout(timer);
      running?.abort();
    }
  });
  const stop = () => {
    stopped = true;
    clearTimeout(timer);
    running?.abort();
    unsubscribe();
  };
  void next();
  return stop;
}

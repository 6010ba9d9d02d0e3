/** What the device's clock shows, in epoch ms. The network or the rider can set it at any time. */
export function wallTime(): number {
  return Date.now();
}

/** Milliseconds that only ever grow. They may stand still while the device sleeps. */
export function steadyTime(): number {
  return performance.now();
}

/*
 * Both timers wait while the app is in the background: nothing that must happen there may depend
 * on them. Each returns the function that cancels it.
 */

export function after(ms: number, action: () => void): () => void {
  const timer = setTimeout(action, ms);
  return () => clearTimeout(timer);
}

export function every(ms: number, action: () => void): () => void {
  const timer = setInterval(action, ms);
  return () => clearInterval(timer);
}

/** What the device's clock shows, in epoch ms. The network or the rider can set it at any time. */
export function wallTime(): number {
  return Date.now();
}

/** Milliseconds that only ever grow. They may stand still while the device sleeps. */
export function steadyTime(): number {
  return performance.now();
}

/** Resolves after a time in the foreground; a phone whose screen is off keeps its timers waiting. */
export function wait(ms: number): Promise<void> {
  return new Promise((resolve) => {
    setTimeout(resolve, ms);
  });
}

/** Runs `action` again and again while the app is in the foreground; returns its end. */
export function every(ms: number, action: () => void): () => void {
  const timer = setInterval(action, ms);
  return () => clearInterval(timer);
}

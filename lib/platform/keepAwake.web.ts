let holds = 0;
let lock: Promise<WakeLockSentinel | null> | null = null;

async function request(): Promise<WakeLockSentinel | null> {
  try {
    return await navigator.wakeLock.request('screen');
  } catch {
    // No such service in this browser, or it saves its battery.
    return null;
  }
}

/** The browser takes the lock away whenever the page is hidden. */
function renew(): void {
  if (holds > 0 && document.visibilityState === 'visible') lock = request();
}

/** Keeps the screen on until the returned function is called; several callers don't interfere. */
export function keepScreenAwake(): () => void {
  let isHeld = true;
  if (++holds === 1) {
    lock = request();
    document.addEventListener('visibilitychange', renew);
  }
  return () => {
    if (!isHeld) return;
    isHeld = false;
    if (--holds > 0) return;
    document.removeEventListener('visibilitychange', renew);
    void lock?.then((sentinel) => sentinel?.release());
    lock = null;
  };
}

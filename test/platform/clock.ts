import { inProcess, onDevice } from '@/test/device';

interface Timer {
  at: number;
  repeatMs: number | null;
  action: () => void;
}

const clock = onDevice('clock', () => ({ wall: Date.UTC(2026, 4, 2, 7), steady: 0 }));
const timers = inProcess('timers', () => new Set<Timer>());

export function wallTime(): number {
  return clock().wall;
}

export function steadyTime(): number {
  return clock().steady;
}

function start(ms: number, repeatMs: number | null, action: () => void): () => void {
  const timer = { at: clock().steady + ms, repeatMs, action };
  timers().add(timer);
  return () => void timers().delete(timer);
}

export const after = (ms: number, action: () => void) => start(ms, null, action);
export const every = (ms: number, action: () => void) => start(ms, ms, action);

/** Time goes by, and what waits for it happens. */
export function passTime(ms: number): void {
  const end = clock().steady + ms;
  for (;;) {
    const next = [...timers()].reduce<Timer | null>(
      (earliest, timer) => (earliest && earliest.at <= timer.at ? earliest : timer),
      null,
    );
    const isDue = next !== null && next.at <= end;
    const at = isDue ? Math.max(next.at, clock().steady) : end;
    clock().wall += at - clock().steady;
    clock().steady = at;
    if (!isDue) return;
    if (next.repeatMs === null) timers().delete(next);
    else next.at += next.repeatMs;
    next.action();
  }
}

/** Time goes by with a dark screen: what waits for it happens when time passes again. */
export function passDarkTime(ms: number): void {
  clock().wall += ms;
  clock().steady += ms;
}

/** Lets time go by, 100 ms at a time, until the promise has settled. */
export async function passTimeUntil<Result>(promise: Promise<Result>): Promise<Result> {
  let settled = false;
  const settle = () => void (settled = true);
  promise.then(settle, settle);
  while (!settled) {
    await new Promise(setImmediate);
    if (!settled) passTime(100);
  }
  return promise;
}

/** The same for work that the real backend answers: the device's time goes by as fast as ours. */
export async function passRealTimeUntil<Result>(promise: Promise<Result>): Promise<Result> {
  const stepMs = 10;
  const timer = setInterval(() => passTime(stepMs), stepMs);
  return promise.finally(() => clearInterval(timer));
}

/** Somebody sets the device's clock; no time goes by. */
export function setWallTime(ms: number): void {
  clock().wall = ms;
}

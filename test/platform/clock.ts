import { inProcess, onDevice } from '@/test/device';

interface Repetition {
  ms: number;
  nextAt: number;
  action: () => void;
}

const clock = onDevice('clock', () => ({ wall: Date.UTC(2026, 4, 2, 7), steady: 0 }));
const repetitions = inProcess('repetitions', () => new Set<Repetition>());

export function wallTime(): number {
  return clock().wall;
}

export function steadyTime(): number {
  return clock().steady;
}

export async function wait(ms: number): Promise<void> {
  passTime(ms);
}

export function every(ms: number, action: () => void): () => void {
  const repetition = { ms, nextAt: clock().steady + ms, action };
  repetitions().add(repetition);
  return () => repetitions().delete(repetition);
}

/** Time goes by; what repeats runs as often as it would have. */
export function passTime(ms: number): void {
  const end = clock().steady + ms;
  for (;;) {
    const [next] = [...repetitions()].sort((a, b) => a.nextAt - b.nextAt);
    const at = Math.min(end, next?.nextAt ?? end);
    clock().wall += at - clock().steady;
    clock().steady = at;
    if (!next || next.nextAt > end) return;
    next.nextAt += next.ms;
    next.action();
  }
}

/** Somebody sets the device's clock; no time goes by. */
export function setWallTime(ms: number): void {
  clock().wall = ms;
}

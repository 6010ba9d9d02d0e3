/*
 * Every caller gets a hold of its own, so the screen stays awake until the last is released.
 */
import { inProcess } from '@/test/device';

const holds = inProcess('keepAwake', () => new Set<symbol>());

export function keepScreenAwake(): () => void {
  const hold = Symbol('awake');
  holds().add(hold);
  return () => void holds().delete(hold);
}

export function isScreenKeptAwake(): boolean {
  return holds().size > 0;
}

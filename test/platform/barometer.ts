import { inProcess, onDevice } from '@/test/device';

const device = onDevice('barometer', () => ({ isPresent: false }));
const listeners = inProcess('barometer', () => new Set<(pressure: number) => void>());

export async function watchPressure(
  _intervalMs: number,
  onPressure: (pressure: number) => void,
): Promise<(() => void) | null> {
  if (!device().isPresent) return null;
  listeners().add(onPressure);
  return () => void listeners().delete(onPressure);
}

/** Gives the device a barometer, or takes it away. */
export function setBarometerPresent(isPresent: boolean): void {
  device().isPresent = isPresent;
}

/** The air pressure changes to this many hPa. */
export function emitPressure(pressure: number): void {
  for (const listener of [...listeners()]) listener(pressure);
}
